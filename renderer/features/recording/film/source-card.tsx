/*
 * Draws the selected window as a framed still picture with its name above, for the source picker
 * and as the backdrop of a live preview. The card reads the selection from the recording store
 * itself, so callers pass only what should lie on top. Children come after the picture inside the
 * same relative box, so an absolutely placed child covers it.
 */
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useRecordingAppData } from '@renderer/store/recording/app.store'
import type { RecordableWindow } from '@renderer/store/recording/recordable-windows'
import { I18nKey } from '@shared/i18n/keys'
import type { ReactNode } from 'react'

/** A Wayland desktop has no list of windows to offer, and chooses with its user. */
export function useSourceName(source: RecordableWindow | null): string {
  const t = useI18n()
  if (!source) return t(I18nKey.recordingApp.selectApp)
  // Both flags must hold: a screen that the desktop does not film keeps its own name, and so does
  // a single program that it does film.
  return source.isFilmedByDesktop && source.isScreen ? t(I18nKey.recordingApp.desktop.choose) : source.name
}

/**
 * Drawn only when the card has no children, so it never lies under or over a preview.
 */
function DesktopHint({ source }: { source: RecordableWindow }) {
  const t = useI18n()
  const { hintAll, hintProgram } = I18nKey.recordingApp.desktop
  return (
    <p className="absolute inset-x-0 bottom-0 bg-card p-3 text-center text-muted-foreground text-xs">
      {t(source.isScreen ? hintAll : hintProgram, { name: source.name })}
    </p>
  )
}

/** What the chosen window looks like, with its name above. */
export function SourceCard({ children }: { children?: ReactNode }) {
  const t = useI18n()
  const { selectedWindow } = useRecordingAppData()
  const name = useSourceName(selectedWindow)
  return (
    <figure className="flex min-h-0 min-w-0 flex-1 flex-col overflow-hidden rounded-xl border bg-muted/40">
      <figcaption className="flex border-b bg-card px-3.5 py-2 font-medium">
        <TruncatedTooltipText text={name} />
      </figcaption>
      <div className="relative min-h-0 flex-1">
        {selectedWindow ? (
          <img
            src={selectedWindow.img}
            alt=""
            draggable={false}
            className="absolute inset-0 size-full object-contain p-3"
          />
        ) : (
          <p className="m-auto max-w-xs p-6 text-center text-muted-foreground">
            {t(I18nKey.recordingApp.selectAppTip)}
          </p>
        )}
        {!children && selectedWindow?.isFilmedByDesktop && <DesktopHint source={selectedWindow} />}
        {children}
      </div>
    </figure>
  )
}
