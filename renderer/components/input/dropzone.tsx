/*
 * Takes files by drop or through a chooser and, if wanted, lists the accepted ones. An event first
 * passes `getFilesFromEvent`, the library then sorts its files into accepted and rejected, and
 * `onDrop` hands both to the owner. The list kept here is for display only: the owner keeps its
 * own and learns of removals through `onFileRemoved`. `pathsOfFiles` turns the received files into
 * paths on disk.
 */
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { decimal } from '@shared/utils/decimal'
import { Upload, X } from 'lucide-react'
import { type MouseEvent, type ReactNode, useState } from 'react'
import { type DropzoneOptions, type FileRejection, useDropzone } from 'react-dropzone'
import { tv, type VariantProps } from 'tailwind-variants'
import { QmButton } from '../button/qm-button'
import { useI18n } from '../text/use-i18n'

/** Asking for hundreds at once holds the window up. */
const PATHS_AT_A_TIME = 20
/**
 * How long sizes are read before the window gets a turn to handle input and paint.
 */
const LONGEST_TURN_MS = 10

const dropzoneVariants = tv({
  base: 'qm-motion-highlight flex w-full flex-col items-center justify-center gap-2 rounded-xl border-dashed text-center',
  variants: {
    variant: { default: 'border-2 bg-muted/50 p-6', outline: 'border p-4', minimal: 'border border-transparent' },
    size: { sm: 'min-h-[100px]', md: 'min-h-[150px]', lg: 'min-h-[200px]' },
    drag: {
      accept: 'border-success bg-success/10',
      reject: 'border-destructive bg-destructive/10',
      active: 'border-primary bg-primary/10',
    },
    disabled: { true: 'opacity-50' },
  },
  defaultVariants: { variant: 'default', size: 'md' },
})

export interface DropState {
  isDragActive: boolean
  isDragAccept: boolean
  isDragReject: boolean
  disabled: boolean
}

interface DropzoneProps
  extends Pick<DropzoneOptions, 'accept' | 'multiple' | 'noClick' | 'noKeyboard' | 'disabled'>,
    Pick<VariantProps<typeof dropzoneVariants>, 'variant' | 'size'> {
  /**
   * Gets the files of this one drop or choice, not those listed so far.
   */
  onDrop?: (accepted: File[], rejected: FileRejection[]) => unknown
  /** Takes the place of the browser's own file chooser, for a click, Enter or Space. */
  onBrowse?: () => unknown
  onFileRemoved?: (file: File) => void
  children?: ReactNode | ((state: DropState) => ReactNode)
  showFileList?: boolean
  description?: string
  className?: string
  'aria-label'?: string
  'data-testid'?: string
}

/**
 * The first reading of a file's size waits for the disk, and the widget reads all of them in one go.
 * Read beforehand in short turns, they are remembered by then.
 */
async function withSizesKnown(files: File[]): Promise<File[]> {
  let turnStart = performance.now()
  for (const file of files) {
    // Reading the property is the whole purpose; the value itself is dropped.
    void file.size
    if (performance.now() - turnStart < LONGEST_TURN_MS) continue
    // A timer ends the current task, which an already resolved promise would not do. At 4 ms per
    // file the pause comes after the third, at 12 ms, and the clock starts anew afterwards so that
    // the pause itself is not counted.
    await new Promise((resolve) => setTimeout(resolve))
    turnStart = performance.now()
  }
  return files
}

/** Only the files of the event itself keep their paths on disk. Until the drop, a drag shows only its items' types. */
async function getFilesFromEvent(event: unknown): Promise<(File | DataTransferItem)[]> {
  const { type, dataTransfer, target } = event as DragEvent
  // A choice in the hidden input arrives as a change event without `dataTransfer`, so its files
  // come from the input.
  if (!dataTransfer) return [...((target as HTMLInputElement | null)?.files ?? [])]
  // The files are copied into an array before the first wait, because the browser empties
  // `dataTransfer` once the event is over.
  if (type === 'drop') return withSizesKnown([...dataTransfer.files])
  // Dragged text has the kind 'string' and is left out.
  return [...dataTransfer.items].filter(({ kind }) => kind === 'file')
}

/** The paths on disk of dropped or chosen files. What has none, such as a picture out of a web page, is left out. */
export async function pathsOfFiles(files: readonly File[]): Promise<string[]> {
  const paths: string[] = []
  // The batches run one after another: 45 files are asked for as 20, 20 and 5. The paths keep the
  // order of the files.
  for (let from = 0; from < files.length; from += PATHS_AT_A_TIME) {
    const some = files.slice(from, from + PATHS_AT_A_TIME)
    paths.push(...(await Promise.all(some.map((file) => window.utils.webUtils.getPathForFile(file)))))
  }
  // The result can be shorter than `files`, so a path must not be matched to its file by index.
  return paths.filter(Boolean)
}

export function Dropzone(props: DropzoneProps) {
  const { accept, multiple, noClick, noKeyboard, disabled = false, showFileList = true, children } = props
  const t = useI18n()
  const [files, setFiles] = useState<File[]>([])
  // With the file system access API turned off, the library opens the chooser by clicking the
  // hidden input, and that click is what `browse` can intercept.
  const { getRootProps, getInputProps, isDragActive, isDragAccept, isDragReject } = useDropzone({
    ...{ accept, multiple, noClick, noKeyboard, disabled },
    getFilesFromEvent,
    useFsAccessApi: false,
    noPaste: true,
    onDrop(accepted, rejected) {
      // Later drops add to the list, and a file dropped twice is listed twice.
      if (showFileList) setFiles((kept) => [...kept, ...accepted])
      props.onDrop?.(accepted, rejected)
    },
  })

  function remove(file: File) {
    // Compares the objects themselves, so another file of the same name stays.
    setFiles((kept) => kept.filter((other) => other !== file))
    props.onFileRemoved?.(file)
  }

  /** Every way to the chooser ends in a click on the hidden input. */
  function browse(event: MouseEvent) {
    // Without `onBrowse` the click goes on and opens the browser's chooser; otherwise
    // `preventDefault` holds that back.
    if (!props.onBrowse) return
    event.preventDefault()
    props.onBrowse()
  }

  // A rejection counts only while a drag is over the area, so the title returns to its idle text
  // afterwards.
  const state = { isDragActive, isDragAccept, isDragReject: isDragActive && isDragReject, disabled }
  // Rejection is tested before acceptance, and 'active' covers a drag that is reported as neither.
  const drag = !isDragActive ? undefined : isDragReject ? 'reject' : isDragAccept ? 'accept' : 'active'
  const look = dropzoneVariants({ variant: props.variant, size: props.size, drag, disabled })
  // An area that reacts to neither click nor keys is announced as a group, since a button would
  // promise an action.
  const root = getRootProps({
    role: noClick && noKeyboard ? 'group' : 'button',
    'aria-label': props['aria-label'],
    className: cn(look, !noClick && !disabled && 'cursor-pointer', props.className),
  })
  return (
    <>
      <div {...root} data-testid={props['data-testid']}>
        <input {...getInputProps({ onClick: browse })} hidden />
        {(typeof children === 'function' ? children(state) : children) ?? (
          <>
            <Upload size={24} className="text-muted-foreground" />
            <p className="font-medium text-sm">{t(dragTitle(state))}</p>
            {props.description && <p className="text-muted-foreground text-xs">{t(props.description)}</p>}
          </>
        )}
      </div>
      {showFileList && <DropzoneFileList files={files} onRemove={remove} />}
    </>
  )
}

export function dragTitle({ isDragActive, isDragReject }: DropState): string {
  // Tested first because a rejected drag is active as well and would get the accepting title.
  if (isDragReject) return I18nKey.home.rejectDragTitle
  return isDragActive ? I18nKey.home.acceptDragTitle : I18nKey.home.idleDragTitle
}

/**
 * Rows get a delete button only when `onRemove` is given. Sizes are divided by 1024 twice, so
 * 3145728 bytes come to 3 MB.
 */
export function DropzoneFileList({ files, onRemove }: { files: readonly File[]; onRemove?: (file: File) => void }) {
  const t = useI18n()
  if (files.length === 0) return null
  return (
    <ul className="mt-2 flex flex-col gap-1">
      {files.map((file, index) => (
        <li key={index} className="flex items-center gap-2 rounded-lg border px-3 py-1 text-sm">
          <span className="min-w-0 flex-1 truncate">{file.name}</span>
          <span className="text-muted-foreground text-xs tabular-nums">{decimal(file.size / 1024 / 1024, 2)} MB</span>
          {onRemove && (
            <QmButton
              size="icon"
              variant="ghost"
              aria-label={`${t(I18nKey.common.delete)}: ${file.name}`}
              leftSection={<X size={14} />}
              onClick={() => onRemove(file)}
            />
          )}
        </li>
      ))}
    </ul>
  )
}
