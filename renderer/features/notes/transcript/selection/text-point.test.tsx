/*
 * Checks which start `currentEnds` keeps once the row it lay in has left the page.
 */
import { expect, test } from 'vitest'
import { currentEnds } from './text-point'

test.each([
  ['stays where the pointer went down', true, 0],
  ['begins anew where the keys have put the caret', false, 1],
])('once its first row has been taken down, a selection %s', (_, isPressed, row) => {
  document.body.innerHTML = [0, 1]
    .map((index) => `<p data-float-menu-type="transcription" data-float-menu-row="${index}">Line</p>`)
    .join('')
  const [first, second] = document.querySelectorAll('p')
  getSelection()!.setBaseAndExtent(first!.firstChild!, 2, second!.firstChild!, 3)
  const ends = currentEnds(document.body, {}, isPressed)
  first!.remove()
  // With the caret collapsed, only `isPressed` is left to decide between the remembered row 0 and
  // row 1 under the caret.
  getSelection()!.collapse(second!.firstChild, 0)
  expect(currentEnds(document.body, ends, isPressed).start).toMatchObject({ row })
})
