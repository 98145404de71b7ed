import { useCurrentMediaSelector, useMediaStore } from '@renderer/store/media.store'
import { useLatestUserSeekByMediaIdSelector, usePlayStore } from '@renderer/store/play.store'
import { GlobalEvent, TranscriptionEvent } from '@renderer/utils/global-event'
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react'
import type { ListProps } from './list-types'
import { isTypingIn, type RowScroll, scrollRowIntoView } from './row-elements'
import { rememberTranscriptionScrollTop, useScrollMemoryKey } from './scroll-memory'
import type { ScrollOrigin } from './scroll-origin'

export const USER_SEEK_SCROLL_SMOOTH_WINDOW_MS = 1500

const GLIDE_TO_MIDDLE: RowScroll = { behavior: 'smooth', align: 'center' }
const JUMP_TO_MIDDLE: RowScroll = { behavior: 'instant', align: 'center' }
const JUMP_TO_END: RowScroll = { behavior: 'instant', align: 'end' }

interface ScrollingList {
  origin: ScrollOrigin
  viewport: RefObject<HTMLElement | null>
  /** Given by the virtualised list, which can reach rows that are not built. */
  scrollVirtualized?: (index: number, how: RowScroll) => void
}

/** Runs after a change of one of the values, and never for the values that the list opened with. */
function useOnChange(values: unknown[], respond: () => void): void {
  const last = useRef(values)
  useEffect(() => {
    if (values.every((value, index) => value === last.current[index])) return
    last.current = values
    respond()
  })
}

/** Everything that moves a list by itself: the current row, the end of a running transcript, a search hit, commands. */
export function useAutoScroll(list: ListProps, { origin, viewport, scrollVirtualized }: ScrollingList): void {
  const { segments, highlightIndex, isInProgress, autoFollowEnabled, mode } = list
  const count = segments.length
  const memoryKey = useScrollMemoryKey(mode)
  const isPlaying = usePlayStore((store) => store.isPlaying)
  const userSeek = useLatestUserSeekByMediaIdSelector(useCurrentMediaSelector()?.id ?? 0)
  const keyword = useMediaStore(({ search }) => search.searchKeyword)
  const hitRow = useMediaStore(({ search }) => (search.searchKeyword ? search.searchHighlightRow : -1))
  const handledSeek = useRef<number>(undefined)
  // A merge or removal above the current row changes its index but not its time, and must not pull the view there.
  const currentStart = segments[highlightIndex]?.start
  const lastShownStart = useRef(currentStart)

  function scrollToIndex(index: number, how: RowScroll) {
    if (!segments[index]) return
    if (how.align === 'center') lastShownStart.current = segments[index].start
    origin.markOwnScroll()
    if (scrollVirtualized) scrollVirtualized(index, how)
    else scrollRowIntoView(viewport.current, index, how)
  }

  // Playback begins with following on, whatever the user did a moment before.
  useOnChange([isPlaying], () => origin.clearUserIntent())

  useOnChange([currentStart, isInProgress, keyword, hitRow, isPlaying, userSeek, autoFollowEnabled], () => {
    // A field that is scrolled out of a virtualised list is gone, and with it the keys typed next.
    if (isInProgress || currentStart === undefined || hitRow >= 0 || isTypingIn(viewport.current)) return
    if (scrollVirtualized && currentStart === lastShownStart.current) return
    lastShownStart.current = currentStart
    const isRecentSeek =
      userSeek &&
      userSeek.token !== handledSeek.current &&
      Date.now() - userSeek.at <= USER_SEEK_SCROLL_SMOOTH_WINDOW_MS
    if (isRecentSeek) handledSeek.current = userSeek.token
    if (isPlaying && !autoFollowEnabled && !isRecentSeek) return
    scrollToIndex(highlightIndex, isPlaying || isRecentSeek ? GLIDE_TO_MIDDLE : JUMP_TO_MIDDLE)
  })

  useOnChange([keyword, hitRow], () => {
    if (!isTypingIn(viewport.current)) scrollToIndex(hitRow, JUMP_TO_MIDDLE)
  })

  const followedEnd = isInProgress && autoFollowEnabled && `${count}:${segments.at(-1)?.text}`
  const showEnd = useEffectEvent(() => scrollToIndex(count - 1, JUMP_TO_END))
  useEffect(() => {
    if (followedEnd) showEnd()
  }, [followedEnd])

  // The editing list centres the current row also when it opens, and whether or not it is following.
  const centredStart = mode === 'editing' ? currentStart : undefined
  const centreCurrentRow = useEffectEvent(() => {
    if (!isTypingIn(viewport.current)) scrollRowIntoView(viewport.current, highlightIndex, GLIDE_TO_MIDDLE)
  })
  useEffect(() => {
    if (centredStart === undefined) return
    const timer = setTimeout(centreCurrentRow)
    return () => clearTimeout(timer)
  }, [centredStart])

  // A command outranks the wheel of a moment ago, which would else make its scroll the user's and end following.
  function obey(index: number, how: RowScroll) {
    origin.clearUserIntent()
    scrollToIndex(index, how)
  }

  useEffect(() =>
    GlobalEvent.instance.addListeners({
      [TranscriptionEvent.PlayingLocate]: () => obey(highlightIndex, GLIDE_TO_MIDDLE),
      [TranscriptionEvent.ScrollToIndex](index: unknown) {
        if (typeof index === 'number') obey(index, GLIDE_TO_MIDDLE)
      },
      [TranscriptionEvent.ScrollToBottom]: () => obey(count - 1, JUMP_TO_END),
      [TranscriptionEvent.ScrollToTop]() {
        if (count === 0) return
        obey(0, { behavior: 'smooth', align: 'start' })
        rememberTranscriptionScrollTop(memoryKey, 0)
        list.onScroll({ scrollTop: 0, isAtBottom: count <= 1, isProgrammatic: true })
      },
    }),
  )
}
