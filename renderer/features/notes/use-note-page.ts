import { usePageActiveEffect } from '@renderer/components/layout/page-activity'
import { useAnimationActionsSelector, useAnimationDataSelector } from '@renderer/store/animation.store'
import { motionDuration } from '@renderer/styles/motion'
import { useEffect, useRef, useState } from 'react'

/** A little longer than the slowest movement of a switch. */
export const MODE_SWITCH_ANIMATION_TIMEOUT_MS =
  Math.round(Math.max(motionDuration.base, motionDuration.slow) * 1000) + 80

/** Which of the two layouts shows. Things move only just after a switch, so that resizing the window stays instant. */
export function useNotePage() {
  const { mediaListState } = useAnimationDataSelector()
  const { setMediaListState, focusNoteSide } = useAnimationActionsSelector()
  const [shouldAnimateModeSwitch, setShouldAnimate] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)

  function stopAnimation() {
    clearTimeout(timer.current)
    setShouldAnimate(false)
  }

  const animated = (change: () => void) => () => {
    clearTimeout(timer.current)
    setShouldAnimate(true)
    timer.current = setTimeout(stopAnimation, MODE_SWITCH_ANIMATION_TIMEOUT_MS)
    change()
  }

  usePageActiveEffect(() => stopAnimation, [])
  useEffect(() => () => setMediaListState(true), [setMediaListState])

  return {
    mediaListState,
    isListMode: mediaListState === 'opened',
    shouldAnimateModeSwitch,
    toggleLayoutMode: animated(setMediaListState),
    openNoteSide: animated(focusNoteSide),
  }
}
