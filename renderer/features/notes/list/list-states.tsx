/*
 * Holds what the note list can show in place of notes: an offer to pick a file, a failed load with
 * a retry, a search without result and a placeholder row. The components take no props; the list
 * decides which one fits, and they reach the stores themselves for their actions. Failures of the
 * two asynchronous actions, picking a file and loading again, end in reportFailure, because
 * nothing awaits a click handler.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { Skeleton } from '@renderer/components/display/skeleton'
import { DEFAULT_ITEM_HEIGHT } from '@renderer/components/scroll/virtualized-scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { useMediaActionsSelector } from '@renderer/store/media.store'
import { useStreamStore } from '@renderer/store/stream.store'
import { I18nKey } from '@shared/i18n/keys'
import { FileMusic, Plus, SearchX } from 'lucide-react'
import { pickMediaFile } from '../media-file/pick-media-file'
import { reportFailure } from '../report-failure'

async function transcribeFirstFile(): Promise<void> {
  try {
    // Just the first path is used, even if several are picked. An empty answer leaves filePath
    // undefined, and then nothing opens.
    const [filePath] = await pickMediaFile([...CONFIG.supportMediaFile.audio, ...CONFIG.supportMediaFile.video])
    if (filePath) await useStreamStore.getState().actions.openModalByFile(filePath)
  } catch (error) {
    // Both calls are awaited inside the try, so a failure to open the modal arrives here as well
    // as one of the picker.
    reportFailure('note_list.select_files', 'Failed to select media files', error)
  }
}

export function NoteListEmptyState() {
  const t = useI18n()
  const texts = I18nKey.common.media.emptyState
  return (
    <div className="flex h-full flex-col items-center justify-center gap-3 px-4 pb-10 text-center">
      <DialogEmptyState
        className="p-0 pb-1"
        icon={<FileMusic size={28} strokeWidth={1.5} />}
        title={t(texts.title)}
        description={t(texts.description)}
      />
      <QmButton size="sm" label={texts.selectFiles} leftSection={<Plus size={14} />} onClick={transcribeFirstFile} />
      <p className="text-balance text-muted-foreground text-xs">{t(texts.supportedFormats)}</p>
    </div>
  )
}

export function NoteListUnavailable() {
  const t = useI18n()
  const { loadList } = useMediaActionsSelector()
  // The retry handles its own rejection, which would otherwise go unhandled. Nothing is reset
  // here: what the list shows next follows from the store.
  return (
    <DialogEmptyState
      title={t(I18nKey.transcription.list.loadFailed)}
      actionLabel={t(I18nKey.common.retry)}
      onAction={() => loadList().catch((error) => reportFailure('note_list.load', 'Failed to load the notes', error))}
    />
  )
}

export function NoteListNoResult() {
  const t = useI18n()
  return (
    <div role="status" className="flex flex-col items-center gap-2 px-4 pt-16 text-muted-foreground text-sm">
      <SearchX size={24} strokeWidth={1.5} />
      {t(I18nKey.common.noResult)}
    </div>
  )
}

/**
 * The class strings also serve as React keys below, so they have to differ from one another.
 */
const BARS = ['h-3.5 w-36', 'h-2.5 w-16', 'h-2.5 w-24']

export function NoteListSkeletonItem() {
  return (
    <div className="flex flex-col justify-center gap-2 px-4.5" style={{ height: DEFAULT_ITEM_HEIGHT }}>
      {BARS.map((bar) => (
        <div key={bar} className="flex items-center justify-between">
          <Skeleton className={bar} />
          <Skeleton className="h-2.5 w-8" />
        </div>
      ))}
    </div>
  )
}
