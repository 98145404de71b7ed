/*
 * Runs the start as one observed operation: settings and folders first, then the heavy tasks, then
 * protocol, database and IPC handlers, and only then the window. Clean-up that nobody waits for,
 * tray and menu, and the handler for later activation follow. An awaited step that rejects keeps
 * all later ones from running, while a menu that fails only turns the final status to `fail`.
 */
import { userAction } from '@main/account/user.action'
import { initCaptureEngine } from '@main/capture/engine/init-capture-engine'
import { askSoundServer } from '@main/capture/engine/sound-server'
import { AUDIO_CACHE_MAINTENANCE_REASON, audioCacheManager } from '@main/converter/cache/audio-cache-manager'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { runMigrations } from '@main/core/database/migrate'
import { getMainWindow, restoreMainWindow } from '@main/core/events/open-windows'
import { OBS_LOGGER } from '@main/core/logger'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { observeEvent } from '@main/core/observe-event'
import { startUpText } from '@main/core/start-up-text'
import { ensureSherpaOnnxRuntimeEnv } from '@main/engines/ml-engine/runtime'
import { initWhisperScripts } from '@main/engines/whisper/install-runners'
import { registerIpcHandler } from '@main/ipc/ipc-handler'
import { sweepProxyFiles } from '@main/link/downloader/options'
import { sweepDownloaders } from '@main/link/downloader/run-downloader'
import { realtimeSessionAuthority } from '@main/live/session-authority.action'
import { endLeftoverRunners } from '@main/live/whisper/leftover-runners'
import { proxyRoutingService } from '@main/network/proxy-routing.service'
import { DEEP_LINK_PROTOCOL } from '@main/shell/deep-link/parse-deep-link'
import { cleanupLegacyMacApp } from '@main/shell/legacy-app'
import { createWindow } from '@main/shell/main-window'
import { menuManager } from '@main/shell/menu/menu-manager'
import { installQuitHandlers } from '@main/shell/quit/quit-handlers'
import { initLib } from '@main/shell/runtime-libraries'
import { initProtocol } from '@main/shell/serving/custom-scheme'
import { initServer } from '@main/shell/serving/local-server'
import { trayAction } from '@main/shell/tray/tray.action'
import { realtimeTranslationAction } from '@main/translation/realtime-translation.action'
import { app, dialog, windows } from '@platform'
import { tryGetErrorMessage } from '@shared/log/errors'
import { initFolderTask } from './folders'
import { isE2EMode, skipHeavyInit } from './mode'
import { followMovedFolders } from './moved-folders'
import { initPermission } from './permissions'
import { serveOnFreePort } from './server-port'

/** Brings everything up, in the order in which it is needed. A step that fails ends the sequence. */
export function runAppInitSequence(): Promise<void> {
  return observeOperation({
    event: 'app.init-sequence',
    context: { isE2EMode, skipHeavyInit, appEnv: CONFIG.isProduction ? 'production' : 'development' },
    handler: async (collector) => {
      collector.addMessage('App is ready, starting initialization')
      proxyRoutingService.installGlobalFetch()
      installQuitHandlers()
      // The steps below read settings, so these are loaded first. `damagedCopy` is kept until
      // there is a window over which the user can be told.
      const { damagedCopy } = configStore.init()
      // This may change the stored folder of the models, which `initFolderTask` works with next.
      // It also updates paths in the database before the migrations have run, and therefore looks
      // first whether each table exists.
      followMovedFolders()
      await initFolderTask()

      // Permission handlers, local server and capture engine are set up among the heavy tasks, so
      // in this mode there are none of them.
      if (skipHeavyInit) collector.addMessage('Skip heavy initialization tasks in E2E mode')
      else await runHeavyTasks()
      audioCacheManager.scheduleMaintenance(AUDIO_CACHE_MAINTENANCE_REASON.AppStartup)

      // Whatever a page may ask for stands before the first page loads.
      collector.addMessage('Initializing protocol')
      initProtocol()
      collector.addMessage('Running database migrations')
      await runMigrations()
      realtimeTranslationAction.connect(realtimeSessionAuthority)
      collector.addMessage('Registering IPC handlers')
      registerIpcHandler()

      collector.addMessage('Creating main window')
      // Registered before `createWindow`, so that the main window is logged as well.
      app.on('window-created', logWindowCreated)
      await createWindow()
      if (damagedCopy) getMainWindow()?.once('ready-to-show', () => tellOfDamagedSettings(damagedCopy))

      // None of these is awaited: the tray and the menu come up however long they take, and the
      // window is already there.
      void sweepProxyFiles()
      void sweepDownloaders()
      void endLeftoverRunners()
      if (CONFIG.isPacked) {
        collector.addMessage('Scheduling legacy mac app cleanup')
        void cleanupLegacyMacApp()
      }
      const isWhole = initTrayAndMenu(collector)
      // A link starts the application on its usual data folder, so it would never reach a copy with another one.
      if (!isE2EMode && !process.env.QM_APP_USER_DATA_DIR) void app.setAsDefaultProtocolClient(DEEP_LINK_PROTOCOL)
      // Registered only once the first window has been created. An activation during the start
      // would otherwise find no window and create a second one.
      app.on('activate', handleActivate)

      if (isWhole) collector.end({ status: 'success', message: 'App initialization completed' })
      else collector.end({ status: 'fail', message: 'App initialization completed with errors' })
    },
  })
}

/**
 * `serveOnFreePort` picks the port and may pick again, so it gets a function of the port alone.
 * Without accounts the server receives no check of the sign-in.
 */
const serveWithSignIn = (port: number) =>
  initServer(port, CONFIG.hasAccount ? (token) => userAction.verifyLogin(token) : undefined)

/** These share nothing but the folders and the configuration file, so they run side by side. */
async function runHeavyTasks(): Promise<void> {
  initPermission()
  // Only started here and awaited below with the others. Elsewhere than on Linux this is `false`,
  // which `Promise.all` takes as a finished value.
  const soundServer = CONFIG.isLinux && askSoundServer()
  // The first of these to fail ends the whole start, though the others run on in the meantime.
  await Promise.all([initLib(), initWhisperScripts(), serveOnFreePort(serveWithSignIn), soundServer])
  // Stands after the wait, so that whatever was asked of the sound server has been settled.
  initCaptureEngine()
  // Only now, because at the first start the runtime's folder has just been unpacked.
  ensureSherpaOnnxRuntimeEnv()
}

/** Answers false when the menu failed, which the application can live with. */
function initTrayAndMenu(collector: OperationCollector): boolean {
  // Leaving both out on purpose is no failure, so the sequence still ends as a success.
  if (isE2EMode) {
    collector.addMessage('Skip tray and menu initialization in E2E mode')
    return true
  }
  const hasTray = configStore.getTrayEnabled()
  // Outside the `try`: an error from the tray ends the sequence, and only one from the menu is
  // lived with.
  if (hasTray) trayAction.initTray()
  collector.addMessage(hasTray ? 'Tray initialized' : 'Tray initialization skipped by user preference')
  try {
    menuManager.initialize()
    collector.addMessage('Menu manager initialized successfully')
    return true
  } catch (error) {
    collector.addMessage('Menu manager initialization failed')
    collector.addExtra({ error: tryGetErrorMessage(error) })
    return false
  }
}

function tellOfDamagedSettings(damagedCopy: string): Promise<unknown> {
  return dialog.showMessageBox({
    parent: getMainWindow(),
    type: 'warning',
    message: startUpText('settingsDamaged'),
    detail: startUpText('settingsKept', damagedCopy),
  })
}

function logWindowCreated(): void {
  OBS_LOGGER.info({ event: 'app.browser-window-created', message: 'Browser window created, setting up shortcuts' })
}

/**
 * The two checks are independent. With one hidden window the count is 1 and `hasVisibleWindows` is
 * false, so that window is only brought back. With no window at all, one is created first and then
 * shown by the same second step.
 */
function handleActivate(hasVisibleWindows: boolean): Promise<void> {
  return observeEvent({
    event: 'app.activate',
    context: { hasVisibleWindows },
    handler: async (collector) => {
      collector.addMessage('Activate event triggered')
      if (windows.getAll().length === 0) {
        collector.addMessage('No windows found, creating new window')
        await createWindow()
      }
      if (!hasVisibleWindows) {
        collector.addMessage('Dock click received, showing main window')
        restoreMainWindow()
      }
      collector.end({ status: 'success', message: 'Activate event handled' })
    },
  })
}
