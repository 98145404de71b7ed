import { initI18n } from '@renderer/services/i18n/i18n'
import { pageRoot, reportStartupFailure, startWindowCore } from '@renderer/services/start-window'
import { useConfigStore } from '@renderer/store/config.store'
import { useDeviceStore } from '@renderer/store/devices.store'
import { useThemeStore } from '@renderer/store/theme.store'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { FirstPage } from './first-page'

async function start(): Promise<void> {
  window.loadingAPI?.showProgressContainer()
  await startWindowCore()
  await useConfigStore.getState().actions.init()
  window.loadingAPI?.updateProgress(50)
  await Promise.all([initI18n(), useThemeStore.getState().actions.init()])
  const { language, actions } = useConfigStore.getState()
  actions.setLanguage(language)
  window.loadingAPI?.updateProgress(100)
  createRoot(pageRoot()).render(
    <StrictMode>
      <FirstPage />
    </StrictMode>,
  )
  // Without the permission the devices have no ids, and the saved choice would seem to have gone.
  const microphone = await navigator.permissions.query({ name: 'microphone' })
  if (microphone.state === 'granted') await useDeviceStore.getState().actions.init()
}

start()
  .catch((error) => reportStartupFailure(error, 'windows/main/main.tsx'))
  .finally(() => window.loadingAPI?.hideLoadingScreen())
