export interface SelectionAnalysis {
  text: string
  /** In the order found: the first row, the last, then those between. */
  segmentIndices: number[]
  textTypes: string[]
  isSingleType: boolean
  primaryIndex?: number
}

export const elementOf = (node: Node) => (node instanceof Element ? node : node.parentElement)

/** Which rows, and which kinds of their text, a selection covers. It goes by the rows' `data-float-menu-…` marks. */
export function analyzeSelection(selection: Selection | null): SelectionAnalysis | undefined {
  const text = selection?.toString().trim()
  if (!text || !selection?.rangeCount) return undefined
  const range = selection.getRangeAt(0)
  const inside = elementOf(range.commonAncestorContainer)?.querySelectorAll('[data-float-menu-row]') ?? []
  // What was typed into an emptied field lies in no marked piece, so the marks are also looked for further out.
  const ends = [range.startContainer, range.endContainer].map((node) =>
    elementOf(node)?.closest('[data-float-menu-type]'),
  )

  const indices = new Set<number>()
  const types = new Set<string>()
  for (const element of [...ends, ...[...inside].filter((each) => range.intersectsNode(each))]) {
    const index = Number.parseInt(element?.getAttribute('data-float-menu-row') ?? '', 10)
    const type = element?.getAttribute('data-float-menu-type')
    if (!Number.isNaN(index)) indices.add(index)
    if (type) types.add(type)
  }
  if (types.size === 0) types.add('transcription')
  const segmentIndices = [...indices]
  return {
    text,
    segmentIndices,
    textTypes: [...types],
    isSingleType: types.size === 1,
    primaryIndex: segmentIndices[0],
  }
}
