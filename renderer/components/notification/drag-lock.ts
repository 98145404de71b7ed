// While a lock is held, the page's drag regions don't move the window: they may lie under a dialog.

export const DRAG_LOCK_ATTR = 'data-disable-drag'
export const DRAG_LOCK_SCOPE = { dialog: 'dialog', toast: 'toast' } as const

type Scope = keyof typeof DRAG_LOCK_SCOPE

export interface DragLockSnapshot {
  total: number
  dialogCount: number
  toastCount: number
}

/**
 * A set, so a key acquired twice is held once and a single release frees it.
 */
const keys = new Set<string>()
const listeners = new Set<() => void>()
let snapshot: DragLockSnapshot = { total: 0, dialogCount: 0, toastCount: 0 }

/**
 * The counts find keys by the part before the colon: 'dialog:1' counts as a dialog. A key with
 * another prefix raises only the total.
 */
export const createDragLockKey = (scope: Scope, id: string | number) => `${scope}:${id}`

const keysUnder = (prefix: string) => [...keys].filter((key) => key.startsWith(prefix))

/**
 * Must follow each change of `keys`: it brings the page attribute, the snapshot and the listeners
 * into line.
 */
function synchronise(): void {
  if (keys.size > 0) document.body?.setAttribute(DRAG_LOCK_ATTR, 'true')
  else document.body?.removeAttribute(DRAG_LOCK_ATTR)

  const [total, dialogCount, toastCount] = [keys.size, keysUnder('dialog:').length, keysUnder('toast:').length]
  // Unchanged counts keep the old object, so subscribers that compare by identity see no change.
  if (total === snapshot.total && dialogCount === snapshot.dialogCount && toastCount === snapshot.toastCount) return
  snapshot = { total, dialogCount, toastCount }
  // The snapshot is replaced first, because listeners take no argument and read the new counts
  // from it.
  for (const listener of listeners) listener()
}

export function acquireDragLock(key: string): void {
  keys.add(key)
  synchronise()
}

export function releaseDragLock(key: string): void {
  keys.delete(key)
  synchronise()
}

/** @public */
export function releaseDragLocksByPrefix(prefix: string): void {
  for (const key of keysUnder(prefix)) keys.delete(key)
  synchronise()
}

/** The same object for as long as the counts stay the same. */
export const getDragLockSnapshot = (): DragLockSnapshot => snapshot

export const isDialogOpen = (): boolean => snapshot.dialogCount > 0

export function subscribeDragLockSnapshot(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
