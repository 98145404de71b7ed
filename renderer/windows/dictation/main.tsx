/*
 * Starts the dictation window by giving startChildWindow its entry file, its text keys and a
 * callback that mounts App into the given root and then logs it.
 */
import { OBS_LOGGER } from '@renderer/services/log'
import { startChildWindow } from '@renderer/windows/start-window'
import { I18nKey } from '@shared/i18n/keys'
import { createRoot } from 'react-dom/client'
import { App } from './app'

void startChildWindow({
  entryFile: 'windows/dictation/main.tsx',
  name: I18nKey.home.mainCards.dictation.title,
  title: I18nKey.startupError.windows.dictation,
  render(root) {
    createRoot(root).render(<App />)
    OBS_LOGGER.info({ event: 'dictation.window.init', message: 'Dictation window initialized' })
  },
})
