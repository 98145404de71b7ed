/*
 * Patches the open note and its row in the media list after a run has changed, without reading the
 * database again. A translation is written through IPC first, and the run that comes back goes
 * through the same refresh that edits use. A save that ends late passes a guard and reaches that
 * refresh only if its run is the current one. Note and row get one shared time stamp from the
 * local clock.
 */
import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { newestFirst } from '@renderer/utils/date'
import type { LightMedia, RunHistory, TranslationLines } from '@shared/types/records'
import { useTranslationStore } from '../translation.store'
import type { GetMedia, SetMedia } from './media-data'

/** These patch the copy of what the database already holds. */
export function runActions(set: SetMedia, get: GetMedia) {
  // Builds a new array, which is why the refresh may sort it in place without touching the list
  // held by the store. An id that is not listed changes nothing.
  const listWith = (mediaId: number, changes: Partial<LightMedia>) =>
    get().mediaList.map((item) => (item.id === mediaId ? { ...item, ...changes } : item))

  /** Edits pass `isEditing` to stay in editing mode. A run of a note that was left meanwhile is dropped. */
  function refreshCurrentMediaRunHistory(run: RunHistory, isEditing = false): void {
    const { media } = get()
    if (!media || media.id !== run.mediaId) return
    const stamp = { currentRunHistoryId: run.id, updatedAt: new Date().toISOString() }
    // A known run is replaced where it stands, so the order of runs holds; an unknown one goes to
    // the end.
    const runHistory = media.runHistory.some(({ id }) => id === run.id)
      ? media.runHistory.map((other) => (other.id === run.id ? run : other))
      : [...media.runHistory, run]
    // The list shows how the run's translation stands.
    const { status, progress = 0 } = run.translationMeta ?? {}
    const translation = status ? { status, progress } : null
    const listed = get().mediaList.find(({ id }) => id === media.id)?.currentRunHistory
    // The row is patched only if it already shows this run. Otherwise this is `false` or
    // undefined, and spreading either adds nothing.
    const listedRun = listed?.id === run.id && { currentRunHistory: { ...listed, translation } }
    set({
      media: { ...media, ...stamp, currentRunHistory: run, runHistory },
      mediaList: listWith(media.id, { ...stamp, ...listedRun }).sort((a, b) => newestFirst(a.updatedAt, b.updatedAt)),
      isEditing,
    })
  }

  return {
    refreshCurrentMediaRunHistory,

    /** For a save that may end late: it chooses no run, leaves the mode alone, and gives way to a newer copy. */
    adoptEditedRun(run: RunHistory): void {
      const { media, isEditing } = get()
      const isCurrent = media?.currentRunHistory?.id === run.id
      const held = isCurrent ? media.currentRunHistory : media?.runHistory.find(({ id }) => id === run.id)
      // Equal times still let the run in; only a strictly newer held copy wins.
      if (!media || !held || held === run || held.updatedAt > run.updatedAt) return
      if (isCurrent) refreshCurrentMediaRunHistory(run, isEditing)
      else set({ media: { ...media, runHistory: media.runHistory.map((other) => (other === held ? run : other)) } })
    },

    updateCurrentRunHistoryId(runId: number): void {
      const { media } = get()
      if (!media) return
      // An id that is not among the note's runs clears the choice: the id becomes null and the run
      // undefined.
      const currentRunHistory = media.runHistory.find(({ id }) => id === runId)
      const stamp = { currentRunHistoryId: currentRunHistory?.id ?? null, updatedAt: new Date().toISOString() }
      set({ media: { ...media, ...stamp, currentRunHistory }, mediaList: listWith(media.id, stamp) })
    },

    async setTranslation(lines: TranslationLines): Promise<void> {
      const { media } = get()
      if (!media?.currentRunHistory) {
        const message = 'Translation skipped because run history is missing'
        OBS_LOGGER.warn({ event: 'media.translation.skip', message, context: { mediaId: media?.id ?? null } })
        return
      }
      // The note may change during this wait. The refresh reads the state again and compares media
      // ids, so the result can't land on another note.
      const run = await ipcDB.runHistory.setTranslation(media.currentRunHistory.id, lines)
      useTranslationStore.getState().actions.toggleTranslationDisplay(true)
      if (run) refreshCurrentMediaRunHistory(run)
    },
  }
}
