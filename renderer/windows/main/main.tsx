import { initI18n } from '@renderer/services/i18n/i18n'
import { useConfigStore } from '@renderer/store/config.store'
import { pageRoot, reportStartupFailure, startWindowCore } from '@renderer/windows/start-window'
import { createRoot } from 'react-dom/client'
import { AppWithInitialization } from './app'

async function start(): Promise<void> {
  await startWindowCore()
  // The critical stage repeats this step and records its failure; the window is still worth showing then.
  await useConfigStore
    .getState()
    .actions.init()
    .catch(() => {})
  await initI18n()
  createRoot(pageRoot()).render(<AppWithInitialization />)
}

start().catch((error) => {
  reportStartupFailure(error, 'main')
  window.loadingAPI?.hideLoadingScreen()
})
