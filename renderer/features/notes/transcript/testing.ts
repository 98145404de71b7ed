/*
 * Stands in for the database behind the bridge, so that the transcript editor can be tested with
 * its real stores. Runs live in a map, and the edits of rows, translations and parameters go
 * through one `write`, which replaces the run and gives it a new `updatedAt`. Tests install a
 * library first, then put runs in with `add` or `show`, and look at the result in `runs` or
 * through `storedTexts`.
 */
import '@renderer/testing/texts'
import { noMedia } from '@renderer/store/media/media-data'
import { useMediaStore } from '@renderer/store/media.store'
import { installBridge } from '@renderer/testing/bridge'
import { displayedSegments, type Media, type RunHistory } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { joinTexts } from '@shared/utils/join-texts'

/**
 * Counts on from one library to the next, so runs of different tests in a file do not share an id.
 */
let lastId = 0

/** A library in memory, for tests of the editor. A note has one run, of the same id, with one segment a second. */
export function installLibrary() {
  const runs = new Map<number, RunHistory>()
  let gate: Promise<void> | undefined

  function read(id: number): RunHistory {
    const run = runs.get(id)
    if (!run) throw new Error('[RunHistory] history not found')
    return run
  }
  async function write(id: number, change: (rows: Segment[], run: RunHistory) => Partial<RunHistory>) {
    // The run is read only after the wait, so a held write builds on what is stored when it is let
    // go, not when it was called.
    await gate
    const run = read(id)
    runs.set(id, { ...run, ...change(displayedSegments(run), run), updatedAt: new Date().toISOString() })
    return read(id)
  }
  /** Answers what the typing of a field gets back. */
  async function type(id: number, write: () => Promise<RunHistory>) {
    await gate
    // Taken before the write puts a new stamp on the run, so the caller learns both the version it
    // built on and the one it made.
    const { updatedAt: basedOn } = read(id)
    return { basedOn, updatedAt: (await write()).updatedAt }
  }
  const editRows = (id: number, edits: { segment: Segment; index: number }[]) =>
    write(id, (rows) => ({
      editTranscripts: rows.map((row, at) => edits.find(({ index }) => index === at)?.segment ?? row),
    }))
  const editRow = (id: number, segment: Segment, index: number) => editRows(id, [{ segment, index }])
  const noteOf = (id: number) =>
    ({ id, filePath: '', currentRunHistoryId: id, currentRunHistory: read(id), runHistory: [read(id)] }) as Media

  const bridge = installBridge({
    'utils.clipboard': () => {},
    'media.getOne': noteOf,
    'runHistory.getOne': read,
    'runHistory.batchEditSegments': editRows,
    'runHistory.editSegment': editRow,
    'runHistory.storeTypedSegment': (...edit: Parameters<typeof editRow>) => type(edit[0], () => editRow(...edit)),
    'runHistory.storeTypedTranslation': (id: number, text: string, index: number) =>
      type(id, () => write(id, (_, { translation }) => ({ translation: translation?.with(index, text) }))),
    'runHistory.removeSegment': (id: number, index: number) =>
      write(id, (rows) => ({ editTranscripts: rows.toSpliced(index, 1) })),
    'runHistory.mergeSegment': (id: number, index: number) =>
      write(id, (rows) => {
        // Needs a row after `index`. Rows of 0 to 100 and 100 to 200 become a single one of 0 to
        // 200.
        const [first, second] = rows.slice(index) as [Segment, Segment]
        const merged = { start: first.start, stop: second.stop, text: joinTexts(first.text, second.text) }
        return { editTranscripts: rows.toSpliced(index, 2, merged) }
      }),
    'runHistory.updateParams': (id: number, changes: object) =>
      write(id, (_, { params }) => ({ params: { ...params, ...changes } })),
  })
  useMediaStore.setState(noMedia)

  function add(texts: string[], fields: Partial<RunHistory> = {}): RunHistory {
    const id = ++lastId
    // Times count hundredths of a second: the third text gets 200 to 300.
    const transcripts = texts.map((text, index) => ({ text, start: index * 100, stop: index * 100 + 100 }))
    // `fields` comes last, so a test can replace the transcripts made from `texts`.
    runs.set(id, { id, mediaId: id, updatedAt: '', params: {}, transcripts, ...fields } as RunHistory)
    return read(id)
  }

  return {
    bridge,
    runs,
    add,
    /** Adds a note and puts it on screen. */
    show(texts: string[], fields?: Partial<RunHistory>): RunHistory {
      const run = add(texts, fields)
      useMediaStore.setState({ media: noteOf(run.id) })
      return run
    },
    storedTexts: ({ id }: RunHistory) => displayedSegments(read(id)).map(({ text }) => text),
    /** No write ends until the answered function is called. */
    holdWrites(): () => void {
      let release = () => {}
      gate = new Promise((resolve) => {
        // The promise hands over its `resolve` at once, so the function returned below is already
        // the real one. Once called, the gate stays open for later writes too.
        release = resolve
      })
      return release
    },
  }
}
