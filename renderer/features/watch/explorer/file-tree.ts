import { normalizePath, trimTrailingSlash } from '@renderer/features/notes/export/export-paths'
import { isActiveWatchTask } from '@renderer/store/watch.store'
import type { WatchTaskBrief } from '@shared/types/watch'
import { searchable } from '@shared/utils/searchable'

export type SortMode = 'newest' | 'oldest' | 'nameAsc' | 'nameDesc'

/** A folder has `children`, a file has a `task`. */
export interface TreeNode {
  /** Its full path, which also tells the folders of different watched folders apart. */
  id: string
  name: string
  /** Empty for the watched folder itself. */
  relativePath: string
  children?: TreeNode[]
  task?: WatchTaskBrief
}

export interface TreeRow {
  node: TreeNode
  /** 1 for what lies right in the watched folder. */
  depth: number
}

/** One task for each file: the one that changed last, or else the one that is at work. */
export function mergeTasks(activeTasks: WatchTaskBrief[], tasks: WatchTaskBrief[]): WatchTaskBrief[] {
  const byPath = new Map<string, WatchTaskBrief>()
  for (const task of [...activeTasks, ...tasks]) {
    const kept = byPath.get(task.filePath)
    const isNews =
      !kept ||
      task.updatedAt > kept.updatedAt ||
      (task.updatedAt === kept.updatedAt && isActiveWatchTask(task.status) && !isActiveWatchTask(kept.status))
    if (isNews) byPath.set(task.filePath, task)
  }
  return [...byPath.values()]
}

/** A path that lies elsewhere is answered whole. */
export function getRelativePath(fullPath: string, basePath: string): string {
  const path = normalizePath(fullPath)
  const base = trimTrailingSlash(normalizePath(basePath))
  return path.startsWith(`${base}/`) ? path.slice(base.length).replace(/^\/+/, '') : path
}

/** In one text for each file: twenty thousand are looked through at every key. */
export function filterTasks(tasks: WatchTaskBrief[], query: string): WatchTaskBrief[] {
  if (!query) return tasks
  return tasks.filter(({ fileName, filePath }) =>
    searchable(`${fileName}\n${filePath}\n${normalizePath(filePath)}`).includes(query),
  )
}

export function buildFileTree(tasks: WatchTaskBrief[], folderPath: string): TreeNode {
  const root: TreeNode = { id: trimTrailingSlash(normalizePath(folderPath)), name: '', relativePath: '', children: [] }
  const nodes = new Map<string, TreeNode>([[root.id, root]])
  for (const task of tasks) {
    const segments = getRelativePath(task.filePath, folderPath).split('/').filter(Boolean)
    let parent = root
    for (const [index, name] of segments.entries()) {
      const id = `${parent.id}/${name}`
      let node = nodes.get(id)
      if (!node) {
        const relativePath = segments.slice(0, index + 1).join('/')
        node = { id, name, relativePath, ...(index < segments.length - 1 ? { children: [] } : { task }) }
        nodes.set(id, node)
        parent.children?.push(node)
      }
      parent = node
    }
  }
  return root
}

type Compare<Item> = (a: Item, b: Item) => number

/** Names in Chinese sort by their sound, and all others as anywhere. */
const { compare: compareNames } = new Intl.Collator('zh')
const byName: Compare<TreeNode> = (a, b) => compareNames(a.name, b.name)
// Times are ISO text in UTC, which sorts as the times do.
const compareTexts: Compare<string> = (a, b) => (a === b ? 0 : a < b ? -1 : 1)

const reversed =
  <Item>(compare: Compare<Item>): Compare<Item> =>
  (a, b) =>
    compare(b, a)

/** A folder goes with its newest file, or with its oldest. */
function timesOf(root: TreeNode, pick: 'newest' | 'oldest'): Map<string, string> {
  const times = new Map<string, string>()
  function visit(node: TreeNode): string {
    const below = node.children?.map(visit) ?? [node.task?.createdAt ?? '']
    const time = below.reduce((a, b) => (a > b === (pick === 'newest') ? a : b), below[0] ?? '')
    times.set(node.id, time)
    return time
  }
  visit(root)
  return times
}

function comparisonFor(root: TreeNode, mode: SortMode): Compare<TreeNode> {
  if (mode === 'nameAsc') return byName
  if (mode === 'nameDesc') return reversed(byName)
  const times = timesOf(root, mode)
  const byTime: Compare<TreeNode> = (a, b) => compareTexts(times.get(a.id) ?? '', times.get(b.id) ?? '')
  const inOrder = mode === 'newest' ? reversed(byTime) : byTime
  return (a, b) => inOrder(a, b) || byName(a, b)
}

/** Answers a sorted copy. Folders come before files. */
export function sortFileTree(root: TreeNode, mode: SortMode): TreeNode {
  const compare = comparisonFor(root, mode)
  const sorted = (node: TreeNode): TreeNode =>
    node.children
      ? {
          ...node,
          children: node.children
            .map(sorted)
            .sort((a, b) => Number(!a.children) - Number(!b.children) || compare(a, b)),
        }
      : node
  return sorted(root)
}

/** The rows below the root. */
export function flattenTreeRows(root: TreeNode, expandedIds: ReadonlySet<string>, isAllOpen: boolean): TreeRow[] {
  const rows: TreeRow[] = []
  function visit({ children = [] }: TreeNode, depth: number): void {
    for (const node of children) {
      rows.push({ node, depth })
      if (isAllOpen || expandedIds.has(node.id)) visit(node, depth + 1)
    }
  }
  visit(root, 1)
  return rows
}

/** Every file, whatever folder it lies in. Files that sort alike stay in the order of the tree. */
export function flattenFiles(root: TreeNode, mode: SortMode): TreeRow[] {
  const files: TreeNode[] = []
  const visit = (node: TreeNode): void => (node.children ? node.children.forEach(visit) : void files.push(node))
  visit(root)
  const byTime: Compare<TreeNode> = (a, b) => compareTexts(a.task?.createdAt ?? '', b.task?.createdAt ?? '')
  const order = { newest: reversed(byTime), oldest: byTime, nameAsc: byName, nameDesc: reversed(byName) }[mode]
  return files.sort(order).map((node) => ({ node, depth: 0 }))
}
