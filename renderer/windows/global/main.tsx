/*
 * Starts the window by handing the shared starter a render callback, which mounts the page in a
 * React root inside the tooltip provider.
 */
import { TooltipProvider } from '@renderer/components/overlay/tooltip'
import { OBS_LOGGER } from '@renderer/services/log'
import { startChildWindow } from '@renderer/windows/start-window'
import { I18nKey } from '@shared/i18n/keys'
import { createRoot } from 'react-dom/client'
import { GlobalRealtimePage } from './page'
import { attachRuntimeErrorGuards } from './runtime-errors'

void startChildWindow({
  entryFile: 'windows/global/main.tsx',
  name: I18nKey.home.mainCards.global.title,
  title: I18nKey.startupError.windows.global,
  render(root) {
    // Goes before the first render, so that errors reported from then on already find the
    // listeners in place.
    attachRuntimeErrorGuards(root)
    createRoot(root).render(
      <TooltipProvider>
        <GlobalRealtimePage />
      </TooltipProvider>,
    )
    OBS_LOGGER.info({ event: 'global-realtime.window.init', message: 'Global realtime window initialized' })
  },
})
