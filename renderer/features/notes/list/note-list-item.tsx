/*
 * Draws one row of the note list as a button with name, badge, length, date and status line, and
 * opens the note on a click. Opening first acknowledges the note's translation job, then loads the
 * note and checks its file side by side. The handlers read the stores through getState at the time
 * of the event, so the row does not subscribe to them and renders again for new props, its own
 * hover state or what its hooks and children follow.
 */
import { Badge } from '@renderer/components/display/badge'
import { RelativeTime } from '@renderer/components/display/relative-time'
import { openMenuByKey } from '@renderer/components/overlay/context-menu'
import { useI18n } from '@renderer/components/text/use-i18n'
import { playbackController } from '@renderer/services/playback/playback-controller'
import { useMediaStore } from '@renderer/store/media.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { cn } from '@renderer/utils/cn'
import { formatSecond } from '@renderer/utils/date'
import type { LightMedia } from '@shared/types/records'
import { Calendar, Clock } from 'lucide-react'
import { type KeyboardEvent, memo, useState } from 'react'
import { reportFailure } from '../report-failure'
import { fileTypeLabelMap } from './list-header'
import { NoteStatusLine } from './note-status-line'
import { TooltipsWanted } from './status-icon'

/** Whoever opens the note sees there that its translation failed. */
function acknowledgeTranslation(mediaId: number): void {
  // A note without a translation job has no entry in the map, and then there is nothing to
  // acknowledge.
  const { jobIdByMediaId, actions } = useTranslationStore.getState()
  const jobId = jobIdByMediaId[mediaId]
  if (jobId) actions.acknowledgeJob(jobId)
}

async function openNote(item: LightMedia): Promise<void> {
  acknowledgeTranslation(item.id)
  const { loadMediaToDisplay, refreshMediaFileStatus } = useMediaStore.getState().actions
  // The two calls do not depend on each other and start together. If either fails, one report is
  // made and the other still runs on; the click handler gets a promise that does not reject for
  // them.
  await Promise.all([loadMediaToDisplay(item.id), refreshMediaFileStatus(item.id, item.filePath)]).catch((error) =>
    reportFailure('note_list.open', 'Failed to open note', error),
  )
}

/**
 * memo compares the props by identity, so a row is skipped as long as the list passes the same
 * item object and the same active flag.
 */
export const NoteListItem = memo(function NoteListItem({ item, active }: { item: LightMedia; active: boolean }) {
  const t = useI18n()
  // Turns true when the pointer first enters and never goes back, so the value given to
  // TooltipsWanted changes at most once in the life of a row.
  const [wasHovered, setWasHovered] = useState(false)

  /** A click that opens the note leaves the keys here, where the space bar would only open it again. */
  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    // This comes before the check for the active row, so the menu can be opened by key on the
    // others too.
    openMenuByKey(event)
    // On a row that is not active the space bar keeps its native meaning for a button, a click,
    // and opens the note. On the active row preventDefault holds that click back and playback is
    // toggled instead.
    if (!active || event.key !== ' ') return
    event.preventDefault()
    void playbackController.toggle(item.id)
  }

  // The badge falls back to the name of the kind when the note has no extension, and a length of
  // zero or less reads 0:00. The data-note-id attribute is how the tests find the rows.
  return (
    <div className="px-2 pb-0.5">
      <button
        type="button"
        data-note-id={item.id}
        aria-current={active || undefined}
        className={cn(
          'qm-motion-highlight -outline-offset-2 flex h-17.5 w-full flex-col justify-center gap-0.5 rounded-lg px-2.5 text-left text-muted-foreground text-xs',
          active ? 'bg-primary/10 forced-colors:border' : 'hover:bg-accent data-popup-open:bg-accent',
        )}
        onClick={() => openNote(item)}
        onKeyDown={onKeyDown}
        onPointerEnter={() => setWasHovered(true)}
      >
        <span className="flex w-full items-center justify-between gap-2">
          <span className={cn('truncate font-medium text-sm', active ? 'text-primary' : 'text-foreground')}>
            {item.name}
          </span>
          <Badge variant="outline" size="xs" className="shrink-0 rounded-sm text-[10px] text-muted-foreground">
            {item.ext || t(fileTypeLabelMap[item.fileType])}
          </Badge>
        </span>
        <span className="flex w-full items-center gap-3">
          <span className="flex shrink-0 items-center gap-1 tabular-nums">
            <Clock size={12} className="mx-0.5" />
            {item.fileDuration > 0 ? formatSecond(item.fileDuration) : '0:00'}
          </span>
          <span className="flex min-w-0 items-center gap-1">
            <Calendar size={12} className="shrink-0" />
            <span className="truncate">
              <RelativeTime date={item.updatedAt} />
            </span>
          </span>
        </span>
        <TooltipsWanted value={wasHovered}>
          <NoteStatusLine item={item} />
        </TooltipsWanted>
      </button>
    </div>
  )
})
