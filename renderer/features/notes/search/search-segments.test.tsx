/*
 * Drives the search bar as a user would, by keyboard and buttons, against a library that is
 * installed anew for each test. `search` shows a run, opens the bar and fills it in; the tests
 * then compare the position, which joins the bar's counter with the highlighted row in the store,
 * and the texts that were stored.
 */
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { useMediaStore } from '@renderer/store/media.store'
import { sendWarning } from '@renderer/utils/notification'
import { render, screen } from '@testing-library/react'
import { userEvent } from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { currentRun, runEditor } from '../transcript/editing/run-editor'
import { installLibrary } from '../transcript/testing'
import { SearchSegments } from './search-segments'

// Vitest hoists this above the imports and replaces the module's functions with mocks, so
// `sendWarning` can be asserted on.
vi.mock('@renderer/utils/notification')

let library: ReturnType<typeof installLibrary>
const press = (name: string) => userEvent.click(screen.getByRole('button', { name }))
/**
 * An `output` element has the role "status". The row is taken from the store, as the bar does not
 * show it.
 */
const position = () =>
  `${screen.getByRole('status').textContent} row ${useMediaStore.getState().search.searchHighlightRow}`
/**
 * Polled, because a new keyword is counted in a timer and not in the same step as the key.
 */
const expectPosition = (expected: string) => expect.poll(position).toBe(expected)

async function search(texts: string[], keyword: string, replacement?: string) {
  const run = library.show(texts)
  const view = render(<SearchSegments mediaId={run.mediaId} />)
  await userEvent.keyboard('{Control>}f{/Control}')
  await userEvent.type(await screen.findByRole('textbox', { name: 'Search' }), keyword)
  if (replacement) await userEvent.type(screen.getByRole('textbox', { name: 'Replace' }), replacement)
  return { run, ...view }
}

beforeEach(() => {
  library = installLibrary()
})

test('the matches are walked in a circle, and replacing takes the whole row and goes on to the next', async () => {
  // Four matches, two of them in row 0. Going back from the first wraps to 4/4, and once more
  // gives 3/4 in row 2. Replacing that leaves three, and index 2 is now the one in row 3. Next
  // wraps to row 0, whose two matches go together.
  const { run } = await search(['cat cat', 'dog', 'cat', 'a Cat'], 'cat', 'dog')
  await expectPosition('1/4 row 0')
  await press('Previous match')
  await expectPosition('4/4 row 3')
  await press('Previous match')
  await press('Replace')
  await expectPosition('3/3 row 3')
  await press('Next match')
  await press('Replace')
  await expectPosition('1/1 row 3')
  expect(library.storedTexts(run)).toEqual(['dog dog', 'dog', 'dog', 'a Cat'])
  // With case respected, "Cat" in the last row no longer matches "cat".
  await press('Match case')
  await expectPosition('0/0 row -1')
})

test('replacing at a later match of a row skips none of the next', async () => {
  // Two steps lead to index 2, still in row 0. Replacing takes all three matches there and sets
  // the index back to 0, the first of the row. Kept at 2, it would be capped to 1 and land on row
  // 2, past row 1.
  await search(['cat cat cat', 'cat', 'cat'], 'cat', 'dog')
  await expectPosition('1/5 row 0')
  await press('Next match')
  await press('Next match')
  await press('Replace')
  await expectPosition('1/2 row 1')
})

test('what was put in is not replaced again, and what is typed or joined to it later is found', async () => {
  const { run } = await search(['cat cat', 'cat', 'cat', 'cat'], 'cat', 'cats')
  await expectPosition('1/5 row 0')
  await press('Next match')
  await press('Next match')
  await press('Replace')
  await expectPosition('3/4 row 2')
  // Rows 0 and 1 become one, so the third match moves up from row 2 to row 1 while its number
  // stays.
  await runEditor.mergeRows(currentRun()!, 0)
  await expectPosition('3/4 row 1')
  await press('Replace')
  await expectPosition('3/3 row 2')
  // The "cats" typed here is passed over like an inserted one; only the single "cat" at the end
  // counts.
  runEditor.type(currentRun()!, { kind: 'text', index: 1, text: 'cats and a cat' })
  await runEditor.flush()
  await expectPosition('3/4 row 1')
  await press('Replace all')
  await expectPosition('0/0 row -1')
  // With no match left the row is -1, so this press must change nothing.
  await press('Replace')
  expect(library.storedTexts(run)).toEqual(['cats cats cats', 'cats and a cats', 'cats'])
  runEditor.type(currentRun()!, { kind: 'text', index: 2, text: 'cat' })
  await runEditor.flush()
  await expectPosition('1/1 row 2')
  // The replacement is now "cats!", which has not been used yet, so nothing is passed over: three
  // matches in row 0, two in row 1 and one in row 2 make six.
  await userEvent.type(screen.getByRole('textbox', { name: 'Replace' }), '!')
  await expectPosition('1/6 row 0')
})

test('replacing all counts again, keeps what was just typed, and inserts "$&" as it stands', async () => {
  const { run } = await search(['a.b', 'axb', 'a.b'], 'a.b', '$& a.b')
  await expectPosition('1/2 row 0')
  // Neither edit is flushed here. The replacement has to work on the texts as typed, not on the
  // two matches counted before.
  runEditor.type(run, { kind: 'text', index: 0, text: 'gone' })
  runEditor.type(run, { kind: 'text', index: 1, text: 'new a.b' })
  await press('Replace all')
  await expectPosition('0/0 row -1')
  expect(library.storedTexts(run)).toEqual(['gone', 'new $& a.b', '$& a.b'])
  expect(useMediaStore.getState().isEditing).toBe(true)
})

test('a failed replacement is said, and leaves the search as it was', async () => {
  const { run } = await search(['cat'], 'cat')
  await expectPosition('1/1 row 0')
  // With the run gone from the library, the edit is sent once and fails.
  library.runs.delete(run.id)
  await press('Replace all')
  expect([position(), library.bridge.callsTo('runHistory.batchEditSegments').length]).toEqual(['1/1 row 0', 1])
  expect(sendWarning).toHaveBeenCalledOnce()
})

test('the bar outlasts a click beside it; another note closes it and keeps only the choice of case', async () => {
  const { rerender } = await search(['cat'], 'cat', 'dog')
  await press('Match case')
  await userEvent.click(document.body)
  await expectPosition('1/1 row 0')
  // Another `mediaId` is another key, so the old bar is unmounted and resets its search.
  // `disabled` then keeps the shortcut from opening a new one.
  rerender(<SearchSegments mediaId={-1} disabled />)
  await userEvent.keyboard('{Control>}f{/Control}')
  expect(screen.queryByRole('textbox')).toBeNull()
  expect(useMediaStore.getState().search).toEqual({
    ...useMediaStore.getInitialState().search,
    searchType: ['CaseSensitive'],
  })
})

test('the bar does not open behind a dialog', async () => {
  const { mediaId } = library.show(['cat'])
  render(<SearchSegments mediaId={mediaId} />)
  const { unmount } = render(<QmModal opened title="Question" />)
  await userEvent.keyboard('{Control>}f{/Control}')
  expect(screen.queryByRole('textbox')).toBeNull()
  // The same shortcut works once the dialog is gone, which shows that it was the dialog that held
  // it back.
  unmount()
  await userEvent.keyboard('{Control>}f{/Control}')
  await screen.findByRole('textbox', { name: 'Search' })
})
