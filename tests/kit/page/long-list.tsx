/*
 * Shows a very long virtualized list and exposes two functions on window, so that a script can
 * jump to a row or append one and then read the following state from the page.
 */
import { useSmartAutoScroll } from '@renderer/components/scroll/use-smart-auto-scroll'
import {
  VirtualizedScrollArea,
  type VirtualizedScrollAreaHandle,
} from '@renderer/components/scroll/virtualized-scroll-area'
import { useEffect, useRef, useState } from 'react'

declare global {
  interface Window {
    longList: { jumpTo(index: number): void; append(): void }
  }
}

/**
 * The text is repeated 1 to 13 times depending on the row number, so heights differ but stay the
 * same on each run: row 0 gets 1 repeat, row 1 gets 3.
 */
const renderRow = (_index: number, row: number) => (
  <div className="flex gap-4 border-b px-4 py-2">
    <span className="w-20 shrink-0 text-muted-foreground tabular-nums">Row {row}</span>
    <p>{'The quick brown fox jumps over the lazy dog. '.repeat(1 + ((row * 7919) % 13))}</p>
  </div>
)

/** 100,000 rows of uneven height, opened in the middle. Scripts drive it through `window.longList`. */
export function LongList() {
  const [rows, setRows] = useState(() => [...Array(100_000).keys()])
  const list = useRef<VirtualizedScrollAreaHandle<number>>(null)
  const { isFollowing, followOutput, atBottomStateChange } = useSmartAutoScroll()
  useEffect(() => {
    window.longList = {
      jumpTo: (index) => list.current?.scrollToIndex(index),
      // The new row is numbered by the current length, so the first one appended is 100000. The
      // updater form keeps this right although the effect runs with no dependencies.
      append: () => setRows((shown) => [...shown, shown.length]),
    }
  }, [])
  return (
    <main className="h-screen" data-following={isFollowing}>
      <VirtualizedScrollArea
        ref={list}
        data={rows}
        itemContent={renderRow}
        initialScrollToItem={50_000}
        followOutput={followOutput}
        atBottomStateChange={atBottomStateChange}
      />
    </main>
  )
}
