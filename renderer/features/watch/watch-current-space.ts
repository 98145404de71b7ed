import { dialogIsFree } from '@renderer/components/dialog/question'
import { ipcAction } from '@renderer/ipc/action'
import { reasonToWait, SAVE_AGAIN_MS } from '@renderer/services/pending-saves'
import { useSpaceStore } from '@renderer/store/space.store'
import { useWatchStore } from '@renderer/store/watch.store'

const currentSpaceId = () => useSpaceStore.getState().actions.getCurrentSpaceId()

const news = { isHeard: () => {} }
const listening = new Promise<void>((resolve) => {
  news.isHeard = resolve
})

/** To be called by whoever tells the user what the main process reports. Nothing is watched before. */
export const noteListening = () => news.isHeard()

let last: { spaceId: number; entering: Promise<void> } | undefined

async function enter(spaceId: number): Promise<void> {
  const { loadConfigs, loadTasks, checkStartupPendingConfigs } = useWatchStore.getState().actions
  const isCurrent = () => spaceId === currentSpaceId()
  // The first look at the folders can already find one gone.
  await listening
  // The folders show at once. Looking through them takes its time.
  await loadConfigs(spaceId)
  await ipcAction.watch.initWatchForSpace(spaceId)
  if (!isCurrent()) return
  await Promise.all([loadConfigs(spaceId), loadTasks()])
  await dialogIsFree()
  if (isCurrent()) await checkStartupPendingConfigs()
}

/** Has the folders of the current space watched, once. Whoever asks after a failure tries again. */
export function watchCurrentSpace(): Promise<void> {
  const spaceId = currentSpaceId()
  if (last?.spaceId === spaceId) return last.entering
  const visit = { spaceId, entering: enter(spaceId) }
  last = visit
  visit.entering.catch(() => {
    if (last === visit) last = undefined
  })
  return visit.entering
}

let hasStarted = false

/** From now on the watched folders are those of the current space, whatever page is open. */
export function startWatching(): void {
  hasStarted = true
  // The main process lets go of a space that is left. Whoever comes back enters it anew.
  useSpaceStore.subscribe((now, before) => {
    if (now.currentSpaceId !== before.currentSpaceId) last = undefined
  })
  followSpace()
}

/** To be called once the lists of a new space are there: looking through full folders would hold them up. */
export function followSpace(): void {
  if (!hasStarted) return
  watchCurrentSpace().catch((error) => {
    if (reasonToWait(error)) setTimeout(followSpace, SAVE_AGAIN_MS)
  })
}
