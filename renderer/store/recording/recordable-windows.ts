import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { serializeErrorForLog, tryGetErrorMessage } from '@shared/log/errors'
import type { DesktopSource } from '@shared/types/recording'

/** A window or screen that can be captured. */
export type RecordableWindow = DesktopSource

/** How the selection came about. Only after the first two it is still what the user chose. */
export type SelectionResolution = 'exact' | 'remapped' | 'default-first' | 'fallback-first' | 'none'

export interface WindowSelection {
  windowList: RecordableWindow[]
  selectedWindow: RecordableWindow | null
  resolution: SelectionResolution
}

/** Null when the system does not let us look. */
export async function getWindowAndAppList(): Promise<RecordableWindow[] | null> {
  OBS_LOGGER.info({ event: 'window.list.fetch', message: 'Fetching app windows' })
  try {
    const sources = await ipcAction.recording.getAllScreenAndWindows()
    return sources.filter(({ isImgEmpty }) => !isImgEmpty).sort((a, b) => (a.id < b.id ? -1 : 1))
  } catch (error) {
    if (CONFIG.isPacked) {
      OBS_LOGGER.error({
        event: 'window.list.fetch',
        message: 'Failed to refresh app window',
        extra: { error: tryGetErrorMessage(error), cause: serializeErrorForLog(error) },
      })
    }
    return null
  }
}

/** A window that got a new id is found again by its name, as long as no other one is called the same. */
export function resolveRecordableWindowSelection(
  selection: RecordableWindow,
  windowList: RecordableWindow[],
): RecordableWindow | null {
  const isNamesake = ({ name, isScreen, isApp }: RecordableWindow) =>
    name === selection.name && isScreen === selection.isScreen && isApp === selection.isApp
  const namesakes = windowList.filter(isNamesake)
  const [namesake] = namesakes.length === 1 ? namesakes : []
  return windowList.find(({ id }) => id === selection.id) ?? namesake ?? null
}

interface SelectionChange {
  selectedWindow: RecordableWindow | null
  windowList: RecordableWindow[]
  /** Selects the first entry in place of nothing. */
  fallbackToFirst?: boolean
}

/** Carries a selection over to a new list. */
export function reconcileRecordableWindowSelection(change: SelectionChange): WindowSelection {
  const { selectedWindow, windowList, fallbackToFirst = true } = change
  const found = selectedWindow && resolveRecordableWindowSelection(selectedWindow, windowList)
  if (found) {
    const resolution = found.id === selectedWindow.id ? 'exact' : 'remapped'
    return { windowList, selectedWindow: found, resolution }
  }
  const first = fallbackToFirst ? windowList[0] : undefined
  if (!first) return { windowList, selectedWindow: null, resolution: 'none' }
  return { windowList, selectedWindow: first, resolution: selectedWindow ? 'fallback-first' : 'default-first' }
}

/** Makes it the source that every capture of a window gets, when it is another one than before. */
export async function announceSelection(previous: RecordableWindow | null, next: RecordableWindow | null) {
  if (!next) return
  const { id, captureEngineSourceId } = next
  if (previous?.id === id && previous.captureEngineSourceId === captureEngineSourceId) return
  await ipcAction.recording.selectRecordApp(id, captureEngineSourceId)
}

type Selected = Pick<WindowSelection, 'windowList' | 'selectedWindow'>

/** For a store with a list of windows: takes a new list, carries the selection over, and announces it. */
export function createListSync(get: () => Selected, set: (change: Selected) => void) {
  return async (windowList: RecordableWindow[], { fallbackToFirst = true } = {}): Promise<WindowSelection> => {
    const { selectedWindow: previous } = get()
    const selection = reconcileRecordableWindowSelection({ selectedWindow: previous, windowList, fallbackToFirst })
    set({ windowList, selectedWindow: selection.selectedWindow })
    await announceSelection(previous, selection.selectedWindow)
    return selection
  }
}
