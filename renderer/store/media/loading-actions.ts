import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { flushPendingSaves } from '@renderer/services/pending-saves'
import type { OperationCollector } from '@shared/log/observe'
import { FIRST_LIGHT_ROWS, toLightMedia } from '@shared/types/light-row'
import type { LightMedia, Media } from '@shared/types/records'
import { useSpaceStore } from '../space.store'
import { type GetMedia, NOTE_SIDE_ID, type SetMedia } from './media-data'

const currentSpaceId = () => useSpaceStore.getState().currentSpaceId

/** Reading the note anew that somebody is editing does not end the editing, unless it shows another run by now. */
const staysEditing = ({ media: shown, isEditing }: ReturnType<GetMedia>, next: Media | null) =>
  isEditing && shown?.id === next?.id && shown?.currentRunHistory?.id === next?.currentRunHistory?.id

const WRITING_BESIDE = `#${NOTE_SIDE_ID} :is(textarea, [contenteditable])`

/** The run that the user edits, asks the Assistant about, or takes notes beside. */
function findRunAtWork(mediaId: number, { media, isEditing }: ReturnType<GetMedia>): number | undefined {
  const run = media?.id === mediaId ? media.currentRunHistory : undefined
  const isAtWork = isEditing || document.activeElement?.matches(WRITING_BESIDE)
  return isAtWork && (run?.isFinished || run?.endDate) ? run.id : undefined
}

/** Answers may come late. What was asked for last wins, so that a note or space just left never comes back. */
export function loadingActions(set: SetMedia, get: GetMedia) {
  let loadsUnderWay = 0
  let loadsStarted = 0
  let newestLoad: Promise<unknown> = Promise.resolve()
  /** Replaced whenever a note is asked for. Its id is cleared once the note is shown, or cannot be. */
  let choice: { id?: number } = {}
  /** Whether any of the loads under way wants the current note read again. */
  let isNoteStale = false
  let listedSpaceId: number | undefined

  async function fetchList(operation: OperationCollector): Promise<LightMedia[]> {
    const turn = ++loadsStarted
    const ownChoice = choice
    const spaceId = currentSpaceId()
    const isLatest = () => turn === loadsStarted && spaceId === currentSpaceId()
    operation.addContext({ spaceId })
    try {
      await flushPendingSaves()
      const mediaList = (await ipcDB.media.getLightRows(spaceId)).map(toLightMedia)
      if (mediaList.length === FIRST_LIGHT_ROWS) {
        if (isLatest() && listedSpaceId !== spaceId) set({ mediaList: [...mediaList], isListUnavailable: false })
        const knownIds = mediaList.map(({ id }) => id)
        mediaList.push(...(await ipcDB.media.getFurtherLightRows(spaceId, knownIds)).map(toLightMedia))
      }
      const wantedId = ownChoice.id ?? get().media?.id
      const target = mediaList.find(({ id }) => id === wantedId) ?? mediaList[0]
      const isNoteKept = choice !== ownChoice || (!isNoteStale && target?.id === get().media?.id)
      const media = target && isLatest() && !isNoteKept ? await ipcDB.media.getOne(target.id) : null
      if (!isLatest()) {
        operation.end({ status: 'cancel', message: 'Media list dropped for a newer one' })
        return mediaList
      }
      const list = { mediaList, isListUnavailable: false }
      set(isNoteKept || choice !== ownChoice ? list : { ...list, media, isEditing: staysEditing(get(), media) })
      listedSpaceId = spaceId
      isNoteStale = false
      const context = { listSize: mediaList.length, selectedMediaId: target?.id ?? wantedId }
      operation.end({ status: 'success', message: describeLoad(wantedId !== undefined, Boolean(target)), context })
      return mediaList
    } catch (error) {
      if (isLatest() && listedSpaceId !== spaceId) set({ isListUnavailable: true })
      throw error
    } finally {
      if (turn === loadsStarted) ownChoice.id = undefined
    }
  }

  /** Also reloads the selected note: the one asked for, else the current one, else the first of the list. */
  function loadList(mediaId?: number): Promise<LightMedia[]> {
    if (mediaId) choice = { id: mediaId }
    isNoteStale = true
    return reload(mediaId)
  }

  async function reload(mediaId?: number): Promise<LightMedia[]> {
    loadsUnderWay++
    set({ mediaListLoadState: 'loading' })
    const context = { requestedMediaId: mediaId ?? null }
    const load = observeOperation({ event: 'media.list.load', context, handler: fetchList }).finally(() => {
      loadsUnderWay--
      set({ mediaListLoadState: loadsUnderWay > 0 ? 'loading' : 'loaded' })
    })
    newestLoad = load
    const list = await load
    // A caller whose answer was dropped still counts on a loaded list.
    for (let awaited: Promise<unknown> = load; awaited !== newestLoad; ) {
      awaited = newestLoad
      await awaited.catch(() => {})
    }
    return list
  }

  /** Reads one row of the list, which may be long, and the note itself if it is shown. */
  async function refreshOne(mediaId: number, spaceId: number): Promise<void> {
    const changed = (await ipcDB.media.getLightRows(spaceId, mediaId)).map(toLightMedia)
    // A list that was asked for meanwhile knows better.
    if (loadsUnderWay > 0 || currentSpaceId() !== spaceId) return void (await newestLoad)
    const ids = new Set([mediaId, ...changed.map(({ id }) => id)])
    set({ mediaList: [...changed, ...get().mediaList.filter(({ id }) => !ids.has(id))] })
    const ownChoice = choice
    if (ownChoice.id !== undefined || get().media?.id !== mediaId) return
    await flushPendingSaves()
    const media = await ipcDB.media.getOne(mediaId)
    if (choice === ownChoice && get().media?.id === mediaId) set({ media, isEditing: staysEditing(get(), media) })
  }

  async function loadMediaToDisplay(source: number | Media | null): Promise<void> {
    if (typeof source !== 'number' && (!source || source.runHistory?.length)) {
      choice = {}
      return set({ media: source, isEditing: false })
    }
    const mediaId = typeof source === 'number' ? source : source.id
    const ownChoice: typeof choice = { id: mediaId }
    const spaceId = currentSpaceId()
    choice = ownChoice
    try {
      await flushPendingSaves()
      const media = await ipcDB.media.getOne(mediaId)
      if (choice !== ownChoice || spaceId !== currentSpaceId()) return
      set({ media, isEditing: staysEditing(get(), media) })
      const context = { mediaId, isLight: false }
      OBS_LOGGER.debug({ event: 'media.load-display', message: 'Loaded media for display', context })
    } finally {
      ownChoice.id = undefined
    }
  }

  return {
    loadList,
    loadMediaToDisplay,

    /**
     * For background work on a media. Somebody who is editing another note is not interrupted, nor is whoever works on an
     * earlier run of this one when a new run ends.
     */
    async refreshListAfter(mediaId: number): Promise<void> {
      const runAtWork = findRunAtWork(mediaId, get())
      if (runAtWork) await ipcDB.media.updateCurrentRunHistoryId(mediaId, runAtWork)
      const spaceId = currentSpaceId()
      const isSettled = loadsUnderWay === 0 && choice.id === undefined && listedSpaceId === spaceId
      if (isSettled && mediaId && get().media) await refreshOne(mediaId, spaceId)
      else await ((choice.id ?? get().media?.id) === mediaId ? loadList() : reload())
    },

    /** When it was the current note, the reload selects the first of the others. */
    async removeListItem({ id }: Pick<Media, 'id'>): Promise<void> {
      await ipcDB.media.remove(id)
      await loadList()
    },

    async refreshMediaById(mediaId: number): Promise<void> {
      const isCurrent = get().media?.id === mediaId
      OBS_LOGGER.debug({ event: 'media.refresh', context: { mediaId, isCurrent } })
      if (isCurrent) await loadList()
    },
  }
}

function describeLoad(hadSelection: boolean, hasItems: boolean): string {
  if (hadSelection) return hasItems ? 'Media list loaded with selection' : 'Media list loaded with empty selection'
  return hasItems ? 'Media list loaded with first item' : 'Media list loaded'
}
