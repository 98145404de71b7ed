import { sentryHelper } from '@renderer/services/crash/sentry-helper'
import { renderChildWindowStartupError } from '@renderer/services/crash/startup-error-panel'
import { OBS_LOGGER } from '@renderer/services/log'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'

/** The browser says so while a window is being resized quickly. Nothing is wrong then. */
const IGNORABLE_RUNTIME_ERROR_MESSAGES = [
  'ResizeObserver loop completed with undelivered notifications.',
  'ResizeObserver loop limit exceeded',
]

const toError = (cause: unknown) => (cause instanceof Error ? cause : new Error(tryGetErrorMessage(cause)))

/** Puts the first error that nobody caught in the place of the page, which would else stand still or be empty. */
export function attachRuntimeErrorGuards(root: HTMLElement): void {
  let hasFailed = false

  function handle(event: Event, cause: unknown, trigger: string) {
    const error = toError(cause)
    if (IGNORABLE_RUNTIME_ERROR_MESSAGES.some((text) => error.message.includes(text))) return event.preventDefault()
    if (hasFailed) return
    hasFailed = true
    OBS_LOGGER.error({
      event: 'global-realtime.window.fatal-error',
      message: 'Global realtime window fatal runtime error',
      context: { trigger },
      extra: { errorMessage: error.message, stack: error.stack },
    })
    renderChildWindowStartupError(root, { title: I18nKey.startupError.windows.global, error })
    const tags = { file: 'global-realtime/index', window: 'global-realtime', trigger }
    sentryHelper.captureException(error, { level: 'fatal', tags })
  }

  window.addEventListener('error', (event) => handle(event, event.error ?? event.message, 'window.error'))
  window.addEventListener('unhandledrejection', (event) => handle(event, event.reason, 'window.unhandledrejection'))
}
