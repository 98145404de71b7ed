import { ipcDB } from '@renderer/ipc/db'
import { useMediaStore, useSearchSegmentSelector } from '@renderer/store/media.store'
import { displayedSegments, type RunHistory } from '@shared/types/records'
import { useEffect, useEffectEvent, useRef } from 'react'
import { reportFailure } from '../report-failure'
import { currentRun, runEditor } from '../transcript/editing/run-editor'
import {
  finishedBy,
  firstMatchOf,
  NO_MATCHES,
  replaceMatches,
  rowOfMatch,
  type SearchResult,
  searchInSegments,
} from './search-in-segments'

const currentMatchIndex = () => useMediaStore.getState().search.searchHighlightIndex

/** Searches and replaces in the current run. The rows read what is to be marked from the media store. */
export function useSearchSegments() {
  const { searchKeyword, replaceKeyword, caseSensitive, setSearch, ...position } = useSearchSegmentSelector()
  const segments = useMediaStore(({ media }) => media?.currentRunHistory && displayedSegments(media.currentRunHistory))
  const runId = useMediaStore(({ media }) => media?.currentRunHistory?.id)
  const result = useRef(NO_MATCHES)
  /** With what this keyword was last replaced. */
  const replacedBy = useRef<string>(undefined)

  const finished = () =>
    replacedBy.current === replaceKeyword ? finishedBy(searchKeyword, caseSensitive, replaceKeyword) : ''
  const count = (run?: RunHistory) =>
    searchInSegments(run ? displayedSegments(run) : [], searchKeyword, caseSensitive, finished())

  function navigateToMatch(found: SearchResult, matchNumber: number) {
    result.current = found
    const searchHighlightIndex = Math.min(Math.max(0, matchNumber), found.totalMatchCount - 1)
    const searchHighlightRow = rowOfMatch(found, searchHighlightIndex)
    setSearch({ searchTotal: found.totalMatchCount, searchHighlightIndex, searchHighlightRow })
  }

  const countAgain = useEffectEvent((matchNumber: number) => navigateToMatch(count(currentRun()), matchNumber))
  useEffect(() => {
    replacedBy.current = undefined
    // After the key is drawn.
    const timer = setTimeout(() => countAgain(0))
    return () => clearTimeout(timer)
  }, [searchKeyword, caseSensitive, runId])
  // An edit or a merge changes the matches and the rows that hold them, and another replacement is for all of them.
  useEffect(() => countAgain(currentMatchIndex()), [segments, replaceKeyword])

  function step(by: 1 | -1) {
    const total = result.current.totalMatchCount
    navigateToMatch(result.current, total && (currentMatchIndex() + by + total) % total)
  }

  /** `write` counts for itself, in the run as it is once everything typed has been stored. */
  async function replace(write: (latest: RunHistory) => Promise<RunHistory>): Promise<void> {
    const run = currentRun()
    if (!run || result.current.totalMatchCount === 0) return
    try {
      await runEditor.rewrite(run, true, async (latest) => {
        const replaced = await write(latest)
        replacedBy.current = replaceKeyword
        return replaced
      })
    } catch (error) {
      reportFailure('transcript.replace', 'Failed to replace', error)
    }
  }

  const editsIn = (run: RunHistory) =>
    replaceMatches(count(run).matches, searchKeyword, caseSensitive, replaceKeyword, finished())

  return {
    searchKeyword,
    replaceKeyword,
    setSearch,
    total: position.searchTotal,
    current: position.searchHighlightIndex + 1,
    onSearchInput: (text: string) => setSearch({ searchKeyword: text }),
    onNext: () => step(1),
    onPrev: () => step(-1),

    /** Replaces every match in the row of the current one. */
    async onReplaceOne(): Promise<void> {
      const row = position.searchHighlightRow
      if (row < 0) return
      // Without its matches, the first of them is the number of the next row's.
      setSearch({ searchHighlightIndex: firstMatchOf(result.current, row) })
      await replace(async (latest) => {
        const edit = editsIn(latest).find(({ index }) => index === row)
        if (!edit) return latest
        return ipcDB.runHistory.editSegment(latest.id, edit.segment, edit.index)
      })
    },

    async onReplaceAll(): Promise<void> {
      await replace(async (latest) => {
        const edits = editsIn(latest)
        return edits.length > 0 ? ipcDB.runHistory.batchEditSegments(latest.id, edits) : latest
      })
    },
  }
}
