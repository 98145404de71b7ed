/*
 * Draws files as a virtualized list of check boxes, between a row with the total and the bulk
 * buttons and a line with the number selected. The selection belongs to the owner: clicks leave
 * through the callbacks, and the rows change once new selectedPaths come in. These become a set
 * that reaches the rows through the list's context, so the row functions need nothing from the
 * component and can stand outside it.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { Checkbox } from '@renderer/components/choice/checkbox'
import { VirtualizedScrollArea } from '@renderer/components/scroll/virtualized-scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import type { ScannedFile } from '@shared/types/watch'
import { humanFileSize } from '@shared/utils/file-size'
import { type KeyboardEvent, useMemo } from 'react'

/**
 * In pixels. It sets the height of a row and is also the list's assumption about rows it has not
 * drawn, so the two have to stay one value.
 */
const FILE_ITEM_HEIGHT = 37
/**
 * Six rows of 37 pixels fill 222 pixels, enough to show something before the list knows its own
 * height.
 */
const ROWS_BEFORE_MEASURING = 6

const { watch } = I18nKey

/**
 * A file is known by its path throughout: as row key, as member of the selection and as argument
 * of onToggleSelection. Paths therefore have to be unique within `files`.
 */
export interface FileSelection {
  files: ScannedFile[]
  selectedPaths: string[]
  onToggleSelection: (path: string) => void
  onSelectAll: () => void
  onClearSelection: () => void
}

interface FileSelectItemProps {
  file: ScannedFile
  isSelected: boolean
  onToggle: (path: string) => void
}

/**
 * The label passes a click anywhere in the row on to the check box, so the row needs no click
 * handler of its own. A second handler would toggle the file twice.
 */
function FileSelectItem({ file, isSelected, onToggle }: FileSelectItemProps) {
  // Lets Enter toggle the file as well. The default action is held back, so that the key has this
  // one effect; other keys pass through untouched.
  function toggleByEnter(event: KeyboardEvent) {
    if (event.key !== 'Enter') return
    event.preventDefault()
    onToggle(file.path)
  }
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the check box inside brings its input
    <label
      title={file.path}
      style={{ height: FILE_ITEM_HEIGHT }}
      className="qm-motion-highlight flex items-center gap-2.5 border-b px-3 text-sm hover:bg-accent has-data-checked:bg-primary/5"
    >
      <Checkbox
        aria-label={file.name}
        checked={isSelected}
        onCheckedChange={() => onToggle(file.path)}
        onKeyDown={toggleByEnter}
      />
      <span className="min-w-0 flex-1 truncate">{file.name}</span>
      <span className="shrink-0 text-muted-foreground text-xs tabular-nums">{humanFileSize(file.size)}</span>
    </label>
  )
}

/**
 * What a row needs besides its file. It travels as context, so that a changed selection does not
 * call for a new render function.
 */
interface RowContext {
  selected: ReadonlySet<string>
  onToggle: (path: string) => void
}

const renderItem = (_index: number, file: ScannedFile, { selected, onToggle }: RowContext) => (
  <FileSelectItem file={file} isSelected={selected.has(file.path)} onToggle={onToggle} />
)
/**
 * Keyed by path and not by index, so that a row stays with its file when others are added or
 * removed before it.
 */
const itemKey = (_index: number, { path }: ScannedFile) => path

export function FileSelectList({ files, selectedPaths, ...selection }: FileSelection) {
  const t = useI18n()
  // Each drawn row asks whether its path is selected, which a set answers without searching the
  // whole array. It is rebuilt only for a new array, so the owner has to replace selectedPaths and
  // not alter it in place.
  const selected = useMemo(() => new Set(selectedPaths), [selectedPaths])
  return (
    <div className="space-y-2">
      <div className="flex items-center gap-1">
        <span className="mr-auto text-muted-foreground text-xs tabular-nums">
          {t(watch.filesCount, { count: files.length })}
        </span>
        <QmButton
          size="xs"
          variant="ghost"
          label={watch.selectAll}
          disabled={files.length === 0}
          onClick={selection.onSelectAll}
        />
        <QmButton
          size="xs"
          variant="ghost"
          label={watch.clearSelection}
          disabled={selectedPaths.length === 0}
          onClick={selection.onClearSelection}
        />
      </div>
      <div className="h-[35vh] overflow-hidden rounded-lg border">
        <VirtualizedScrollArea
          data={files}
          context={{ selected, onToggle: selection.onToggleSelection }}
          defaultItemHeight={FILE_ITEM_HEIGHT}
          initialItemCount={ROWS_BEFORE_MEASURING}
          computeItemKey={itemKey}
          itemContent={renderItem}
        />
      </div>
      <p className="text-muted-foreground text-xs tabular-nums">
        {t(watch.selectedCount, { count: selectedPaths.length })}
      </p>
    </div>
  )
}
