/*
 * Lists the windows and screens that can be recorded, next to a card for the source. List,
 * selection and loading state come from the recording store, and a click writes the selection back
 * there, where AppRecording reads it at the start of a film.
 */
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useRecordingAppActions, useRecordingAppData } from '@renderer/store/recording/app.store'
import type { RecordableWindow } from '@renderer/store/recording/recordable-windows'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { AppWindow, Check, Monitor } from 'lucide-react'
import { SourceCard, useSourceName } from './source-card'

function SourceIcon({ source }: { source: RecordableWindow }) {
  // A source's own icon wins. The fallback is 18 pixels wide with a margin of one on either side,
  // which makes the usual 20 of size-5 and keeps the names aligned.
  if (source.appIcon) return <img src={source.appIcon} alt="" draggable={false} className="size-5 shrink-0" />
  const Icon = source.isScreen ? Monitor : AppWindow
  return <Icon size={18} className="mx-px shrink-0 text-muted-foreground" />
}

function SourceEntry({ source, isSelected }: { source: RecordableWindow; isSelected: boolean }) {
  // True from the moment record() is called until the start has succeeded or failed. Were the
  // buttons enabled meanwhile, the store could name another window than the one being filmed.
  const { isStarting } = useRecordingAppData()
  const { setSelectedWindow } = useRecordingAppActions()
  const name = useSourceName(source)
  return (
    <li>
      <button
        type="button"
        aria-pressed={isSelected}
        disabled={isStarting}
        onClick={() => setSelectedWindow(source)}
        className={cn(
          'qm-motion-highlight flex h-10 w-full items-center gap-2.5 rounded-lg px-2.5 text-left',
          isSelected ? 'bg-primary/10 text-primary' : 'hover:bg-accent',
        )}
      >
        <SourceIcon source={source} />
        <span className="flex min-w-0 flex-1">
          <TruncatedTooltipText text={name} />
        </span>
        {isSelected && <Check size={16} className="shrink-0" />}
      </button>
    </li>
  )
}

/** Chooses what to record. */
export function RecordingAppList() {
  const t = useI18n()
  // A refresh keeps the old rows, dimmed under an overlay that also catches the clicks. The empty
  // state waits until loading is over, so it does not show during the first load. Rows are matched
  // to the selection by id, which still works when a refresh brings new objects.
  const { windowList, selectedWindow, refreshAppListLoading } = useRecordingAppData()
  return (
    <div className="flex min-h-0 flex-1 gap-4">
      <div
        className="relative w-64 shrink-0 overflow-hidden rounded-xl border bg-card"
        aria-busy={refreshAppListLoading}
      >
        {windowList.length > 0 && (
          <ScrollArea className="h-full">
            <ul className="space-y-0.5 p-1.5">
              {windowList.map((source) => (
                <SourceEntry key={source.id} source={source} isSelected={source.id === selectedWindow?.id} />
              ))}
            </ul>
          </ScrollArea>
        )}
        {windowList.length === 0 && !refreshAppListLoading && (
          <DialogEmptyState
            className="h-full"
            icon={<AppWindow size={28} />}
            title={t(I18nKey.common.noResult)}
            description={t(I18nKey.recordingApp.selectApp)}
          />
        )}
        {refreshAppListLoading && (
          <div
            role="status"
            className="absolute inset-0 flex items-center justify-center gap-2 bg-card/70 text-muted-foreground"
          >
            <LoadingSpinner />
            {t(I18nKey.common.dataLoading)}
          </div>
        )}
      </div>
      <SourceCard />
    </div>
  )
}
