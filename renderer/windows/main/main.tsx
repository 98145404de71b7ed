import { initI18n } from '@renderer/services/i18n/i18n'
import { pageRoot, reportStartupFailure, startWindowCore } from '@renderer/services/start-window'
import { useConfigStore } from '@renderer/store/config.store'
import { createRoot } from 'react-dom/client'
import { AppWithInitialization } from './app'
import { registerTrayRuntimeStateListener } from './menu/tray-runtime-state'

async function start(): Promise<void> {
  await startWindowCore()
  // The critical stage repeats this step and records its failure; the window is still worth showing then.
  await useConfigStore
    .getState()
    .actions.init()
    .catch(() => {})
  await initI18n()
  registerTrayRuntimeStateListener()
  createRoot(pageRoot()).render(<AppWithInitialization />)
}

start().catch((error) => {
  reportStartupFailure(error, 'main')
  window.loadingAPI?.hideLoadingScreen()
})
