/*
 * Puts together the explorer: a header with sorting and view mode, a search field, and the watched
 * folders with their files in one shared scroll area. Sorting, search and opened subfolders are
 * state of this component, whereas the view mode and the opened watched folders live in the store.
 * Tasks are merged and grouped by a hook, then handed to a memoized file list for each opened
 * folder, so the values passed down must keep their identity while nothing has changed. Arrow keys
 * are handled once, on the element around all rows.
 */
import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { QmTextInput } from '@renderer/components/input/qm-text-input'
import { QmDropdownMenu } from '@renderer/components/overlay/qm-dropdown-menu'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { type FileExplorerViewMode, useWatchStore, useWatchStoreActions } from '@renderer/store/watch.store'
import { I18nKey } from '@shared/i18n/keys'
import type { WatchConfig, WatchTaskBrief } from '@shared/types/watch'
import { searchable } from '@shared/utils/searchable'
import { ArrowDownUp, List, ListTree, Search } from 'lucide-react'
import { type KeyboardEvent, useCallback, useDeferredValue, useState } from 'react'
import { ConfigFiles } from './config-files'
import { type ConfigCommands, ConfigRow } from './config-row'
import type { SortMode } from './file-tree'
import { useExplorerFiles } from './use-explorer-files'

const texts = I18nKey.watch

const SORT_OPTIONS: { value: SortMode; label: string }[] = [
  { value: 'newest', label: texts.sortNewest },
  { value: 'oldest', label: texts.sortOldest },
  { value: 'nameAsc', label: texts.sortNameAsc },
  { value: 'nameDesc', label: texts.sortNameDesc },
]

/**
 * The value 'grid' means the flat list: ConfigFiles draws a tree for 'tree' and a list for
 * anything else.
 */
const VIEW_MODE_OPTIONS = [
  { value: 'tree' as const, icon: ListTree, label: '', tooltip: texts.viewTree },
  { value: 'grid' as const, icon: List, label: '', tooltip: texts.viewGrid },
]

/**
 * One shared array for folders without files. A fresh [] at each render would defeat the memo of
 * ConfigFiles and rebuild its tree.
 */
const NO_TASKS: WatchTaskBrief[] = []

interface FileExplorerProps extends ConfigCommands {
  configs: WatchConfig[]
  activeTasks: WatchTaskBrief[]
  /** The finished ones. */
  tasks: WatchTaskBrief[]
  onOpenFileDetail: (task: WatchTaskBrief) => void
}

/** The arrow keys, Home and End move among the rows that are drawn, and the list draws further ones as it scrolls. */
function moveAmongRows(event: KeyboardEvent<HTMLElement>): void {
  // In document order, so folder headings and file rows form one sequence across all watched
  // folders.
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('[data-explorer-row]')]
  // Gives -1 when the key was pressed on something that is no row, such as an action button, and
  // the key then keeps its usual effect.
  const at = rows.indexOf(event.target as HTMLElement)
  // Keys other than these four give undefined. The check below compares with undefined because 0
  // is a valid target.
  const next = { ArrowUp: at - 1, ArrowDown: at + 1, Home: 0, End: rows.length - 1 }[event.key]
  if (at < 0 || next === undefined) return
  event.preventDefault()
  // At either end the focus stays put: ArrowUp on the first row asks for index -1, where there is
  // no element.
  rows[next]?.focus()
}

function Header({
  fileCount,
  sortMode,
  onSort,
}: {
  fileCount: number
  sortMode: SortMode
  onSort(mode: SortMode): void
}) {
  const t = useI18n()
  // Read from the store here and again in ConfigFiles, while the sort mode has to come down from
  // FileExplorer as a prop.
  const viewMode = useWatchStore((store) => store.fileExplorerViewMode)
  const { setFileExplorerViewMode } = useWatchStoreActions()
  return (
    <div className="flex items-center gap-1">
      <div className="min-w-0 flex-1">
        <h2 className="truncate font-semibold text-sm">{t(texts.fileBrowser)}</h2>
        <p className="text-muted-foreground text-xs tabular-nums">{t(texts.filesCount, { count: fileCount })}</p>
      </div>
      <QmDropdownMenu
        radioMode
        options={SORT_OPTIONS}
        value={sortMode}
        onValueChange={onSort}
        icon={<ArrowDownUp size={16} />}
        tooltip={I18nKey.common.sort.label}
      />
      <QmSegmentedControl<FileExplorerViewMode>
        hideLabel
        label={texts.fileBrowser}
        size="xs"
        fullwidth={false}
        data={VIEW_MODE_OPTIONS}
        value={viewMode}
        onChange={setFileExplorerViewMode}
      />
    </div>
  )
}

/** The watched folders of the current space, of which there is at least one, each with the files that were found in it. */
export function FileExplorer({ configs, activeTasks, tasks, onOpenFileDetail, ...commands }: FileExplorerProps) {
  const t = useI18n()
  const expandedConfigIds = useWatchStore((store) => store.expandedConfigIds)
  // News of a task's status gives a new latestTasks but leaves filesByConfig as it was, which
  // spares the trees.
  const { fileCount, latestTasks, filesByConfig } = useExplorerFiles(activeTasks, tasks)
  const [sortMode, setSortMode] = useState<SortMode>('newest')
  const [search, setSearch] = useState('')
  // The text goes through searchable because filterTasks does the same to names and paths, and
  // both sides must match. Deferring it keeps typing smooth while long lists are filtered.
  const query = useDeferredValue(searchable(search.trim()))
  // One set serves all watched folders, since node ids are full paths. An id stays in it when its
  // folder vanishes, so a folder that comes back is open again.
  const [expandedNodes, setExpandedNodes] = useState<ReadonlySet<string>>(new Set())
  // State rather than a ref: the file lists wait for this element, and setting it triggers the
  // render that lets them appear.
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  // Builds a new set each time, because React and the memos below compare by identity. With a and
  // b open, toggling a leaves b, and toggling c gives a, b and c.
  const toggleNode = useCallback(
    (id: string) =>
      setExpandedNodes((open) => new Set(open.has(id) ? [...open].filter((other) => other !== id) : [...open, id])),
    [],
  )
  // Counts the tasks as they came in, not the deferred ones, so it can be briefly ahead of the
  // file lists.
  const processingCountOf = (configId: number) =>
    activeTasks.filter(({ watchConfigId }) => watchConfigId === configId).length

  return (
    <section aria-label={t(texts.fileBrowser)} className="flex h-full select-none flex-col">
      <div className="shrink-0 space-y-2 p-3 pb-2">
        <Header fileCount={fileCount} sortMode={sortMode} onSort={setSortMode} />
        <QmTextInput placeholder={texts.searchPlaceholder} startIcon={<Search size={14} />} onChange={setSearch} />
      </div>
      <ScrollArea className="flex-1" viewportRef={setScroller}>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: it only hears the keys of the buttons inside */}
        <div className="px-2 pb-2" onKeyDown={moveAmongRows}>
          {configs.map((config) => {
            // A closed folder mounts no ConfigFiles, so no tree is built for it.
            const isExpanded = expandedConfigIds.includes(config.id)
            return (
              <div key={config.id} className="relative">
                <ConfigRow
                  {...commands}
                  config={config}
                  isExpanded={isExpanded}
                  processingCount={processingCountOf(config.id)}
                />
                {isExpanded && (
                  <ConfigFiles
                    config={config}
                    tasks={filesByConfig.get(config.id) ?? NO_TASKS}
                    {...{ query, sortMode, scroller, latestTasks, expandedNodes, onOpenFileDetail }}
                    isAllOpen={query !== ''}
                    onToggleNode={toggleNode}
                  />
                )}
              </div>
            )
          })}
        </div>
      </ScrollArea>
    </section>
  )
}
