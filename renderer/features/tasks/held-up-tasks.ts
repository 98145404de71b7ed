import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { useTaskStore } from '@renderer/store/tasks.store'
import { type NotificationOptions, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { HeldUpRuns, RunHistory } from '@shared/types/records'
import { deepEqual } from '@shared/utils/deep-equal'

/** Between two looks at whether a missing file or model is there, or a full disk has room again. */
const LOOK_AGAIN_MS = 10_000

export function sayWhatIsAwaited(cause: NonNullable<HeldUpRuns[number]>, options?: NotificationOptions): void {
  const { title, hint } = I18nKey.task.waitsFor[cause]
  sendWarning(hint, { title: i18nT(title), ...options })
}

/** Marks the tasks that cannot start now. However many they are, the user reads once what they wait for. */
export async function findHeldUpTasks(): Promise<void> {
  const heldUp = await ipcDB.runHistory.findHeldUp()
  const { heldUpTasks, actions } = useTaskStore.getState()
  if (deepEqual(heldUp, heldUpTasks)) return
  for (const cause of new Set(Object.values(heldUp))) {
    if (cause && !Object.values(heldUpTasks).includes(cause)) sayWhatIsAwaited(cause)
  }
  actions.holdUpTasks(heldUp)
}

/**
 * A disk may take long to tell whether a file is there. Until then its run is in line for the user to see, who would have
 * the note transcribed once more otherwise, and does not start.
 */
function takeUp(queued: RunHistory[]): void {
  const { actions } = useTaskStore.getState()
  actions.holdUpTasks(Object.fromEntries(queued.map(({ id }) => [id, undefined])))
  actions.addWaitingTasks(queued)
}

/** Has go on what an earlier page or start has left in line, and what is held up. Answers the function that ends it. */
export function followLine(): () => void {
  let isTakenUp = false
  let isLooking = false
  async function look(): Promise<void> {
    if (isLooking) return
    isLooking = true
    try {
      if (!isTakenUp) takeUp(await ipcDB.runHistory.takeUpQueue())
      isTakenUp = true
      await findHeldUpTasks()
    } catch (error) {
      const extra = { error: tryGetErrorMessage(error) }
      OBS_LOGGER.error({ event: 'task.queue.take-up', message: 'The line could not be read', extra })
    } finally {
      isLooking = false
    }
  }
  void look()
  const timer = setInterval(() => {
    if (!isTakenUp || Object.keys(useTaskStore.getState().heldUpTasks).length > 0) void look()
  }, LOOK_AGAIN_MS)
  return () => clearInterval(timer)
}
