/*
 * Lays out the home page and tracks whether files are being dragged over it. That one state is
 * passed to the drop zone, which then covers the page, so a file can be let go anywhere on it.
 * Entering with files sets the state; leaving, dropping or moving the pointer clears it.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { LinkTranscriptionInput } from '@renderer/features/link/input/link-input'
import { I18nKey } from '@shared/i18n/keys'
import { type DragEvent, useState } from 'react'
import { HomeDropzone } from './home-dropzone'
import { MainCards } from './main-cards'
import { StartupReadinessBanner } from './readiness/startup-readiness-banner'

export function HomePage() {
  const t = useI18n()
  const [isDraggedOver, setIsDraggedOver] = useState(false)

  function leave({ currentTarget, relatedTarget }: DragEvent) {
    // A leave event also fires when the drag passes from one child to another. The element entered
    // is then still inside the page, and the state stays. Outside the window there is no such
    // element, and contains(null) is false, so the state is cleared.
    if (!currentTarget.contains(relatedTarget as Node | null)) setIsDraggedOver(false)
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears of files that are dragged in
    <div
      className="relative flex h-full select-none flex-col"
      onDragEnter={({ dataTransfer }) => setIsDraggedOver(dataTransfer.types.includes('Files'))}
      onDragLeave={leave}
      onDropCapture={() => setIsDraggedOver(false)}
      // A drag that is called off may end without a word. While one lasts, the pointer reports no moves.
      onPointerMove={() => setIsDraggedOver(false)}
    >
      <StartupReadinessBanner autoOpenPermissionGuide />
      <div className="flex min-h-0 flex-1 overflow-y-auto">
        <div className="m-auto flex min-h-[min(100%,50rem)] w-full max-w-5xl flex-col gap-4 px-10 py-7">
          <div className="mb-1">
            <h1 className="font-semibold text-2xl tracking-tight">{t(I18nKey.home.title)}</h1>
            <p className="mt-1.5 text-muted-foreground">{t(I18nKey.home.subtitle)}</p>
          </div>
          <LinkTranscriptionInput />
          <MainCards />
          <HomeDropzone coversPage={isDraggedOver} />
        </div>
      </div>
    </div>
  )
}
