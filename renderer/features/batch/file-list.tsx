/*
 * Draws the column of files in a batch: a count on top, a drop area around the list, and a button
 * for adding files below. It changes nothing itself. Files, selected id and handlers come in as
 * props, and a click or a drop only calls back with an id or with paths. FileList hands its two
 * row handlers on unchanged, so the memoized rows can skip drawing while their own props stay the
 * same.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { Dropzone, pathsOfFiles } from '@renderer/components/input/dropzone'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useGradualRows } from '@renderer/components/scroll/use-gradual-rows'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { shortClock } from '@renderer/utils/date'
import { I18nKey } from '@shared/i18n/keys'
import { AudioLines, Plus, Trash2, Video } from 'lucide-react'
import { memo, useEffect, useRef } from 'react'
import type { BatchTranscribeFile } from './batch-files'

const TEXTS = I18nKey.transcription.batchTranscribe

/**
 * Both take an id instead of being bound to one file, so a single pair of functions serves every
 * row. The caller must keep these functions stable between draws, or the memo on the rows gains
 * nothing.
 */
interface RowHandlers {
  onSelect(id: string): void
  /**
   * The result may be a promise. The row discards it with void, so a rejection has to be dealt
   * with inside the handler.
   */
  onRemove(id: string): unknown
}

/**
 * The memo compares props by identity. A changed file must therefore arrive as a new object; one
 * altered in place would leave the row showing old data.
 */
const FileListItem = memo(function FileListItem(
  props: RowHandlers & { file: BatchTranscribeFile; isSelected: boolean },
) {
  const { file, isSelected, onSelect, onRemove } = props
  const t = useI18n()
  const row = useRef<HTMLLIElement>(null)
  const Icon = file.type === 'video' ? Video : AudioLines
  // Runs when the row is first drawn and when its selection changes, so a row that is added
  // already selected is brought into view too. With 'nearest', a row that is fully visible does
  // not move.
  useEffect(() => {
    if (!isSelected) return
    // At once, it would lay the whole dialog out an extra time.
    const frame = requestAnimationFrame(() => row.current?.scrollIntoView({ block: 'nearest' }))
    // If the selection moves on or the row goes away before the frame comes, the scroll is
    // dropped, so the list does not jump to a row that is no longer selected.
    return () => cancelAnimationFrame(frame)
  }, [isSelected])

  return (
    <li
      ref={row}
      data-testid="batch-file"
      className={cn(
        'qm-motion-highlight group flex items-center rounded-lg pr-1 [contain-intrinsic-size:auto_3rem] [content-visibility:auto]',
        isSelected ? 'bg-primary/10' : 'hover:bg-accent',
      )}
    >
      <button
        type="button"
        aria-current={isSelected}
        className="-outline-offset-2 flex min-w-0 flex-1 items-center gap-2 rounded-lg py-1.5 pl-2 text-left"
        onClick={() => onSelect(file.id)}
      >
        <Icon size={16} className={cn('shrink-0', isSelected ? 'text-primary' : 'text-muted-foreground')} />
        <span className="min-w-0">
          <TruncatedTooltipText text={file.fileName} tooltip={file.fileName} className="text-sm" />
          <span className="flex gap-2 whitespace-nowrap text-muted-foreground text-xs">
            <span className="tabular-nums">{shortClock(file.duration)}</span>
            {file.status === 'error' && <span className="text-destructive">{t(TEXTS.invalidMark)}</span>}
            {file.status !== 'error' && file.hasCustomParams && (
              <span className="text-primary">{t(TEXTS.customParams)}</span>
            )}
          </span>
        </span>
      </button>
      <QmButton
        size="mini-icon"
        variant="carefulIcon"
        className="opacity-0 group-focus-within:opacity-100 group-hover:opacity-100"
        aria-label={`${t(I18nKey.common.delete)}: ${file.fileName}`}
        leftSection={<Trash2 size={14} />}
        onClick={() => void onRemove(file.id)}
      />
    </li>
  )
})

interface FileListProps extends RowHandlers {
  files: BatchTranscribeFile[]
  /**
   * With null no row is marked, since no file's id equals it.
   */
  selectedFileId: string | null
  onAddFiles(): unknown
  /**
   * Called with paths, after pathsOfFiles has resolved, and so later than the drop event itself.
   */
  onFilesDropped(paths: string[]): unknown
}

/**
 * The handlers object is new on each draw, but it is spread into the rows, so the memo compares
 * the two functions and not the object around them.
 */
export function FileList({ files, selectedFileId, onAddFiles, onFilesDropped, ...handlers }: FileListProps) {
  const t = useI18n()
  // Used for the rows alone. The count and the choice of the empty state go by files, so they are
  // right even while fewer rows are drawn.
  const drawn = useGradualRows(files)
  return (
    <section className="flex w-60 shrink-0 flex-col gap-2 border-r p-3 pl-4">
      <header className="px-2">
        <div className="flex h-8 items-center justify-between">
          <h3 className="font-medium text-sm">{t(TEXTS.fileList)}</h3>
          <span className="text-muted-foreground text-xs tabular-nums">
            {t(TEXTS.fileCount, { count: files.length })}
          </span>
        </div>
      </header>
      <Dropzone
        multiple
        noClick
        noKeyboard
        variant="outline"
        size="sm"
        showFileList={false}
        aria-label={t(TEXTS.fileList)}
        className="flex-1 items-stretch justify-start overflow-hidden p-0"
        onDrop={async (dropped) => onFilesDropped(await pathsOfFiles(dropped))}
      >
        {files.length === 0 ? (
          <DialogEmptyState
            className="my-auto px-3"
            title={t(TEXTS.emptyState.title)}
            description={t(TEXTS.emptyState.description)}
          />
        ) : (
          <>
            <p className="px-3 pt-2 text-left text-muted-foreground text-xs">{t(TEXTS.dragHint)}</p>
            <ScrollArea className="min-h-0 flex-1">
              <ul className="flex flex-col gap-0.5 p-1">
                {drawn.map((file) => (
                  <FileListItem key={file.id} file={file} isSelected={file.id === selectedFileId} {...handlers} />
                ))}
              </ul>
            </ScrollArea>
          </>
        )}
      </Dropzone>
      <QmButton
        variant="outline"
        size="sm"
        label={TEXTS.addFiles}
        leftSection={<Plus size={14} />}
        onClick={onAddFiles}
      />
    </section>
  )
}
