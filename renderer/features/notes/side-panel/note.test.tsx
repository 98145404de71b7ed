/*
 * Tests the note panel and its save queue against a bridge double that keeps HTML in a plain
 * record by media id. Each test starts with an empty record and media 1 selected. The queue
 * outlives a test, so pending saves are flushed afterwards. The timing tests drive the queue
 * directly under fake timers; most others render the note and change it through its editor.
 */
import { lateAnswer } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { AlertDialog, AlertDialogContent } from '@renderer/components/dialog/alert-dialog'
import { Dialog, DialogContent } from '@renderer/components/dialog/dialog'
import { flushPendingSaves } from '@renderer/services/pending-saves'
import { useMediaStore } from '@renderer/store/media.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aMedia } from '@renderer/testing/records'
import { act, cleanup, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import type { Editor } from '@tiptap/react'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { toLinkAddress } from './editor/extensions'
import { insertImage } from './editor/images'
import { Note } from './note'
import { noteDocuments, THROTTLE_NOTE_INPUT } from './note-documents'

let bridge: BridgeDouble
let stored: Record<number, string>

/**
 * Writes into whatever record `stored` holds at the time of the call, since each test gets a new
 * one. It both prepares a note and answers the save call, whose arguments have the same order.
 */
const store = (id: number, content: string) => void Object.assign(stored, { [id]: content })
const show = (id: number) => act(() => useMediaStore.setState({ media: aMedia(id) }))
/** The first one waits for the editor's code. */
const field = () => screen.findByRole<HTMLElement & { editor: Editor }>('textbox', { name: 'Note' })

/**
 * Position 1 is the start of the first paragraph, so the text lands before what is there: writing
 * "new " into "old" gives "new old".
 */
async function write(text: string) {
  const { editor } = await field()
  act(() => void editor.commands.insertContentAt(1, text))
}

beforeEach(() => {
  stored = {}
  bridge = installBridge({
    'note.getByMediaId': (id: number) => ({ content: stored[id] ?? '' }),
    'note.setContent': store,
  })
  show(1)
})

afterEach(async () => {
  // Real timers come back first, or the flush could wait for a timeout that nobody advances.
  vi.useRealTimers()
  await flushPendingSaves()
})

// Opening at 0 ms starts the period. The change at 499 replaces the reader but keeps the timer, so
// "ab" is saved at 500. At 1000 a full period has passed, and "abc" is saved without a wait.
test('typing saves the newest text once in each period, and at once after a pause', async () => {
  vi.useFakeTimers()
  await noteDocuments.open(1)
  noteDocuments.change(1, () => 'a')
  await vi.advanceTimersByTimeAsync(THROTTLE_NOTE_INPUT - 1)
  noteDocuments.change(1, () => 'ab')
  await vi.advanceTimersByTimeAsync(1 + THROTTLE_NOTE_INPUT)
  noteDocuments.change(1, () => 'abc')
  await vi.advanceTimersByTimeAsync(0)
  expect(bridge.callsTo('note.setContent').map(([, content]) => content)).toEqual(['ab', 'abc'])
})

// Saves start at 500 and 1000 ms. The first takes 400 ms and stretches the period to 5 * 400 =
// 2000 when it ends, so the third starts at 3000.
test('a note that takes long to save is saved less often, and read only for that', async () => {
  vi.useFakeTimers()
  bridge.answers['note.setContent'] = () => new Promise((resolve) => setTimeout(resolve, 400))
  const readHtml = vi.fn(() => 'many pictures')
  await noteDocuments.open(1)
  const type = async (ms: number) => {
    for (let passed = 0; passed < ms; passed += 100) {
      // A new function for each change, because the queue compares readers by identity to tell
      // whether newer text came during a save.
      noteDocuments.change(1, () => readHtml())
      await vi.advanceTimersByTimeAsync(100)
    }
  }
  // The second was due before the first had ended.
  await type(2900)
  expect(readHtml).toHaveBeenCalledTimes(2)
  await type(200)
  expect(readHtml).toHaveBeenCalledTimes(3)
  // Ends the remaining saves while the fake clock still runs; otherwise the flush after the test
  // would wait for them forever.
  await vi.runAllTimersAsync()
})

test('a change stays with its note when another is opened, which starts empty and cannot undo into it', async () => {
  render(<Note />)
  await write('mine')
  show(2)
  const { editor } = await field()
  expect([editor.getText(), editor.can().undo()]).toEqual(['', false])
  await flushPendingSaves()
  // There is no entry for 2, so merely showing the second note has saved nothing.
  expect(stored).toEqual({ 1: '<p>mine</p>' })
})

test.each([
  ['dialog', Dialog, DialogContent],
  ['question', AlertDialog, AlertDialogContent],
])('a note that opens behind a %s leaves the keyboard to it', async (_, Root, Content) => {
  // No other note's editor may take the focus before the dialog has it.
  useMediaStore.setState({ media: null })
  render(
    <>
      <Note />
      <Root open>
        <Content>
          <input />
        </Content>
      </Root>
    </>,
  )
  // With no media there is no editor yet, so this is the dialog's input.
  await userEvent.click(screen.getByRole('textbox'))
  show(2)
  const { editor } = await screen.findByRole<HTMLElement & { editor: Editor }>('textbox', {
    name: 'Note',
    hidden: true,
  })
  // Typing earlier would prove little, as an editor can still take the focus while it starts.
  await vi.waitFor(() => expect(editor.isInitialized).toBe(true))
  await userEvent.keyboard('typed')
  expect(screen.getByRole<HTMLInputElement>('textbox').value).toBe('typed')
})

test('reopening the panel before the save has arrived shows the new text, and adds to it', async () => {
  store(1, '<p>old</p>')
  const slowDisk = lateAnswer()
  // Each save waits for the same promise, so the first hangs until it is resolved and later ones
  // pass at once.
  bridge.answers['note.setContent'] = (id: number, content: string) => slowDisk.promise.then(() => store(id, content))
  render(<Note />)
  await write('new ')
  // Not awaited, because this save cannot end before the panel has been closed, reopened and
  // written to again.
  void flushPendingSaves()
  cleanup()
  render(<Note />)
  await write('newer ')
  slowDisk.resolve()
  await flushPendingSaves()
  expect(stored[1]).toBe('<p>newer new old</p>')
})

test('a note that did not load cannot be written over, and a failed save is tried again', async () => {
  const working = { ...bridge.answers }
  // Without answers the load fails, which brings up the retry button in place of the editor.
  bridge.answers = {}
  render(<Note />)
  const retry = await screen.findByRole('button', { name: 'Retry' })
  expect(screen.queryByRole('textbox')).toBeNull()
  // Loading works again but saving does not, so the first flush fails and has to keep the text.
  // The second writes it.
  bridge.answers = { 'note.getByMediaId': working['note.getByMediaId']! }
  await userEvent.click(retry)
  await write('kept')
  await flushPendingSaves()
  bridge.answers = working
  await flushPendingSaves()
  expect(stored[1]).toBe('<p>kept</p>')
})

test('stored HTML is shown without anything that could run or fetch, and showing it saves nothing', async () => {
  store(
    1,
    `<p onclick="run()" style="position:fixed"><b>bold</b> <a href="javascript:run()">bad</a> <a href="file:///etc">worse</a>
     <a href="https://example.org/">good</a></p><script>run()</script><form action="x"></form>
     <img src="https://example.org/spy.png"><img src="data:image/png;base64,AA==" onerror="run()">`,
  )
  render(<Note />)
  const shown = await field()
  // `run()` stands in the click handler, the script link, the script element and the image's error
  // handler, so one pattern covers all four.
  expect(shown.innerHTML).not.toMatch(/run\(\)|file:|spy|<form|fixed/)
  expect(shown.innerHTML).toMatch(/<strong>bold.*href="https:\/\/example.org\/".*src="data:image\/png/s)
  await flushPendingSaves()
  // The editor's HTML differs from the stored HTML here, yet loading it must not count as a
  // change.
  expect(bridge.callsTo('note.setContent')).toEqual([])
})

test.each([
  ['before', /^<p>before<\/p><img [^>]+><img [^>]+><p>after<\/p>$/],
  ['before, behind', /^<p>before<\/p><img [^>]+><img [^>]+><p>after, behind<\/p>$/],
])('what is typed after adding images to "%s" stands behind them', async (text, expected) => {
  // The bitmap and canvas are replaced so that each added image gets a fixed size and a fixed data
  // URL.
  vi.stubGlobal('createImageBitmap', async () => ({ width: 1, height: 1, close() {} }))
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('data:image/webp;base64,AA==')
  onTestFinished(() => void vi.unstubAllGlobals())
  store(1, `<p>${text}</p>`)
  render(<Note />)
  const { editor } = await field()
  // Counting starts at 1 inside the paragraph, so 7 is the place right after "before": the end of
  // the first text, but the middle of the second.
  act(() => void editor.commands.setTextSelection('before'.length + 1))
  for (const _image of [1, 2]) await act(() => insertImage(editor, new Blob()))
  // Inserts at the current selection without setting it, so the result shows where adding the
  // images left the caret.
  act(() => editor.view.dispatch(editor.state.tr.insertText('after')))
  expect(editor.getHTML()).toMatch(expected)
})

test.each([
  [' example.org:8080/a ', 'https://example.org:8080/a'],
  ['me@example.org', 'mailto:me@example.org'],
  ['JavaScript:run()', undefined],
  ['two words', undefined],
])('the address "%s" links to %s', (typed, address) => {
  expect(toLinkAddress(typed)).toBe(address)
})
