/*
 * Turns the bare task entries into rows with a media name, a space name and a media kind. Facts
 * come from the loaded note list first and from the database for the rest, and placeholders stand
 * in until they arrive.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcDB } from '@renderer/ipc/db'
import { useMediaStore } from '@renderer/store/media.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { I18nKey } from '@shared/i18n/keys'
import type { MediaRow } from '@shared/types/records'
import { useEffect, useMemo, useRef, useState } from 'react'
import { buildTaskCenterCountsFromItems, type TaskEntry, useTaskEntries } from './task-entries'

export type TaskCenterItem = TaskEntry & { mediaName: string; spaceName: string; isVideo: boolean }

type MediaFacts = Pick<MediaRow, 'name' | 'spaceId' | 'isVideo'>

/** The note list knows the current space's media. Each of the others is asked for once. */
function useMediaFacts(entries: TaskEntry[]): (mediaId: number) => MediaFacts | undefined {
  const mediaList = useMediaStore((store) => store.mediaList)
  const [fetched, setFetched] = useState<Record<number, MediaFacts>>({})
  // A ref and not state, since noting a question should not cause a render. An id stays in it
  // after a failed request as well, so a deleted note is not asked for on each change.
  const asked = useRef(new Set<number>())
  // As text, so that news of progress does not send us through a list of a hundred thousand notes.
  const idsAsText = JSON.stringify(entries.map(({ mediaId }) => mediaId))
  // The text changes only when the ids or their order do. A task going from 40 to 41 percent
  // leaves it equal, and both the scan of the list and the effect below are skipped.
  const { listed, unlisted } = useMemo(() => {
    const ids = new Set<number>(JSON.parse(idsAsText))
    const listed = new Map(mediaList.filter(({ id }) => ids.has(id)).map((media) => [media.id, media]))
    return { listed, unlisted: [...ids].filter((id) => !listed.has(id)) }
  }, [idsAsText, mediaList])

  useEffect(() => {
    for (const id of unlisted.filter((id) => !asked.current.has(id))) {
      // Noted before the request goes out, so that a render while the answer is under way does not
      // ask twice.
      asked.current.add(id)
      ipcDB.media.getOne(id).then(
        ({ name, spaceId, isVideo }) => setFetched((known) => ({ ...known, [id]: { name, spaceId, isVideo } })),
        // A deleted note goes by its number.
        () => {},
      )
    }
  }, [unlisted])

  // The list wins over a fetched copy, which is not renewed after its one request.
  return (mediaId) => listed.get(mediaId) ?? fetched[mediaId]
}

export function useTaskCenterEntries() {
  const t = useI18n()
  const entries = useTaskEntries()
  const factsOf = useMediaFacts(entries)
  const spaces = useSpaceStore((store) => store.spaces)

  // Without a space id, which is also the case while the facts are missing, the default workspace
  // is named. An id that matches no known space, such as 7, shows as #7.
  function nameOfSpace(spaceId?: number): string {
    const space = spaces.find(({ id }) => id === spaceId)
    if (spaceId === undefined || space?.isDefault) return t(I18nKey.space.defaultWorkspace)
    return space?.name ?? `#${spaceId}`
  }

  const items = entries.map((entry): TaskCenterItem => {
    // Media 12 reads 'Media #12' until its facts are there, and for good if they cannot be
    // fetched.
    const { name = `Media #${entry.mediaId}`, spaceId, isVideo = false } = factsOf(entry.mediaId) ?? {}
    return { ...entry, mediaName: name, spaceName: nameOfSpace(spaceId), isVideo }
  })
  return { items, counts: buildTaskCenterCountsFromItems(entries) }
}
