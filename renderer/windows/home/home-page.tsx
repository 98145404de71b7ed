/*
 * Lays out the home page: the readiness banner on top, then the heading, the cards and the
 * dropzone in one centred column. The banner stays outside the scrolling area, so it remains in
 * view when the column is taller than the window.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { HomeDropzone } from './home-dropzone'
import { MainCards } from './main-cards'
import { StartupReadinessBanner } from './readiness/startup-readiness-banner'

export function HomePage() {
  const t = useI18n()
  return (
    <div className="flex h-full select-none flex-col">
      <StartupReadinessBanner autoOpenPermissionGuide />
      <div className="flex min-h-0 flex-1 overflow-y-auto">
        <div className="m-auto flex min-h-[min(100%,50rem)] w-full max-w-4xl flex-col gap-4 p-10">
          <div className="mb-3">
            <h1 className="font-semibold text-2xl tracking-tight">{t(I18nKey.home.title)}</h1>
            <p className="mt-1.5 text-muted-foreground">{t(I18nKey.home.subtitle)}</p>
          </div>
          <MainCards />
          <HomeDropzone />
        </div>
      </div>
    </div>
  )
}
