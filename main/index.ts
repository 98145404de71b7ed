import { execSync } from 'node:child_process'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { initLog, OBS_LOGGER } from '@main/core/logger'
import { sentryHelper } from '@main/shell/crash-reporting'
import { registerDeepLink } from '@main/shell/deep-link/register-deep-link'
import { isE2EMode } from '@main/shell/start-up/mode'
import { installProcessHandlers, reportUnhandledRejection } from '@main/shell/start-up/process-handlers'
import { getMainWindow } from '@main/shell/windows/open-windows'
import { app, dialog } from '@platform'
import { isDiskFull, tryGetErrorMessage } from '@shared/log/errors'

// This file does the least that must come before the desktop starts. Everything else, the database included, loads
// with the ready sequence: while the desktop comes up, and never in a second copy of the application.

async function start(): Promise<void> {
  switchConsoleToUtf8()
  initLog()
  app.on('log', ({ level, ...line }) => OBS_LOGGER[level](line))
  installProcessHandlers()

  if (!(await app.requestSingleInstanceLock())) {
    OBS_LOGGER.info({ event: 'app.second-instance', message: 'Quillmere is already running and comes to the front' })
    return app.exit(0)
  }
  if (!isE2EMode) void sentryHelper.init()

  const started = startDesktop().then(async () => {
    const { runAppInitSequence } = await import('@main/shell/start-up/ready-sequence')
    await runAppInitSequence()
  })
  registerDeepLink(started)
  await started
}

function startDesktop(): Promise<void> {
  return app.start({
    name: 'Quillmere',
    id: 'app.quillmere.desktop',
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
  const noRoom = `There is no room on the disk that holds ${CONFIG.dirs.appDir}\nFree some space, then start Quillmere again.`
  await dialog.showErrorBox('Quillmere could not start', isDiskFull(error) ? noRoom : tryGetErrorMessage(error))
  app.exit(1)
}

start().catch(failStart)
