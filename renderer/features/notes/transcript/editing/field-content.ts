import type { TextChunk } from './highlighter'

// The inside of an editable field is written by hand: the browser changes it under React's feet with every key.

const MARK = 'rounded-xs bg-yellow-300 font-medium text-black'
const CURRENT_MARK = 'rounded-xs bg-blue-400 font-medium text-black'

export const toOneLine = (text: string) => text.replace(/[^\S\r\n]*[\r\n]\s*/g, ' ')

function buildChunk({ chunk, highlighted }: TextChunk, row: number, holdsCurrentMatch: boolean): HTMLElement {
  const piece = document.createElement(highlighted ? 'mark' : 'span')
  piece.textContent = chunk
  piece.dataset.floatMenuRow = String(row)
  if (highlighted) {
    piece.dataset.highlightToken = chunk
    piece.className = holdsCurrentMatch ? CURRENT_MARK : MARK
  }
  return piece
}

/** The browser's undo list forgets a field that leaves the page. Else it would put deleted words beside the new text. */
function forgetUndo(field: HTMLElement): void {
  const { parentNode, nextSibling } = field
  const hadFocus = document.activeElement === field
  field.remove()
  parentNode?.insertBefore(field, nextSibling)
  if (hadFocus) field.focus({ preventScroll: true })
}

/** Writing the field anew takes its undo list with it, so a field that already reads right is left alone. */
export function paintField(field: HTMLElement, chunks: TextChunk[], row: number, holdsCurrentMatch: boolean): void {
  const isPlain = !chunks.some(({ highlighted }) => highlighted) && !field.querySelector('mark')
  if (isPlain && field.textContent === chunks.map(({ chunk }) => chunk).join('')) {
    for (const piece of field.children) piece.setAttribute('data-float-menu-row', String(row))
    return
  }
  const selected = readSelection(field)
  if (field.hasChildNodes()) forgetUndo(field)
  field.replaceChildren(
    ...chunks.filter(({ chunk }) => chunk).map((chunk) => buildChunk(chunk, row, holdsCurrentMatch)),
  )
  if (selected) getSelection()?.setBaseAndExtent(...placeAt(field, selected.anchor), ...placeAt(field, selected.focus))
}

/** Both ends, as numbers of characters from the field's start. */
function readSelection(field: HTMLElement) {
  const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = getSelection() ?? {}
  if (document.activeElement !== field || !anchorNode || !focusNode || !field.contains(anchorNode)) return undefined
  function charactersBefore(node: Node, offset: number) {
    const range = document.createRange()
    range.setStart(field, 0)
    range.setEnd(node, offset)
    return range.toString().length
  }
  return { anchor: charactersBefore(anchorNode, anchorOffset), focus: charactersBefore(focusNode, focusOffset) }
}

function placeAt(field: HTMLElement, characters: number): [Node, number] {
  let left = characters
  for (const { firstChild: text } of field.children) {
    const length = text?.textContent?.length ?? 0
    if (text && left <= length) return [text, left]
    left -= length
  }
  return [field, field.childNodes.length]
}
