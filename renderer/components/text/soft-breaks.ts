import type { Nodes, Parents, PhrasingContent } from 'mdast'

/** Every line break inside a text becomes a visible one, as readers of a chat expect. */
function split(node: Nodes): Nodes[] {
  if (node.type !== 'text') return [node]
  const lines = node.value.split(/\r?\n/)
  return lines.flatMap((value, index): PhrasingContent[] => {
    const text: PhrasingContent[] = value ? [{ type: 'text', value }] : []
    return index < lines.length - 1 ? [...text, { type: 'break' }] : text
  })
}

function breakLines(node: Nodes): void {
  if (!('children' in node)) return
  for (const child of node.children) breakLines(child)
  node.children = node.children.flatMap(split) as Parents['children']
}

export const remarkBreaks = () => breakLines
