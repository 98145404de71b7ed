/*
 * Keeps the follow state of a transcript and derives from it what the reader is offered. When the
 * transcript becomes active, through a run or playback, following turns on; scroll reports from
 * the list then pass through `followingAfter`, which can switch it off or on again. While idle,
 * scrolls only update whether the list is away from its top.
 */
import { useSmartAutoScroll } from '@renderer/components/scroll/use-smart-auto-scroll'
import { usePlayStore } from '@renderer/store/play.store'
import { useCallback, useEffect, useState } from 'react'
import type { ScrollReport } from '../list/list-types'
import { useTranscriptionRunningStatus } from '../use-transcription'
import type { FollowState } from './affix-presentation'

/** Further down than this, in pixels, the way back to the top is offered. */
const AWAY_FROM_TOP_PX = 50

/** What a scroll does to following: switch it on, off, or nothing. */
export function followingAfter(report: ScrollReport, isPlaying: boolean): boolean | undefined {
  // Reaching the end does not resume following during playback, because the current row may be
  // elsewhere.
  if (isPlaying) return report.isUserInitiated ? false : undefined
  // Tested before the origin, so a user who scrolls back to the end resumes following.
  if (report.isAtBottom) return true
  // The list's own scroll is on its way down.
  return report.isProgrammatic ? undefined : false
}

export function useTranscriptionAutoFollow() {
  const { isInProgress } = useTranscriptionRunningStatus()
  const isPlaying = usePlayStore((store) => store.isPlaying)
  const { isFollowing, setIsFollowing } = useSmartAutoScroll()
  const [isHighlightVisible, setIsHighlightVisible] = useState(true)
  const [isAwayFromTop, setIsAwayFromTop] = useState(false)
  const isActive = isInProgress || isPlaying

  const resumeAutoFollow = useCallback(() => {
    setIsHighlightVisible(true)
    setIsFollowing(true)
  }, [setIsFollowing])
  // `isActive` stays true when playback starts during a run, so that start does not by itself
  // resume following.
  useEffect(() => {
    if (isActive) resumeAutoFollow()
  }, [isActive, resumeAutoFollow])

  const onScroll = useCallback(
    (report: ScrollReport) => {
      setIsAwayFromTop(report.scrollTop > AWAY_FROM_TOP_PX)
      const follows = isActive ? followingAfter(report, isPlaying) : undefined
      if (follows !== undefined) setIsFollowing(follows)
    },
    [isActive, isPlaying, setIsFollowing],
  )

  const mode = isInProgress ? 'transcribing' : isPlaying ? 'playing' : 'idle'
  const state: FollowState = {
    mode,
    isFollowing,
    showScrollToBottom: mode === 'transcribing' && !isFollowing,
    showLocateCurrentRow: mode !== 'transcribing' && !isHighlightVisible,
    showScrollToTop: mode === 'idle' && isHighlightVisible && isAwayFromTop,
  }
  return { state, resumeAutoFollow, onScroll, onHighlightVisibilityChange: setIsHighlightVisible }
}
