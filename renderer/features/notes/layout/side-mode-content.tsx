/*
 * Shows the transcript and the side panel next to each other with a line to drag between them. The
 * split is restored from the saved layout, and the default sizes serve until there is one.
 */
import { ResizableHandle, ResizablePanel, ResizablePanelGroup } from '@renderer/components/layout/resizable'
import { useI18n } from '@renderer/components/text/use-i18n'
import { motionPreset } from '@renderer/styles/motion'
import { I18nKey } from '@shared/i18n/keys'
import { m } from 'motion/react'
import { NoteSide } from '../side-panel/note-side'
import type { SideChoice } from '../side-panel/side-options'
import { Transcription } from './transcription'
import { useSavedSplit } from './use-saved-split'

/**
 * These ids name the panels in the group and in the saved layout alike, so the two uses must stay
 * the same.
 */
const CONTENT_PANEL = 'media-content'
const SIDE_PANEL = 'media-side'
const PANELS = [CONTENT_PANEL, SIDE_PANEL]

/** The whole width in pixels: 16 to each side of the line for a finger, 8 for a mouse. */
const GRAB_AREA = { coarse: 33, fine: 17 }

/**
 * The limits fit together: the side's maximum of 50% is the content's minimum. In a group 1000
 * pixels wide the side can go from 280 to 500. Without `shouldAnimate`, `initial` is false and the
 * side appears at once, with no fade.
 */
export function SideModeContent({ shouldAnimate, ...choice }: SideChoice & { shouldAnimate: boolean }) {
  const t = useI18n()
  return (
    <ResizablePanelGroup resizeTargetMinimumSize={GRAB_AREA} {...useSavedSplit('media-side', PANELS)}>
      <ResizablePanel id={CONTENT_PANEL} defaultSize="65%" minSize="50%">
        <Transcription />
      </ResizablePanel>
      <ResizableHandle aria-label={t(I18nKey.transcription.side.resizeSide)} />
      <ResizablePanel id={SIDE_PANEL} defaultSize="35%" minSize="28%" maxSize="50%">
        <m.div
          {...motionPreset.fade}
          initial={shouldAnimate && motionPreset.fade.initial}
          className="size-full overflow-hidden"
        >
          <NoteSide {...choice} />
        </m.div>
      </ResizablePanel>
    </ResizablePanelGroup>
  )
}
