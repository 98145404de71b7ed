/*
 * Gives each window id its page and the options it is created with. createChildWindow,
 * loadChildWindowEntry and placeChildWindow read from here, the last using `minHeight` as the
 * lowest height to which it may shrink a window.
 */
import type { WindowOptions } from '@platform'
import { CHILD_WINDOW_ENTRY_BY_ID } from '@shared/constants/window-pages'
import { getDictationWindowSize } from '@shared/dictation/window-sizes'
import { Windows } from '@shared/types/windows'

/**
 * Spread first in each child window's entry, so that the entry's own settings win. With `show:
 * false` a window stays hidden until it is shown explicitly, which leaves time to place it.
 */
const FLOATING: WindowOptions = {
  show: false,
  frame: false,
  transparent: true,
  hasShadow: false,
  alwaysOnTop: true,
  skipTaskbar: true,
  minimizable: false,
  maximizable: false,
  fullscreenable: false,
}

/** The page of each window, and how the window is created. */
export const windowRegistry: Record<Windows, { entry: string; options: WindowOptions }> = {
  [Windows.MainWindow]: {
    entry: 'main.html',
    options: { width: 1100, height: 700, minWidth: 800, minHeight: 650, show: false, frame: false, title: 'Quillmere' },
  },
  [Windows.CaptionWindow]: {
    entry: CHILD_WINDOW_ENTRY_BY_ID.CaptionWindow,
    options: { ...FLOATING, width: 900, height: 180, minWidth: 600, minHeight: 128, maxWidth: 1600, maxHeight: 420 },
  },
  [Windows.DictationWindow]: {
    entry: CHILD_WINDOW_ENTRY_BY_ID.DictationWindow,
    options: {
      ...FLOATING,
      ...getDictationWindowSize(false),
      resizable: false,
      focusable: false,
      aboveFullScreen: true,
    },
  },
  [Windows.GlobalRealtimeWindow]: {
    entry: CHILD_WINDOW_ENTRY_BY_ID.GlobalRealtimeWindow,
    options: { ...FLOATING, width: 700, height: 200, minWidth: 300, minHeight: 150, maxWidth: 1600, maxHeight: 600 },
  },
}
