import { power } from '@platform'
import { getI18nTexts } from '@shared/i18n/shell-texts'
import { appLanguage } from './language'

/** What is next in line begins a moment later, and a desktop that has counted for long enough would not wait for it. */
const PAUSE_MS = 60_000

const working = new Set<object>()
let letSleep: (() => void) | undefined
let timer: NodeJS.Timeout | undefined

/**
 * Nobody touches a laptop that records a lecture, or transcribes a row of files overnight, and its desktop would put it to
 * sleep in the middle. To be told by each worker that may take so long, whenever it begins or ends.
 */
export function stayAwakeFor(worker: object, isWorking: boolean): void {
  if (isWorking) working.add(worker)
  else working.delete(worker)
  clearTimeout(timer)
  if (working.size > 0) {
    letSleep ??= power.stayAwake(getI18nTexts(appLanguage.current).menu.tray.disabledReasons.busy)
  } else {
    timer = setTimeout(() => {
      letSleep?.()
      letSleep = undefined
    }, PAUSE_MS).unref()
  }
}
