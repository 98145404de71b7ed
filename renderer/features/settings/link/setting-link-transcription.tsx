/*
 * Stacks the downloader, link and browser session sections in one column and sets a CSS variable
 * that elements inside inherit.
 */
import { BrowserSessionSection } from './browser-session-section'
import { DownloaderSection } from './downloader-section'
import { LinkFields } from './link-fields'

export function SettingLinkTranscription() {
  return (
    <div className="flex flex-col gap-6 [--qm-form-control-flex:1.6]">
      <DownloaderSection />
      <LinkFields />
      <BrowserSessionSection />
    </div>
  )
}
