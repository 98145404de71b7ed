import { PageActivityProvider, usePageActive } from '@renderer/components/layout/page-activity'
import { useMediaActionsSelector } from '@renderer/store/media.store'
import { motionPreset } from '@renderer/styles/motion'
import { AnimatePresence, domAnimation, LazyMotion, MotionConfig, m, useIsPresent } from 'motion/react'
import { type ReactNode, useLayoutEffect } from 'react'
import type { SideChoice } from '../side-panel/side-options'
import { ListModeContent } from './list-mode-content'
import { SideModeContent } from './side-mode-content'

const FADED = { opacity: 0.84 }

/** The layout that leaves is a picture of itself: its player has stopped, and it takes no keys and no pointer. */
function Layer({ shouldAnimate, children }: { shouldAnimate: boolean; children: ReactNode }) {
  const isPresent = useIsPresent()
  const isPageActive = usePageActive()
  return (
    <m.div
      {...motionPreset.fade}
      initial={shouldAnimate && FADED}
      exit={FADED}
      inert={!isPresent}
      className={isPresent ? 'absolute inset-0 z-1 bg-background' : 'absolute inset-0'}
    >
      <PageActivityProvider active={isPageActive && isPresent}>{children}</PageActivityProvider>
    </m.div>
  )
}

interface NoteContentProps extends SideChoice {
  isListMode: boolean
  /** Set for a moment after the user changed the layout. Every other change is instant. */
  shouldAnimate: boolean
  onOpenNoteSide: () => void
}

/** The open note, in one of its two layouts. Each has a transcript panel of its own, so a change ends the editing. */
export function NoteContent({ isListMode, shouldAnimate, onOpenNoteSide, ...choice }: NoteContentProps) {
  const side = { ...choice, shouldAnimate }
  const layout = isListMode ? 'list' : 'side'
  const { toggleEditing } = useMediaActionsSelector()
  useLayoutEffect(() => () => toggleEditing(false), [layout, toggleEditing])

  return (
    <div className="relative isolate min-h-0 flex-1 overflow-clip">
      <LazyMotion features={domAnimation}>
        <MotionConfig reducedMotion="user">
          <AnimatePresence>
            <Layer key={layout} shouldAnimate={shouldAnimate}>
              {isListMode ? (
                <ListModeContent {...side} onOpenNoteSide={onOpenNoteSide} />
              ) : (
                <SideModeContent {...side} />
              )}
            </Layer>
          </AnimatePresence>
        </MotionConfig>
      </LazyMotion>
    </div>
  )
}
