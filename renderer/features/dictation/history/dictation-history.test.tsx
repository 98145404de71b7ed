/*
 * Runs the dialog against a bridge that answers in place of the main process, and checks both what
 * is on screen and which calls went out. Each dialog test keeps its entries in an array, serves
 * pages from it and then acts as a user would. The stores are set back before every test, since
 * they outlive a rendered dialog. The page list is plain arithmetic and is tested without
 * rendering.
 */
import '@renderer/testing/texts'
import { useDictationHistoryStore } from '@renderer/store/dictation/dictation-history.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { installBridge } from '@renderer/testing/bridge'
import { sendError } from '@renderer/utils/notification'
import type { DictationHistory, DictationPage } from '@shared/dictation/history'
import type { Space } from '@shared/types/records'
import { render, screen, waitFor, within } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { DictationHistoryModal } from './dictation-history-modal'
import { listPages } from './pagination'

// Replaces the module's functions by mocks, so that the calls of `sendError` can be counted.
vi.mock('@renderer/utils/notification')

/**
 * The cast lets a test name only the fields that matter to it.
 */
const entry = (id: number, fields: Partial<DictationHistory> = {}) =>
  ({ id, content: `text ${id}`, model: 'Tiny', createdAt: '2026-03-01T10:00:00Z', ...fields }) as DictationHistory

/**
 * Answers page requests from `stored`, which is read anew at each call, so an entry that a test
 * removes is missing from the next page. A search looks at `aiOutput` alone and respects case; an
 * entry without it matches only an empty search.
 */
const pagesOf =
  (stored: DictationHistory[]) =>
  (_spaceId: number, { search = '', offset, limit }: DictationPage) => {
    const found = stored.filter(({ aiOutput }) => !search || aiOutput?.includes(search))
    // The total counts the matches before the page is cut out: 21 entries at offset 20 give one
    // row and a total of 21.
    return { total: found.length, data: found.slice(offset, offset + limit) }
  }

/**
 * The numbers in the first column, top to bottom. The first row is the header and is skipped.
 */
const numbers = () =>
  screen
    .getAllByRole('row')
    .slice(1)
    .map((row) => Number(within(row).getAllByRole('cell')[0]?.textContent))
/**
 * Takes the last of several buttons with the same name, so `Delete` means the one in the bottom
 * row.
 */
const press = (name: string) => userEvent.click(screen.getAllByRole('button', { name }).at(-1)!)

beforeEach(() => {
  vi.clearAllMocks()
  // Without this, the page and search of one test would carry over into the next.
  useDictationHistoryStore.setState(useDictationHistoryStore.getInitialState())
  useSpaceStore.setState({ currentSpaceId: 4, spaces: [{ id: 4, name: 'Work' } as Space] })
})

test('the last page steps back when its only row goes, and a row that cannot be deleted stays', async () => {
  // At ten to a page, 21 entries leave a single one on page 3. Removing it must bring up entries
  // 11 to 20 instead of an empty page.
  const stored = Array.from({ length: 21 }, (_, index) => entry(index + 1))
  const bridge = installBridge({
    'dictationHistory.getPage': pagesOf(stored),
    'dictationHistory.removeOne': (id: number) => void stored.splice(id - 1, 1),
  })
  render(<DictationHistoryModal isOpen onClose={() => {}} />)
  await screen.findByText('text 1')
  expect(screen.getByText('Dictation History - Work')).toBeTruthy()
  expect(bridge.callsTo('dictationHistory.getPage')).toEqual([[4, { search: '', offset: 0, limit: 10 }]])

  await press('3')
  expect(numbers()).toEqual([21])
  // All rows have a button named `Delete`; its description, which is the row's content, picks the
  // right one.
  await userEvent.click(screen.getByRole('button', { name: 'Delete', description: 'text 21' }))
  await waitFor(() => expect(numbers()).toEqual([11, 12, 13, 14, 15, 16, 17, 18, 19, 20]))
  expect(bridge.callsTo('dictationHistory.removeOne')).toEqual([[21]])

  // This bridge is given no handlers, so the next deletion fails: one notification must follow,
  // and all ten rows must remain.
  installBridge()
  await press('Delete')
  await waitFor(() => expect(sendError).toHaveBeenCalledOnce())
  expect(numbers().length).toBe(10)
})

test('a search begins at its first page; both texts of an entry are copied', async () => {
  const stored = Array.from({ length: 12 }, (_, index) => entry(index + 1))
  // The only entry with an `aiOutput`, hence the only one that the search can find.
  stored[1] = entry(2, { aiOutput: 'Dear Ann' })
  const bridge = installBridge({ 'dictationHistory.getPage': pagesOf(stored), 'utils.clipboard': () => {} })
  render(<DictationHistoryModal isOpen onClose={() => {}} />)
  await screen.findByText('text 1')
  // Leaves the first page on purpose: at offset 10 the single match would not be shown, so the
  // search has to go back to 0.
  await press('2')
  await userEvent.type(screen.getByRole('textbox', { name: 'Search' }), 'Ann')
  // The number is the place in the result; the entry found has id 2.
  await waitFor(() => expect(numbers()).toEqual([1]))
  await userEvent.click(screen.getAllByRole('button', { name: 'Copy' })[0]!)
  expect(bridge.callsTo('utils.clipboard')).toEqual([['text 2\n\nAI: Dear Ann']])
  await userEvent.type(screen.getByRole('textbox', { name: 'Search' }), 'x')
  await screen.findByText('No matching dictation history')
})

// Each row gives the number of pages, the current page and the expected list: without a gap, with
// one on either side, and with both.
test.each([
  [5, 3, '1 2 3 4 5'],
  [10, 3, '1 2 3 4 5 gap 10'],
  [10, 4, '1 2 3 4 5 6 gap 10'],
  [10, 5, '1 gap 3 4 5 6 7 gap 10'],
  [10, 7, '1 gap 5 6 7 8 9 10'],
  [10, 10, '1 gap 6 7 8 9 10'],
])('of %i pages, page %i shows %s', (total, current, pages) => {
  expect(listPages(total, current).join(' ')).toBe(pages)
})
