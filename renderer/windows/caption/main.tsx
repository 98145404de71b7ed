/*
 * Starts the caption window by giving startChildWindow its names and a callback that mounts the
 * React tree.
 */
import { OBS_LOGGER } from '@renderer/services/log'
import { startChildWindow } from '@renderer/windows/start-window'
import { I18nKey } from '@shared/i18n/keys'
import { createRoot } from 'react-dom/client'
import { App } from './app'

void startChildWindow({
  entryFile: 'windows/caption/main.tsx',
  name: I18nKey.transcription.player.captions,
  title: I18nKey.startupError.windows.caption,
  // React's render returns before the tree is necessarily on screen, so the log line marks the
  // request.
  render(root) {
    createRoot(root).render(<App />)
    OBS_LOGGER.info({ event: 'caption.window.init', message: 'Caption window initialized' })
  },
})
