import { lateAnswer, refuse } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { AlertDialogProvider, showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { initConfig } from '@renderer/config/config'
import { useBatchTranscribeStore } from '@renderer/features/batch/batch.store'
import { useConfigStore } from '@renderer/store/config.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aRun } from '@renderer/testing/records'
import { sendError, sendWarning, updateNotification } from '@renderer/utils/notification'
import { WhisperLanguage, WhisperModel } from '@shared/types/enums'
import type { BatchFile, BatchOutcome } from '@shared/types/records'
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { BatchTranscribeModal } from './batch-transcribe-modal'
import { findDuplicates } from './file-checks'

vi.mock('@renderer/utils/notification')

const batch = useBatchTranscribeStore.getState
/**
 * Taken once for all tests: state updates do not replace the actions object.
 */
const { actions } = batch()
const names = () => batch().files.map(({ fileName }) => fileName)
const warnings = () => vi.mocked(sendWarning).mock.calls.map(([text]) => text)
const fileNamed = (name: string) => batch().files.find(({ fileName }) => fileName === name)!
/**
 * Goes through updateFileParams, as the panel does, so hasCustomParams is worked out as in real
 * use.
 */
const change = (name: string, changes: object) =>
  actions.updateFileParams(fileNamed(name).id, { ...fileNamed(name).params, ...changes })

/**
 * Waits for the control to appear, then clicks within an async act so that the updates that follow
 * are applied before the next step.
 */
async function press(name: string, role = 'button') {
  const control = await screen.findByRole(role, { name })
  await act(async () => fireEvent.click(control))
}

let bridge: BridgeDouble
/** Each file's contents. Its first letter stands for its size and its two ends, and its length for its duration. */
let disk: Record<string, string>

beforeEach(async () => {
  vi.clearAllMocks()
  // "a" and "copy of a" are wholly equal. "b" and "like b" share the fingerprint B but differ in
  // content, so only the full comparison tells them apart. The empty string has neither
  // fingerprint nor length.
  disk = { a: 'A', b: 'Bb', c: 'Ccc', 'copy of a': 'A', 'like b': 'Bx', 'film.webm': 'F', silent: 'S', empty: '' }
  let lastId = 0
  bridge = installBridge({
    'file.exists': (path: string) => path in disk,
    'file.basename': (path: string) => path,
    'file.getFileContentFingerprint': (path: string) => disk[path]![0],
    'file.compare': (one: string, other: string) => disk[one] === disk[other],
    'ffmpeg.getMediaInfo': (path: string) => ({
      duration: disk[path]!.length,
      isVideo: path === 'film.webm',
      hasSound: path !== 'silent',
    }),
    'media.addBatch': (files: BatchFile[]): BatchOutcome => {
      // Splits by what is on disk at the time of the call, so a test can make a file vanish
      // between choosing and starting.
      const [here, gone] = [
        files.filter(({ filePath }) => filePath in disk),
        files.filter(({ filePath }) => !(filePath in disk)),
      ]
      // Runs are numbered from 1 in each test, in the order of the files that are present.
      return { runs: here.map(() => aRun(++lastId)), busy: [], refused: gone.map(({ filePath }) => filePath) }
    },
    'media.getLightRows': () => [],
  })
  await initConfig()
  actions.closeModal()
  useTaskStore.setState(useTaskStore.getInitialState())
  // With Tiny as the sole downloaded model, choosing another one makes a file's parameters
  // invalid.
  useConfigStore.setState({ downloadedModels: [WhisperModel.Tiny] })
})

describe('gathering files', () => {
  test('leaves out what is unusable or wholly equal, and keeps what only looks alike', async () => {
    await actions.openModal(['a', 'missing', 'b', 'copy of a', 'like b', 'empty', 'silent', 'a'])
    // Of eight paths three remain: "missing", "empty" and "silent" are unusable, while "copy of a"
    // and the second "a" are the two duplicates.
    expect(names()).toEqual(['a', 'b', 'like b'])
    expect(warnings()).toEqual([
      'Files that cannot be transcribed (3): missing, empty, silent',
      'Duplicates left out: 2',
    ])
    await actions.addFiles(['a', 'copy of a', 'c', 'c'])
    // The known path "a" is not added again and "c" enters once, yet "copy of a" is accepted now,
    // although its content equals that of "a".
    expect(names()).toEqual(['a', 'b', 'like b', 'copy of a', 'c'])
  })

  test('a drop that is checked later than the next one joins it', async () => {
    const { promise, resolve } = lateAnswer()
    // Holds back the answer for "a" alone, so the first opening is still checking when the second
    // is done.
    bridge.answers['file.exists'] = async (path: string) => {
      if (path === 'a') await promise
      return path in disk
    }
    const first = actions.openModal(['a', 'b'])
    await actions.openModal(['c', 'b'])
    resolve()
    await first
    // "a" comes last because its check ended last, and "b", named in both openings, appears once.
    expect(names()).toEqual(['c', 'b', 'a'])
  })

  test('files that are checked while a question is open wait for its answer, and for that of the next one', async () => {
    const fading = lateAnswer()
    // A closing dialog whose animation has not finished: it stays in this state until the test
    // resolves the promise.
    const animation = { finished: fading.promise } as unknown as Animation
    const animations = vi.spyOn(Element.prototype, 'getAnimations').mockReturnValue([animation])
    onTestFinished(() => animations.mockRestore())
    render(<AlertDialogProvider />)
    // The second question is asked as soon as the first is answered, leaving a moment between the
    // two in which the batch must not open.
    act(() => void showConfirm('Question').then(() => showConfirm('Next')))
    const opening = actions.openModal(['a', 'b'])
    // Both fingerprints have been asked for, so the checks are under way while the question is
    // still open.
    await waitFor(() => expect(bridge.callsTo('file.getFileContentFingerprint')).toHaveLength(2))
    await screen.findByRole('alertdialog')
    await press('Cancel')
    await screen.findByRole('alertdialog', { name: 'Next' })
    expect(batch().opened).toBe(false)
    await press('Cancel')
    fading.resolve()
    await opening
    expect(batch().opened).toBe(true)
  })

  test('sees a file as it is now, and keeps one that cannot be compared', async () => {
    await actions.openModal(['a', 'copy of a'])
    // The new content begins with C, so its fingerprint no longer equals that of "a". A result
    // remembered from the first opening would still leave the file out.
    disk['copy of a'] = 'Changed'
    await actions.openModal(['a', 'copy of a'])
    expect(names()).toHaveLength(2)
    // Without fingerprints nothing can be shown to be equal, and both files stay.
    bridge.answers['file.getFileContentFingerprint'] = refuse('busy')
    await actions.openModal(['a', 'b'])
    expect(names()).toHaveLength(2)
  })

  test('files without a fingerprint are unique, and follow those that have one', async () => {
    // "missing" and "gone" have no entry in disk, so reading their first letter throws; that is
    // how they come to lack a fingerprint.
    const { uniquePaths } = await findDuplicates(['missing', 'a', 'gone', 'copy of a', 'b'])
    expect(uniquePaths).toEqual(['a', 'b', 'missing', 'gone'])
  })

  test('does not open without a usable file', async () => {
    await actions.openModal(['empty', 'w', 'x', 'y'])
    expect(batch()).toMatchObject({ opened: false, isLoading: false })
    expect(warnings()).toEqual(['Files that cannot be transcribed (4): empty, w, x…'])
    expect(vi.mocked(updateNotification).mock.lastCall).toMatchObject([
      undefined,
      /allFilesInvalid/,
      { toastType: 'error' },
    ])
  })

  test('adds nothing to a batch that was closed meanwhile', async () => {
    await actions.openModal(['a', 'b'])
    const late = lateAnswer<boolean>()
    // The check of "c" hangs until the batch has been closed; its late answer must then find no
    // batch to join.
    bridge.answers['file.exists'] = () => late.promise
    const adding = actions.addFiles(['c'])
    actions.closeModal()
    late.resolve(true)
    await adding
    expect(names()).toEqual([])
  })

  test('moves the selection on when the selected file is removed', async () => {
    await actions.openModal(['a', 'b', 'c'])
    actions.selectFile(fileNamed('b').id)
    // From b the selection goes to c, which takes its place, then back to a as the last one left,
    // then to null.
    for (const next of ['c', 'a', undefined]) {
      actions.removeSelectedFiles()
      expect(batch().selectedFileId).toBe(next ? fileNamed(next).id : null)
    }
  })
})

test('copied parameters leave each file its own path and length', async () => {
  await actions.openModal(['a', 'b', 'c'])
  const languages = () =>
    batch().files.map(({ params, hasCustomParams }) => `${params.language}${hasCustomParams ? '*' : ''}`)
  change('a', { language: WhisperLanguage.German })
  change('b', { language: WhisperLanguage.French })
  // A range belongs to the file and does not count as a custom parameter, so "c" still takes over
  // the German of "a" below.
  change('c', { offsetRange: [1, 2] })
  actions.setAsDefault(fileNamed('a').id)
  // The star marks custom parameters. "b" has its own language and keeps it; "c" receives "de"
  // without becoming custom.
  expect(languages()).toEqual(['de*', 'fr*', 'de'])
  actions.applyToAllFiles(fileNamed('b').id)
  expect(languages()).toEqual(['fr*', 'fr*', 'fr*'])
  // The range [1, 2] is gone: copying sets it to the whole length, and "Ccc" lasts 3.
  expect(fileNamed('c').params).toMatchObject({ file: 'c', name: 'c', offsetRange: [0, 3] })
})

test('a part of a file is chosen from its whole length', async () => {
  // 600 letters stand for 600 seconds, which the range must show as 10:00.
  disk.b = 'B'.repeat(600)
  await actions.openModal(['b', 'c'])
  render(<BatchTranscribeModal />, { wrapper: AlertDialogProvider })
  await press('More options')
  await press('Settings')
  await press('Transcribe only a part', 'switch')
  await screen.findByText(/ – .*10:00$/)
})

describe('starting', () => {
  const queuedMedia = () => useTaskStore.getState().waitingTasks.map(({ mediaId }) => mediaId)

  test('puts all files in line at once, under their titles, and names those that are not', async () => {
    await actions.openModal(['a', 'b', 'c', 'film.webm'])
    // Renamed before the parameters of "b" are applied to all, to show that a file's title
    // survives the copying.
    change('film.webm', { name: 'Holiday' })
    actions.applyToAllFiles(fileNamed('b').id)
    delete disk.a
    // Two files get a run, "b" is busy and "a" is refused, so one start meets all three outcomes.
    bridge.answers['media.addBatch'] = () => ({ runs: [aRun(50), aRun(60)], busy: ['b'], refused: ['a'] })
    await actions.startBatchTranscription()
    const [[files]] = bridge.callsTo('media.addBatch') as [[BatchFile[]]]
    // All four are sent in a single call, even "a", which has left the disk; the durations are the
    // lengths of the contents.
    expect(files.map(({ name, isVideo, fileDuration }) => [name, isVideo, fileDuration])).toEqual([
      ['a', false, 1],
      ['b', false, 2],
      ['c', false, 3],
      ['Holiday', true, 1],
    ])
    expect(queuedMedia()).toEqual([50, 60])
    // The busy file gets a warning of its own and is also named with the refused one, after it.
    expect(warnings()).toEqual(['error.taskAlreadyRunning', 'Files that cannot be transcribed (2): a, b'])
    expect(batch().opened).toBe(false)
  })

  test('keeps the dialog open when nothing could be queued', async () => {
    await actions.openModal(['a', 'b'])
    // With an empty disk the bridge refuses both files and returns no runs.
    disk = {}
    await actions.startBatchTranscription()
    expect(batch()).toMatchObject({ opened: true, isLoading: false, files: { length: 2 } })
    expect(sendError).toHaveBeenCalledWith('transcription.batchTranscribe.messages.startFailed')
  })

  test('is refused by the dialog until the invalid file is mended or removed', async () => {
    await actions.openModal(['a', 'b', 'c'])
    change('b', { model: WhisperModel.LargeV3 })
    render(<BatchTranscribeModal />, { wrapper: AlertDialogProvider })
    await press('Start transcribing')
    // The start stops at the check: nothing is queued, and the failing file becomes the selected
    // one.
    expect([queuedMedia(), batch().selectedFileId]).toEqual([[], fileNamed('b').id])
    expect(warnings()).toEqual(['Files whose settings need correcting: 1'])
    await press('Apply to all files')
    // Pressing the button while the selected file is invalid must not spread its model to the
    // others.
    expect(fileNamed('a').params.model).toBe(WhisperModel.Tiny)

    await press('Delete: b')
    await press('Confirm')
    await press('Start transcribing')
    // "a" and "c" are left and get the first two run numbers. The wait is needed because queueing
    // may go on after the click has been handled.
    await waitFor(() => expect(queuedMedia()).toEqual([1, 2]))
  })
})
