import { usePageActiveEffect } from '@renderer/components/layout/page-activity'
import {
  DEFAULT_INITIAL_ITEM_COUNT,
  DEFAULT_ITEM_HEIGHT,
  VirtualizedScrollArea,
  type VirtualizedScrollAreaHandle,
} from '@renderer/components/scroll/virtualized-scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useMediaStore } from '@renderer/store/media.store'
import { I18nKey } from '@shared/i18n/keys'
import type { LightMedia } from '@shared/types/records'
import { memo, useEffect, useRef, useState } from 'react'
import { ListContextMenu } from './list-context-menu'
import { ListHeader } from './list-header'
import { NoteListEmptyState, NoteListNoResult, NoteListSkeletonItem, NoteListUnavailable } from './list-states'
import { NoteListItem } from './note-list-item'
import { isAllOrFiles, useList } from './use-list'
import { useListKeys } from './use-list-keys'

const NOTE_LIST_VIRTUALIZATION_CONFIG = {
  defaultItemHeight: DEFAULT_ITEM_HEIGHT,
  initialItemCount: Math.max(DEFAULT_INITIAL_ITEM_COUNT, 12),
  loadingTransitionDuration: 150,
}

const rowKey = (index: number, item?: LightMedia) => item?.id ?? `slot-${index}`
const renderRow = (_index: number, item: LightMedia | undefined, currentId?: number) =>
  item && <NoteListItem item={item} active={item.id === currentId} />
const renderSkeleton = () => <NoteListSkeletonItem />

/** Longer than a double click takes. */
const PRESS_MS = 1000

/**
 * Leaving a row that was edited sorts the notes anew. Under a pointer that has gone down on one of them, that would lose
 * the click, or open another note.
 */
function useSteadyOrder(rows: LightMedia[]) {
  const [held, setHeld] = useState<LightMedia[]>([])
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const heldIds = new Set(held.map(({ id }) => id))
  const isOnlySorted = rows.length === held.length && rows.every(({ id }) => heldIds.has(id))
  function hold() {
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setHeld([]), PRESS_MS)
    setHeld(isOnlySorted ? held : rows)
  }
  return { rows: isOnlySorted ? held : rows, hold }
}

function Rows() {
  const { filteredHistory, isAllEmpty } = useList()
  const { rows, hold } = useSteadyOrder(filteredHistory)
  const currentId = useMediaStore((store) => store.media?.id)
  const kind = useMediaStore((store) => store.mediaFilteredType)
  const search = useMediaStore((store) => store.searchListVal)
  const isLoaded = useMediaStore((store) => store.mediaListLoadState === 'loaded')
  const isUnavailable = useMediaStore((store) => store.isListUnavailable)
  const list = useRef<VirtualizedScrollAreaHandle<LightMedia>>(null)
  const { onKeyDown, before, after } = useListKeys(rows, list)
  const currentIndex = () => rows.findIndex(({ id }) => id === currentId)

  const [startIndex, setStartIndex] = useState<number>()
  if (startIndex === undefined && rows.length > 0) setStartIndex(currentIndex())

  // Also when the page comes to the front: it is built while hidden, and other pages choose notes too.
  usePageActiveEffect(() => list.current?.scrollToIndex(currentIndex()), [kind])

  // The results of a search are read from their top, however far down the whole list was scrolled.
  useEffect(() => {
    if (search) list.current?.getListHandle()?.scrollTo({ top: 0 })
  }, [search])

  if (isLoaded && isUnavailable) return <NoteListUnavailable />
  if (isLoaded && rows.length === 0)
    return isAllEmpty && isAllOrFiles(kind) ? <NoteListEmptyState /> : <NoteListNoResult />
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears the keys and presses of the buttons inside
    <div className="h-full" onKeyDown={onKeyDown} onPointerDown={hold}>
      <span ref={before} tabIndex={-1} />
      <VirtualizedScrollArea<LightMedia, number | undefined>
        {...NOTE_LIST_VIRTUALIZATION_CONFIG}
        ref={list}
        tabIndex={-1}
        data={rows}
        context={currentId}
        isLoading={!isLoaded}
        initialTopMostItemIndex={startIndex && startIndex > 0 ? { index: startIndex, align: 'center' } : undefined}
        computeItemKey={rowKey}
        itemContent={renderRow}
        renderSkeleton={renderSkeleton}
      />
      <span ref={after} tabIndex={-1} />
    </div>
  )
}

export const NoteList = memo(function NoteList() {
  const t = useI18n()
  return (
    <section aria-label={t(I18nKey.transcription.list.title)} className="flex h-full select-none flex-col">
      <ListHeader />
      <ListContextMenu>
        <div className="min-h-0 flex-1">
          <Rows />
        </div>
      </ListContextMenu>
    </section>
  )
})
