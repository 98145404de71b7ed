import './page.css'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { PromptDialogProvider } from '@renderer/components/dialog/prompt-dialog-provider'
import { WindowsTitleBar } from '@renderer/components/layout/windows-title-bar'
import { NotificationProvider } from '@renderer/components/notification/notification-provider'
import { TooltipProvider } from '@renderer/components/overlay/tooltip'
import { buildFontString } from '@renderer/components/text/font'
import { measureText } from '@renderer/components/text/text-measure'
import { initConfig } from '@renderer/config/config'
import { changeAppLanguage } from '@renderer/services/i18n/i18n'
import { installBridge } from '@renderer/testing/bridge'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { Buttons, Choices, Fields } from './controls'
import { Displays } from './displays'
import { Forms } from './forms'
import { LongList } from './long-list'
import { Overlays } from './overlays'
import { SAMPLE_TEXTS } from './sample-texts'

const query = new URLSearchParams(location.search)
// The second argument forces the class on or off, so any theme other than dark gives the light
// look.
document.documentElement.classList.toggle('dark', query.get('theme') === 'dark')

// Installed before initConfig, so that the answers are there for whatever is asked through the
// bridge from then on.
installBridge({
  'windows.getFrameState': () => ({ hasDesktopFrame: false, isMaximized: false }),
  'file.selectFiles': () => ['/home/user/Documents/Models'],
  'file.exists': () => false,
  'utils.clipboard': () => ({ type: 'success', message: 'success.copySuccess' }),
})
await initConfig()
const translator = await changeAppLanguage(query.get('language') ?? 'en')
// Adds the texts under the key sample, which is how keys such as sample.title resolve.
for (const [language, sample] of Object.entries(SAMPLE_TEXTS)) {
  translator.addResourceBundle(language, 'translation', { sample })
}

const textTools = { buildFontString, measureText }
// Lets scripts in the page call the text functions directly.
window.textTools = textTools
declare global {
  interface Window {
    textTools: typeof textTools
  }
}

function Gallery() {
  return (
    <>
      <header data-dragable className="flex h-11 items-center justify-between border-b bg-sidebar pr-2 pl-6">
        <h1 className="font-semibold">The kit</h1>
        <WindowsTitleBar />
      </header>
      <main className="gap-10 p-6 sm:columns-2 lg:columns-3">
        <Buttons />
        <Fields />
        <Choices />
        <Overlays />
        <Displays />
        <Forms />
      </main>
    </>
  )
}

// Only the presence of list counts, so ?list without a value is enough. The providers surround
// both pages.
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <TooltipProvider>
      <AlertDialogProvider>
        <PromptDialogProvider>{query.has('list') ? <LongList /> : <Gallery />}</PromptDialogProvider>
      </AlertDialogProvider>
      <NotificationProvider />
    </TooltipProvider>
  </StrictMode>,
)
