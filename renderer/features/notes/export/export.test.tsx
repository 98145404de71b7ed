/*
 * Drives the export dialog through its buttons against a bridge whose disk is a map, and checks
 * which files arrive there. Real path building, confirmation and pending saves take part, while
 * notifications are mocked. `open` renders the dialog and answers a function that changes its
 * props, which stands in for a parent that closes it or passes new rows. `onClose` is a bare mock,
 * so the dialog stays on screen after a successful export unless a test closes it.
 */
import { refuse } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { initConfig } from '@renderer/config/config'
import { registerPendingSaves } from '@renderer/services/pending-saves'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { getParentDirectoryPath } from './export-paths'
import { ExportTranscriptionModal, type ExportTranscriptionModalProps } from './export-transcription-modal'

vi.mock('@renderer/utils/notification')

/**
 * Times are in hundredths of a second: the stop of 150 appears as `00:00:01,500` in the SRT file.
 */
const saying = (text: string) => [{ text, start: 0, stop: 150 }]
const onClose = vi.fn()
let bridge: BridgeDouble
/**
 * Folders are keys with an empty text, so one lookup answers `file.exists` for folders and files
 * alike.
 */
let disk: Map<string, string>

function open(props: Partial<ExportTranscriptionModalProps> = {}) {
  const dialog = (changes = {}) => (
    <AlertDialogProvider>
      <ExportTranscriptionModal opened onClose={onClose} segments={saying('Hello')} {...props} {...changes} />
    </AlertDialogProvider>
  )
  const { rerender } = render(dialog())
  // Changes are laid over the props first given to `open`, not over earlier changes, so each call
  // starts from an open dialog again.
  return (changes: Partial<ExportTranscriptionModalProps>) => rerender(dialog(changes))
}

const press = async (name: string, role = 'button') => userEvent.click(await screen.findByRole(role, { name }))

beforeEach(async () => {
  vi.clearAllMocks()
  // The last export folder is kept in `localStorage` and would otherwise decide where the next
  // test's dialog starts.
  localStorage.clear()
  disk = new Map(['/home/user', '/talks', 'C:/Videos', '/'].map((folder) => [folder, '']))
  bridge = installBridge({
    'file.exists': (path: string) => disk.has(path),
    'file.writeTextFile': (path: string, text: string) => void disk.set(path, text),
    'utils.showInFolder': () => {},
  })
  await initConfig()
})

// For `/a.mp4` the last slash is at index 0, so the parent is empty, as it is for `a.mp4`, and the
// dialog falls back to the home folder. Backslashes become slashes and the trailing one is
// dropped. Of the hundred 蜂, three UTF-8 bytes apiece, 73 remain, which makes 219 bytes before the
// extension. A blank name becomes `transcription`.
test.each([
  ['Meeting.notes.mp4', getParentDirectoryPath('/talks/a.mp4'), '/talks/Meeting.notes.md'],
  ['talk.WAV', 'C:\\Videos\\', 'C:/Videos/talk.md'],
  ['Dr. Smith interview', '/talks', '/talks/Dr. Smith interview.md'],
  ['Bees, part 1/2', '/talks', '/talks/Bees, part 1 2.md'],
  ['蜂'.repeat(100), '/talks', `/talks/${'蜂'.repeat(73)}.md`],
  ['.bashrc', getParentDirectoryPath('/a.mp4'), '/home/user/bashrc.md'],
  ['  ', getParentDirectoryPath('a.mp4'), '/home/user/transcription.md'],
])('"%s" for the folder "%s" is written to %s, and revealed', async (name, defaultDirectory, path) => {
  open({ name, defaultDirectory })
  await press('Export')
  await waitFor(() => expect(onClose).toHaveBeenCalled())
  expect(disk.get(path)).toContain('Hello')
  expect(bridge.callsTo('utils.showInFolder')).toEqual([[path]])
})

test('the next dialog forgets the choices, but starts in the last folder unless it is given one', async () => {
  bridge.answers['file.selectFiles'] = () => ['/talks']
  const change = open({ translateSegments: ['Hola'], showIncludeTranslation: true })
  await press('Change')
  await press('SRT', 'radio')
  await press('Include the translation', 'switch')
  await press('Export')
  await waitFor(() => expect(disk.get('/talks/transcription.srt')).toContain('00:00:01,500\nHello\nHola'))

  // Reopening resets the format to Markdown and the switch to off. No default folder is given, so
  // `/talks` comes from what the first export stored.
  change({ opened: false })
  change({ opened: true })
  await press('Export')
  await waitFor(() => expect(disk.get('/talks/transcription.md')).toContain('Hello'))
  expect(disk.get('/talks/transcription.md')).not.toContain('Hola')

  // The dialog is open already; the changed default alone reruns the effect that sets the folder,
  // and it wins over the remembered `/talks`.
  change({ defaultDirectory: 'C:/Videos' })
  await press('Export')
  await waitFor(() => expect(disk.has('C:/Videos/transcription.md')).toBe(true))
})

test('a translation that arrives meanwhile leaves the choices alone', async () => {
  const change = open({ showIncludeTranslation: true })
  await press('SRT', 'radio')
  // The first line makes the switch appear after SRT was chosen. The `.srt` file below shows that
  // the format outlived it.
  change({ translateSegments: ['Hola'] })
  await press('Include the translation', 'switch')
  await press('Export')
  await waitFor(() => expect(disk.get('/home/user/transcription.srt')).toContain('Hola'))
})

test('a file is replaced only when the user says so', async () => {
  disk.set('/home/user/talk.md', 'my own words')
  open({ name: 'talk' })
  await press('Export')
  // Declining makes the writer answer undefined, which counts as no file: the old text stays and
  // the dialog is not closed.
  await userEvent.click(await screen.findByTestId('global-alert-dialog-cancel-button'))
  expect(disk.get('/home/user/talk.md')).toBe('my own words')
  expect(onClose).not.toHaveBeenCalled()

  await press('Export')
  await press('Replace')
  await waitFor(() => expect(disk.get('/home/user/talk.md')).toContain('Hello'))
})

test('words whose save was still delayed are in the file', async () => {
  const change = open()
  // The save runs inside the flush and rerenders with the corrected row. The file holds it only
  // because the source is read after the flush, through the dialog's ref.
  onTestFinished(registerPendingSaves(async () => change({ segments: saying('Corrected') })))
  await press('Export')
  await waitFor(() => expect(disk.get('/home/user/transcription.md')).toContain('Corrected'))
})

const failing = (message: string) => ({ onExport: refuse(message) })
const { exportFailed } = I18nKey.transcription.caption

// A missing folder throws a plain text and `ENOSPC` is no i18n key either, so both give the
// general message, while an error that is a key is shown as it is. The handler's `' '` is blank
// after trimming and counts as nothing written, without an error.
test.each([
  ['a folder that has gone', { defaultDirectory: '/gone' }, [exportFailed]],
  ['a refusal with a text of its own', failing(I18nKey.error.pathNotAllowed), [I18nKey.error.pathNotAllowed]],
  ['any other error', failing('ENOSPC'), [exportFailed]],
  ['a handler that writes nothing', { onExport: async () => ' ' }, []],
])('after %s the dialog stays open, and nothing is remembered', async (_, props, errors) => {
  open(props)
  await press('Export')
  // Much of what follows expects empty lists, which would hold just as well before the export had
  // settled.
  await waitFor(() => expect(screen.getByRole('button', { name: 'Export' }).getAttribute('aria-busy')).toBeNull())
  expect(vi.mocked(sendError).mock.calls.flat()).toEqual(errors)
  expect([onClose.mock.calls, bridge.callsTo('file.writeTextFile'), localStorage.length]).toEqual([[], [], 0])
})

test('a transcript without stored rows is not written as an empty file', async () => {
  // With no rows and no `onExport` the export throws an i18n key, which is shown to the user
  // instead of the general failure.
  open({ segments: [] })
  await press('Export')
  await waitFor(() => expect(sendError).toHaveBeenCalledWith(I18nKey.transcription.caption.nothingToExport))
  expect(bridge.callsTo('file.writeTextFile')).toEqual([])
})
