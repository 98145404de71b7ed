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

/** In a table's cell there is no other way to begin a new line. */
const toBreak = (node: Nodes): Nodes =>
  node.type === 'html' && /^<br\s*\/?>$/i.test(node.value) ? { type: 'break' } : node

function replaceChildren(node: Nodes, replace: (child: Nodes) => Nodes | Nodes[]): void {
  if (!('children' in node)) return
  for (const child of node.children) replaceChildren(child, replace)
  node.children = node.children.flatMap(replace) as Parents['children']
}

export const remarkBreaks = () => (tree: Nodes) => replaceChildren(tree, split)

/** All other HTML stays text. */
export const remarkHtmlBreaks = () => (tree: Nodes) => replaceChildren(tree, toBreak)
