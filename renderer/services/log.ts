import { type CompatLogger, createCompatLogger } from '@shared/log/compat-logger'
import { createLogger, type LoggerContext } from '@shared/log/logger'
import { type Operation, observeOperation as observe, WideEventManager } from '@shared/log/observe'
import { sentryHelper } from './crash/sentry-helper'
import { createRendererLogAdapter, openLogSink } from './log-adapter'

interface LogSettings {
  isPacked: boolean
  appVersion?: string
}

function createLoggers({ isPacked, appVersion }: LogSettings) {
  const scope = globalThis.window?._CUSTOM_WINDOW_NAME === 'dictation' ? 'DICTATION' : 'WEB'
  const adapter = createRendererLogAdapter(scope)
  const context: LoggerContext = { scope, env: isPacked ? 'prod' : 'dev', appVersion }
  return {
    OBS_LOGGER: createLogger(adapter, context),
    LOG: createCompatLogger({ adapter, context, isPacked, reporter: sentryHelper }),
  }
}

/** Unlike `OBS_LOGGER`, `LOG` also hands its warnings and errors to the crash reporter. Both are silent until `initLog`. */
export let { OBS_LOGGER, LOG } = createLoggers({ isPacked: false })

export function initLog(settings: LogSettings): CompatLogger {
  WideEventManager.scope = 'WEB'
  openLogSink(settings.isPacked)
  ;({ OBS_LOGGER, LOG } = createLoggers(settings))
  return LOG
}

/** Runs the handler and writes one record with its outcome and duration. */
export function observeOperation<Result>(operation: Operation<Result>): Promise<Result> {
  return observe({ ...operation, logger: OBS_LOGGER })
}
