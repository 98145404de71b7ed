/*
 * Runs the media store against a test bridge whose answers each test can replace, and checks what
 * the window shows afterwards. Some cases hold an answer back with lateAnswer, change the space or
 * the note meanwhile, and then let it arrive, to prove that the latest request wins. Others count
 * the bridge calls to prove that cached or unaffected data is not read again. All tests share one
 * store: its state is reset before each, while the variables inside the loading actions live on.
 */
import { lateAnswer } from '@renderer/testing/answers'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aMedia, aRun, rowOf } from '@renderer/testing/records'
import { FIRST_LIGHT_ROWS } from '@shared/types/light-row'
import type { Media, SpeakerTurn } from '@shared/types/records'
import { act, renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, test } from 'vitest'
import { NOTE_SIDE_ID } from './media/media-data'
import {
  applySpeakerDiarizationToSegments,
  formatSpeakerBadgeLabel,
  useCurrentRunHistorySelector,
  useMediaFileStatusSelector,
  useMediaStore,
  useStableMediaSegmentsSelector,
  useTranslateSegmentsSelector,
} from './media.store'
import { useSpaceStore } from './space.store'
import { useTranslationStore } from './translation.store'

const { actions } = useMediaStore.getState()
const state = useMediaStore.getState
const shown = () => ({ note: state().media?.id, list: state().mediaList.map(({ id }) => id) })
const segment = (start: number, stop: number, text = 'words') => ({ start, stop, text })

let bridge: BridgeDouble
let spaces: Record<number, number[]>

beforeEach(() => {
  spaces = { 1: [1, 2, 3], 2: [7], 3: [] }
  // The list answer ignores its second argument, so a request for one row gets the whole space.
  // Its rows carry no runs; only media.getOne delivers those.
  bridge = installBridge({
    'media.getLightRows': (spaceId: number) => spaces[spaceId]!.map((id) => aMedia(id, { runHistory: [] })).map(rowOf),
    'media.getOne': (id: number) => aMedia(id),
    'media.remove': (id: number) => spaces[1]!.splice(spaces[1]!.indexOf(id), 1),
  })
  useMediaStore.setState(useMediaStore.getInitialState())
  useSpaceStore.setState({ currentSpaceId: 1 })
})

describe('loading', () => {
  test('selects the note asked for, else the current one, else the first of the space', async () => {
    await actions.loadList(2)
    await actions.loadList()
    expect(shown()).toEqual({ note: 2, list: [1, 2, 3] })
    expect(state().media?.runHistory).toHaveLength(1)
    await actions.removeListItem(aMedia(3))
    expect(shown()).toEqual({ note: 2, list: [1, 2] })
    await actions.removeListItem(aMedia(2))
    expect(shown()).toEqual({ note: 1, list: [1] })
    useSpaceStore.setState({ currentSpaceId: 3 })
    await actions.loadList(1)
    expect(shown()).toEqual({ note: undefined, list: [] })
  })

  test('a long list shows its newest notes at once, and all of them in the end', async () => {
    spaces[1] = Array.from({ length: FIRST_LIGHT_ROWS }, (_, index) => index + 10)
    const rest = lateAnswer<unknown[]>()
    // Exactly FIRST_LIGHT_ROWS rows make the loader ask for further ones. It shows the first batch
    // early only when this space was not the last one listed, which holds here: the test before
    // ended in space 3.
    bridge.answers['media.getFurtherLightRows'] = () => rest.promise
    const loading = actions.loadList()
    await expect.poll(() => state().mediaList).toHaveLength(FIRST_LIGHT_ROWS)
    expect(bridge.callsTo('media.getFurtherLightRows')).toEqual([[1, spaces[1]]])
    // The note is chosen after the further rows have arrived, as the wanted one may be among them.
    rest.resolve([rowOf(aMedia(1))])
    await loading
    expect(shown()).toEqual({ note: 10, list: [...spaces[1], 1] })
  })

  test('a late list of the space just left is dropped', async () => {
    const late = lateAnswer<unknown[]>()
    const answer = bridge.answers['media.getLightRows']!
    bridge.answers['media.getLightRows'] = () => late.promise
    const first = actions.loadList()
    // Saves are flushed before the list is asked for. Without this wait the first load would get
    // the answer put back below, and nothing would be late.
    await expect.poll(() => bridge.callsTo('media.getLightRows')).toEqual([[1]])
    bridge.answers['media.getLightRows'] = answer
    useSpaceStore.setState({ currentSpaceId: 2 })
    await actions.loadList()
    // The second load is finished, but the state counts all loads under way, and the first still
    // waits.
    expect(state().mediaListLoadState).toBe('loading')
    late.resolve([rowOf(aMedia(1))])
    await first
    expect({ ...shown(), load: state().mediaListLoadState }).toEqual({ note: 7, list: [7], load: 'loaded' })
  })

  test.each([
    ['opened', () => actions.loadMediaToDisplay(2)],
    ['reloaded with the list', () => actions.loadList(2)],
  ])('a late note that was %s does not replace the one chosen after it', async (_how, ask) => {
    const late = lateAnswer<Media>()
    bridge.answers['media.getOne'] = (id: number) => (id === 2 ? late.promise : aMedia(id))
    const first = ask()
    await expect.poll(() => bridge.callsTo('media.getOne')).toEqual([[2]])
    // A note without runs is read through media.getOne; one with runs would be shown as it is.
    // Either way the choice is replaced, so the answer for note 2 no longer belongs to the current
    // choice.
    await actions.loadMediaToDisplay(aMedia(3, { runHistory: [] }))
    late.resolve(aMedia(2))
    await first
    expect(state().media?.id).toBe(3)
  })

  test('a failure keeps what is shown, and the note that could not be opened is not asked for again', async () => {
    await actions.loadList(1)
    bridge.answers['media.getOne'] = (id: number) => (id === 2 ? Promise.reject(new Error('gone')) : aMedia(id))
    await expect(actions.loadList(2)).rejects.toThrow('gone')
    expect(state().mediaListLoadState).toBe('loaded')
    await expect(actions.loadMediaToDisplay(2)).rejects.toThrow('gone')
    // Both failures cleared the requested id, so this load goes back to the current note 1 instead
    // of trying 2 again.
    await actions.loadList()
    expect(state().media?.id).toBe(1)
  })

  test('background work on another note brings the list up to date without ending the editing', async () => {
    await actions.loadList(1)
    actions.toggleEditing()
    spaces[1] = [4, 1, 2, 3]
    await actions.refreshListAfter(4)
    expect([shown(), state().isEditing]).toEqual([{ note: 1, list: [4, 1, 2, 3] }, true])
    expect(bridge.callsTo('media.getOne')).toHaveLength(1)
    await actions.refreshListAfter(1)
    expect(bridge.callsTo('media.getOne')).toHaveLength(2)
    // The list may be long.
    expect(bridge.callsTo('media.getLightRows')).toEqual([[1], [1, 4], [1, 1]])
  })

  test('a run that ends is shown, except to whoever edits an earlier one, or writes beside it', async () => {
    const runs = [10, 11].map((id) => aRun(id, { mediaId: 1, isFinished: true }))
    let current = runs[0]
    bridge.answers['media.getOne'] = (id: number) => aMedia(id, { runHistory: runs }, current)
    bridge.answers['media.updateCurrentRunHistoryId'] = (_: number, runId: number) => {
      current = runs.find(({ id }) => id === runId)
    }
    async function shownAfterEnd(): Promise<unknown> {
      // Run 11 ends and becomes current in the database. Whoever works on run 10 has it made
      // current again before the note is read.
      current = runs[1]
      await actions.refreshListAfter(1)
      return [state().media?.currentRunHistory?.id, state().isEditing]
    }
    await actions.loadList(1)
    actions.toggleEditing(true)
    expect(await shownAfterEnd()).toEqual([10, true])
    actions.toggleEditing(false)
    document.body.innerHTML = `<div id="${NOTE_SIDE_ID}"><button></button><textarea></textarea></div>`
    document.querySelector('textarea')?.focus()
    expect(await shownAfterEnd()).toEqual([10, false])
    // A button beside the note is no place to write, so nothing holds run 10 and the new one
    // appears.
    document.querySelector('button')?.focus()
    expect(await shownAfterEnd()).toEqual([11, false])
    document.body.innerHTML = ''
  })
})

test('a run is put into its own note only, which moves to the top', async () => {
  await actions.loadList(2)
  actions.refreshCurrentMediaRunHistory(aRun(30, { mediaId: 3 }))
  expect(state().media?.currentRunHistoryId).toBe(2)
  actions.refreshCurrentMediaRunHistory(aRun(20, { mediaId: 2 }), true)
  expect(state()).toMatchObject({
    isEditing: true,
    media: { currentRunHistoryId: 20, runHistory: [{ id: 2 }, { id: 20 }] },
  })
  expect(shown().list).toEqual([2, 1, 3])
  // Note 2 has no run 99: the id becomes null rather than pointing at nothing.
  actions.updateCurrentRunHistoryId(99)
  expect(state().media).toMatchObject({ currentRunHistoryId: null, currentRunHistory: undefined })
})

test('a stored translation is shown at once', async () => {
  bridge.answers['runHistory.setTranslation'] = (id: number, translation: string[]) =>
    aRun(id, { translation, transcripts: [{ text: 'Hello', start: 0, stop: 1 }] })
  // Starts hidden, so the last line proves that storing a translation turns the display on.
  useTranslationStore.setState({ translationDisplay: false })
  await actions.loadList()
  await actions.setTranslation(['Hallo'])
  expect(renderHook(useTranslateSegmentsSelector).result.current).toEqual(['Hallo'])
  expect(useTranslationStore.getState().translationDisplay).toBe(true)
})

test('only a file found at the same path is trusted from the cache', async () => {
  let exists = false
  Object.assign(bridge.answers, { 'file.exists': () => exists, 'media.hasOwnFile': () => true })
  await actions.checkMediaFileStatus(1, '/a')
  exists = true
  // The first '/a' was found missing before and is looked for again; the second comes from the
  // cache; '/b' differs from the cached path. With the check above, four checks make three
  // lookups.
  for (const path of ['/a', '/a', '/b']) expect((await actions.checkMediaFileStatus(1, path)).exists).toBe(true)
  expect(bridge.callsTo('file.exists').flat()).toEqual(['/a', '/a', '/b'])
  // One status is kept per note, and it is now the one for '/b'.
  expect(renderHook(() => useMediaFileStatusSelector(1, '/a')).result.current).toBeUndefined()
})

test('the segment list is drawn again only when a segment changes', async () => {
  await actions.loadMediaToDisplay(aMedia(1, {}, aRun(1, { transcripts: [segment(0, 100)] })))
  let draws = 0
  const { result } = renderHook(() => {
    draws++
    return { segments: useStableMediaSegmentsSelector(), run: useCurrentRunHistorySelector() }
  })
  act(() => actions.setSearch({ searchKeyword: 'w' }))
  // New objects with equal start, stop, text and speaker count as the same list, and the run is
  // compared by id alone.
  act(() => actions.refreshCurrentMediaRunHistory(aRun(1, { transcripts: [segment(0, 100)] })))
  expect(draws).toBe(1)
  act(() => actions.refreshCurrentMediaRunHistory(aRun(1, { editTranscripts: [segment(0, 100, 'edited')] })))
  expect(result.current.segments[0]?.text).toBe('edited')
})

describe('speakers', () => {
  const turn = (speaker: string, startMs: number, endMs: number) => ({ speaker, startMs, endMs })
  const speakersBy = (turns: SpeakerTurn[]) =>
    applySpeakerDiarizationToSegments([segment(0, 100), segment(100, 200), { ...segment(900, 950), speaker: 'own' }], {
      turns,
      speakers: [],
      meta: { speakerCount: 2 },
    }).map(({ speaker }) => speaker)

  // Segment times count in steps of 10 ms, turns in 1 ms: segment 100 to 200 spans 1000 to 2000
  // ms. With A until 1500 and B from there, each covers 500 ms, so the order decides. The segment
  // at 9000 ms keeps its own speaker unless a turn overlaps it, as A does up to 9100.
  test.each([
    ['a tie goes to the turn listed first', [turn('A', 0, 1500), turn('B', 1500, 2000)], ['A', 'A', 'own']],
    ['also when that one comes later', [turn('B', 1500, 2000), turn('A', 0, 1500)], ['A', 'B', 'own']],
    ['a long turn reaches past shorter ones', [turn('A', 0, 9100), turn('B', 100, 200)], ['A', 'A', 'A']],
    ['touching is no overlap', [turn('A', 2000, 9000)], [undefined, undefined, 'own']],
  ])('%s', (_rule, turns, speakers) => expect(speakersBy(turns)).toEqual(speakers))

  test('a badge counts from 1, by the last digits', () => {
    // 'spk_00' gives 0 + 1, 'a12b12' gives 12 + 1, and a name without digits stays as it is.
    expect(['spk_00', 'a12b12', 'guest'].map(formatSpeakerBadgeLabel)).toEqual(['S1', 'S13', 'guest'])
  })
})
