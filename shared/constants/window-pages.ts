import { Windows } from '@shared/types/windows'

export const ALL_WINDOWS: readonly Windows[] = Object.values(Windows)

/** A child page finds its window id under this name in its address. */
export const WINDOW_ROLE_QUERY_KEY = 'window'

export const CHILD_WINDOW_ENTRY_BY_ID = {
  [Windows.CaptionWindow]: 'caption.html',
  [Windows.DictationWindow]: 'dictation.html',
  [Windows.GlobalRealtimeWindow]: 'global-realtime.html',
}

export function isWindowId(value: unknown): value is Windows {
  return ALL_WINDOWS.includes(value as Windows)
}
