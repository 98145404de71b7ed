import { useMediaStore } from '@renderer/store/media.store'
import type { ListMode } from './list-types'

/** Where each list was left, for as long as the window lives. */
const scrollMemory = new Map<string, { scrollTop: number; row?: number }>()

export function buildTranscriptionScrollMemoryKey(
  mediaId: number | null | undefined,
  runId: number | null | undefined,
  mode: ListMode,
): string {
  return [mediaId ?? 'none', runId ?? 'none', mode].join(':')
}

export const useScrollMemoryKey = (mode: ListMode) =>
  useMediaStore(({ media }) => buildTranscriptionScrollMemoryKey(media?.id, media?.currentRunHistory?.id, mode))

export const getRememberedTranscriptionScrollTop = (key: string) => scrollMemory.get(key)?.scrollTop

/** An estimated offset comes with its row, since the estimates shift with every edit and every new width. */
export function rememberTranscriptionScrollTop(key: string, scrollTop: number, row?: number): void {
  scrollMemory.set(key, { scrollTop: Math.max(0, scrollTop), row })
}

/** The top row of a list that was left scrolled. */
export function findRememberedRow(key: string, count: number, topOf: (row: number) => number): number | undefined {
  const memory = scrollMemory.get(key)
  if (!memory?.scrollTop || count === 0) return undefined
  if (memory.row !== undefined) return Math.min(memory.row, count - 1)
  let [low, high] = [0, count - 1]
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (topOf(middle) <= memory.scrollTop) low = middle
    else high = middle - 1
  }
  return low
}
