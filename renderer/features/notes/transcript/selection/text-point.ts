import { useTranslationStore } from '@renderer/store/translation.store'
import { readShownSegments, readShownTranslation } from '../use-transcription'
import { elementOf, type SelectionAnalysis } from './analyze-selection'

/** A place in the transcript's text. It outlives its row on the screen, which a long list takes down. */
export interface TextPoint {
  row: number
  kind: string
  offset: number
}

function textPointOf(node: Node | null, offset: number): TextPoint | undefined {
  const block = node && elementOf(node)?.closest('[data-float-menu-type]')
  const row = Number.parseInt(block?.getAttribute('data-float-menu-row') ?? '', 10)
  if (!block || Number.isNaN(row)) return undefined
  const before = document.createRange()
  before.setStart(block, 0)
  before.setEnd(node, offset)
  return { row, kind: block.getAttribute('data-float-menu-type') ?? '', offset: before.toString().length }
}

/** The ends of the selection, as they were when their rows were last on the screen. */
export interface SelectionEnds {
  start?: TextPoint
  end?: TextPoint
}

/** All rows, also those that are not built: it ends where the row after the last one would begin. */
export const wholeTranscript = (): Required<SelectionEnds> => ({
  start: { row: 0, kind: 'transcription', offset: 0 },
  end: { row: readShownSegments().length, kind: 'transcription', offset: 0 },
})

/** Where a selection leaves the list for a node outside. */
function edgeToward(list: Element, node: Node | null): TextPoint | undefined {
  if (!node || list.contains(node)) return undefined
  const blocks = [...list.querySelectorAll('[data-float-menu-type]')]
  const isBelow = (list.compareDocumentPosition(node) & Node.DOCUMENT_POSITION_FOLLOWING) > 0
  const block = isBelow ? blocks.at(-1) : blocks[0]
  return block && textPointOf(block, isBelow ? block.childNodes.length : 0)
}

export function currentEnds(list: Element, { start, end }: SelectionEnds, isPressed: boolean): SelectionEnds {
  const { anchorNode = null, anchorOffset = 0, focusNode = null, focusOffset = 0 } = getSelection() ?? {}
  if (!list.contains(anchorNode)) return {}
  // Without its first row, the browser lets a selection begin at another one, for a moment even where the pointer is.
  const isCutShort = start && !isOnScreen(start) && (isPressed || !getSelection()?.isCollapsed)
  return {
    start: isCutShort ? start : (textPointOf(anchorNode, anchorOffset) ?? start),
    end: textPointOf(focusNode, focusOffset) ?? edgeToward(list, focusNode) ?? end,
  }
}

export function isOnScreen({ row, kind }: TextPoint): boolean {
  return document.querySelector(`[data-float-menu-row="${row}"][data-float-menu-type="${kind}"]`) !== null
}

const isBefore = (a: TextPoint, b: TextPoint) =>
  a.row !== b.row ? a.row < b.row : a.kind !== b.kind ? a.kind === 'transcription' : a.offset <= b.offset

/** The selection between two places, from the transcript itself: the browser has only what is built of it. */
export function selectBetween(one: TextPoint, other: TextPoint): SelectionAnalysis {
  const [from, to] = isBefore(one, other) ? [one, other] : [other, one]
  const segments = readShownSegments()
  const translation = useTranslationStore.getState().translationDisplay ? readShownTranslation() : undefined
  const lines: string[] = []
  const kinds = new Set<string>()
  const rows = Array.from({ length: to.row - from.row + 1 }, (_, index) => from.row + index)
  for (const row of rows) {
    for (const [kind, whole] of Object.entries({
      transcription: segments[row]?.text,
      translation: translation?.[row],
    })) {
      const isLeftOut = [
        isBefore({ row, kind, offset: Number.POSITIVE_INFINITY }, from),
        isBefore(to, { row, kind, offset: -1 }),
      ]
      if (!whole || isLeftOut.includes(true)) continue
      const isAt = (point: TextPoint) => point.row === row && point.kind === kind
      lines.push(whole.slice(isAt(from) ? from.offset : 0, isAt(to) ? to.offset : undefined))
      kinds.add(kind)
    }
  }
  return {
    text: lines.filter(Boolean).join('\n').trim(),
    segmentIndices: rows,
    textTypes: [...kinds],
    isSingleType: kinds.size === 1,
    primaryIndex: rows[0],
  }
}
