import { useMediaStore } from '@renderer/store/media.store'
import type { ListMode } from './list-types'

/** Where each list was left, for as long as the window lives. */
const scrollMemory = new Map<string, { scrollTop: number; row: number }>()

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

/** The top row of a list that was left scrolled. */
export function getRememberedRow(key: string): number | undefined {
  const memory = scrollMemory.get(key)
  return memory?.scrollTop ? memory.row : undefined
}

/** The simple list returns to the offset, the virtualised one to the row: its offsets shift with every edit. */
export function rememberTranscriptionScrollTop(key: string, scrollTop: number, row = 0): void {
  scrollMemory.set(key, { scrollTop: Math.max(0, scrollTop), row })
}
