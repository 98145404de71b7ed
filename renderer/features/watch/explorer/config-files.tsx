/*
 * Draws the files of one opened watched folder, as a tree or as a flat list, depending on the view
 * mode in the store. The tasks pass through memoized steps: they are filtered and built into a
 * tree, sorted for the tree view, and flattened into rows. A virtual list mounts the rows near the
 * visible part, inside a scroll element that belongs to the parent. A task's changing status
 * bypasses the tree and reaches the rows through the list's context, so news of a running file
 * costs no rebuild.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { TooltipsWanted } from '@renderer/features/notes/list/status-icon'
import { useWatchStore } from '@renderer/store/watch.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import type { WatchConfig, WatchTaskBrief } from '@shared/types/watch'
import { ChevronRight, File, Folder } from 'lucide-react'
import { memo, useMemo, useState } from 'react'
import { Virtuoso } from 'react-virtuoso'
import { StatusIcon } from '../status-icon'
import { filesRegionId } from './config-row'
import {
  buildFileTree,
  filterTasks,
  flattenFiles,
  flattenTreeRows,
  type SortMode,
  sortFileTree,
  type TreeRow,
} from './file-tree'

/**
 * The same 28 pixels as h-7 in ROW. The list works out positions from this number instead of
 * measuring, so the two must change together, or rows overlap or leave gaps.
 */
const ROW_HEIGHT = 28
/** Pixels for each level of depth. */
const INDENT = 8

interface RowContext {
  /** With the news that the rows themselves lack. */
  latestTasks: ReadonlyMap<number, WatchTaskBrief>
  expandedNodes: ReadonlySet<string>
  isAllOpen: boolean
  onToggleNode: (nodeId: string) => void
  onOpenFileDetail: (task: WatchTaskBrief) => void
}

interface ConfigFilesProps extends RowContext {
  config: WatchConfig
  tasks: WatchTaskBrief[]
  query: string
  sortMode: SortMode
  /** What scrolls the whole explorer. */
  scroller: HTMLElement | null
}

/**
 * The scroll margin equals the height of the sticky folder row (h-8), so a row that an arrow key
 * focuses does not end up hidden beneath it.
 */
const ROW =
  'qm-motion-highlight -outline-offset-2 flex h-7 w-full scroll-mt-8 items-center gap-1.5 rounded-md pr-2 text-left text-xs hover:bg-accent'

function FileRow({ row: { node, depth }, context }: { row: TreeRow; context: RowContext }) {
  const [wasHovered, setWasHovered] = useState(false)
  // Only the arrow keys lead here: there may be thousands of rows before the next control.
  const common = { type: 'button', tabIndex: -1, 'data-explorer-row': true, title: node.relativePath } as const
  // Depth 0, which the flat list uses, gives 4 pixels, depth 1 gives 12 and depth 2 gives 20.
  const style = { paddingLeft: 4 + depth * INDENT }
  if (node.children) {
    // During a search a click still changes expandedNodes, but the folder stays open until the
    // search is cleared.
    const isOpen = context.isAllOpen || context.expandedNodes.has(node.id)
    return (
      <button
        {...common}
        aria-expanded={isOpen}
        className={ROW}
        style={style}
        onClick={() => context.onToggleNode(node.id)}
      >
        <ChevronRight size={12} className={cn('shrink-0 text-muted-foreground', isOpen && 'rotate-90')} />
        <Folder size={14} className="shrink-0 text-muted-foreground" />
        <span className="truncate">{node.name}</span>
      </button>
    )
  }
  // The tree may hold an older copy of the task, since it is not rebuilt when just the status
  // changes. The map has the current one under the same id.
  const task = node.task && (context.latestTasks.get(node.task.id) ?? node.task)
  return (
    <button
      {...common}
      className={ROW}
      style={style}
      onClick={() => task && context.onOpenFileDetail(task)}
      onPointerEnter={() => setWasHovered(true)}
    >
      {depth > 0 && <span className="w-3 shrink-0" />}
      <File size={14} className="shrink-0 text-muted-foreground" />
      <span className="min-w-0 flex-1 truncate">{depth > 0 ? node.name : node.relativePath}</span>
      <TooltipsWanted value={wasHovered}>{task && <StatusIcon status={task.status} />}</TooltipsWanted>
    </button>
  )
}

const renderRow = (_index: number, row: TreeRow, context: RowContext) => <FileRow row={row} context={context} />
/**
 * The id is the full path, so a row keeps its identity, and its hover state, when the order
 * changes.
 */
const rowKey = (_index: number, { node }: TreeRow) => node.id

export const ConfigFiles = memo(function ConfigFiles(props: ConfigFilesProps) {
  const { config, tasks, query, sortMode, scroller, ...context } = props
  const { folderPath } = config
  const { expandedNodes, isAllOpen } = context
  const t = useI18n()
  const viewMode = useWatchStore((store) => store.fileExplorerViewMode)
  const tree = useMemo(() => buildFileTree(filterTasks(tasks, query), folderPath), [tasks, folderPath, query])
  // Left undefined in the list view, which saves the sorting and tells the next step to flatten
  // the files by themselves.
  const sorted = useMemo(
    () => (viewMode === 'tree' ? sortFileTree(tree, sortMode) : undefined),
    [tree, viewMode, sortMode],
  )
  const rows = useMemo(
    () => (sorted ? flattenTreeRows(sorted, expandedNodes, isAllOpen) : flattenFiles(tree, sortMode)),
    [sorted, expandedNodes, isAllOpen, tree, sortMode],
  )

  return (
    <section id={filesRegionId(config.id)} aria-label={config.name} className="pl-3">
      {rows.length === 0 && <p className="py-1.5 pl-3 text-muted-foreground text-xs">{t(I18nKey.watch.noTasks)}</p>}
      {rows.length > 0 && scroller && (
        <Virtuoso
          customScrollParent={scroller}
          data={rows}
          context={context}
          fixedItemHeight={ROW_HEIGHT}
          increaseViewportBy={200}
          computeItemKey={rowKey}
          itemContent={renderRow}
        />
      )}
    </section>
  )
})
