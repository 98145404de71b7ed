/*
 * Checks that the list loads before navigation, and which panel is asked for.
 */
import { expect, test, vi } from 'vitest'
import { openExportedNote } from './open-exported-note'

// A missing key and a key set to undefined differ: the first opens the note panel, the second
// passes no options at all.
test.each([
  [{}, { state: { noteSideType: 'Note' } }],
  [{ noteSideType: undefined }, undefined],
])('with %o the notes page opens, after its list has loaded, with %o', async (side, options) => {
  const navigate = vi.fn()
  const loadList = vi.fn(async () => expect(navigate).not.toHaveBeenCalled())
  const mediaActions = { includeType: vi.fn(), loadList }
  await openExportedNote({ mediaId: 3, mediaActions, animationActions: { focusNoteSide: vi.fn() }, navigate, ...side })
  expect([loadList.mock.calls, navigate.mock.calls]).toEqual([[[3]], [['/media', options]]])
})
