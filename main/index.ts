import { execSync } from 'node:child_process'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { getMainWindow } from '@main/core/events/open-windows'
import { initLog, OBS_LOGGER, tellTerminal } from '@main/core/logger'
import { startUpText } from '@main/core/start-up-text'
import { sentryHelper } from '@main/shell/crash-reporting'
import { registerDeepLink } from '@main/shell/deep-link/register-deep-link'
import { isE2EMode } from '@main/start-up/mode'
import { assertOwnData } from '@main/start-up/own-data'
import { installProcessHandlers, reportUnhandledRejection } from '@main/start-up/process-handlers'
import { app, dialog } from '@platform'
import { APP_ID } from '@shared/constants/app-id'
import { isDiskFull, tryGetErrorMessage } from '@shared/log/errors'

// This file does the least that must come before the desktop starts. Everything else, the database included, loads
// with the ready sequence: while the desktop comes up, and never in a second copy of the application.

async function start(): Promise<void> {
  switchConsoleToUtf8()
  await assertOwnData()
  initLog()
  app.on('log', ({ level, ...line }) => OBS_LOGGER[level](line))
  installProcessHandlers()

  if (!(await app.requestSingleInstanceLock())) {
    const message = 'Quillmere is already running and comes to the front'
    OBS_LOGGER.info({ event: 'app.second-instance', message })
    tellTerminal(message)
    return app.exit(0)
  }
  if (isE2EMode) {
    const { registerRecordingRecoveryE2EBridge } = await import('@main/devtools/recording-recovery-bridge')
    registerRecordingRecoveryE2EBridge()
  } else {
    void sentryHelper.init()
  }

  const started = startDesktop().then(async () => {
    const { runAppInitSequence } = await import('@main/start-up/ready-sequence')
    await runAppInitSequence()
  })
  registerDeepLink(started)
  await started
}

function startDesktop(): Promise<void> {
  return app.start({
    name: 'Quillmere',
    id: APP_ID,
    buildDir: CONFIG.dirs.appPath,
    devServerUrl: CONFIG.isDevelopment ? process.env.QM_RENDERER_URL : undefined,
    icon: join(CONFIG.dirs.staticResources, 'icons', 'logo.png'),
    isAutomation: isE2EMode,
  })
}

function switchConsoleToUtf8(): void {
  try {
    if (CONFIG.isWindows) execSync('chcp 65001', { stdio: 'ignore' })
  } catch {
    // Then the console shows some characters wrongly, and nothing else.
  }
}

/** Without a window nobody could use or end this process, and its lock would turn every new start away. */
async function failStart(error: unknown): Promise<void> {
  await reportUnhandledRejection(error)
  if (getMainWindow()) return
  const reason = isDiskFull(error) ? startUpText('noRoom', CONFIG.dirs.appDir) : tryGetErrorMessage(error)
  await dialog.showErrorBox(startUpText('failed'), reason)
  app.exit(1)
}

start().catch(failStart)
