import { listenManyIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER } from '@renderer/services/log'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'

/** Writes at once what its owner still holds back, and settles when that is stored. */
export type PendingSaveFlusher = () => Promise<unknown> | undefined

/** What could not be saved, as on a full disk, is tried again so often. */
export const SAVE_AGAIN_MS = 5000

/** What SQLite says while another program, such as a backup, holds the library, and while its disk is locked. */
const LIBRARY_HELD = /database is locked|readonly database|disk I\/O error/

/** What keeps out a save that may succeed later, with nothing else changed, as its user reads it. Else nothing. */
export function reasonToWait(thrown: unknown): string | undefined {
  const message = tryGetErrorMessage(thrown)
  if (message === I18nKey.error.diskFull) return message
  return LIBRARY_HELD.test(message) ? I18nKey.error.libraryHeld : undefined
}

const flushers = new Set<PendingSaveFlusher>()

/** Whoever delays a save registers here. Answers the function that ends the registration. */
export function registerPendingSaves(flush: PendingSaveFlusher): () => void {
  flushers.add(flush)
  return () => void flushers.delete(flush)
}

/**
 * Stores everything that was typed and not yet saved. Await it before reading a note back, before moving its rows, and
 * before quitting. It never fails: the owner of a save tells the user of its failure.
 */
export async function flushPendingSaves(): Promise<void> {
  for (const outcome of await Promise.allSettled([...flushers].map(async (flush) => flush()))) {
    if (outcome.status === 'fulfilled') continue
    const extra = { error: tryGetErrorMessage(outcome.reason) }
    OBS_LOGGER.error({ event: 'saves.flush', message: 'A pending save failed', extra })
  }
}

const quitSteps = new Set<() => Promise<unknown>>()

/** For work that is ended, and stored, only when the application quits. Answers the function that ends the registration. */
export function registerQuitStep(step: () => Promise<unknown>): () => void {
  quitSteps.add(step)
  return () => void quitSteps.delete(step)
}

/** The main process keeps the window open until it has the response. */
export function flushBeforeLeaving(): void {
  listenManyIPC({
    async [IpcMainSendType.PendingSavesRequest]() {
      await Promise.allSettled([flushPendingSaves(), ...[...quitSteps].map((step) => step())])
      window.shellBridge.send(IpcMainSendType.PendingSavesResponse)
    },
  })
  // A reload waits for nobody, but a request that has been sent still arrives.
  window.addEventListener('beforeunload', () => void flushPendingSaves())
}
