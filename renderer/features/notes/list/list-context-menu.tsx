/*
 * Gives the rows of the note list one shared context menu. When it opens, the handler finds the
 * pressed row by its `data-note-id`, and the id kept in state selects the note from the store, so
 * the items follow changes to that note. The items combine the file status, running tasks and
 * detection state to decide what is enabled. Their commands, apart from rebinding, go through
 * `attempt`, which sends a rejected promise to the failure report. The speaker dialog sits beside
 * the menu, not in it, so that it can stay open after the menu has closed.
 */
import { usePrompt } from '@renderer/components/dialog/prompt-dialog-provider'
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuSub,
  ContextMenuSubTrigger,
  ContextMenuTrigger,
} from '@renderer/components/overlay/context-menu'
import { DropdownMenuGroup, DropdownMenuLabel } from '@renderer/components/overlay/dropdown-menu'
import { hasFocusMovedOn } from '@renderer/components/overlay/final-focus'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { spaceDisplayName } from '@renderer/features/spaces/space-name'
import {
  useNoteSpeakerDiarization,
  useNoteSpeakerDiarizationStatus,
} from '@renderer/features/tasks/use-note-speaker-diarization'
import { useLanguageDetectingSelector, useMediaFileStatusSelector, useMediaStore } from '@renderer/store/media.store'
import { useSpaceDataSelector } from '@renderer/store/space.store'
import { taskStateOfMedia, useTaskStore } from '@renderer/store/tasks.store'
import { showInFolder } from '@renderer/utils/show-in-folder'
import { I18nKey } from '@shared/i18n/keys'
import type { LightMedia } from '@shared/types/records'
import { FolderInput, FolderOpen, Languages, Link, type LucideIcon, Pencil, Trash2, Users } from 'lucide-react'
import { type ReactElement, useRef, useState } from 'react'
import { detectNoteLanguage } from '../language/detect-language'
import { useLanguageLabel } from '../language/use-language-label'
import { useMediaFileRebind } from '../media-file/use-media-file-rebind'
import { reportFailure } from '../report-failure'
import { SpeakerDiarizationDownloadDialog } from '../speaker-diarization-download-dialog'
import { deleteNote, deleteNoteWithFile, moveNoteToSpace, renameNote } from './note-commands'

const { common, settings, space: spaceTexts, transcription } = I18nKey

/** `what` completes "Failed to…" in the log. */
const attempt = (what: string, work: () => Promise<unknown>) => () =>
  work().catch((error) => reportFailure('note_menu.action', `[LIST_CONTEXT_MENU] Failed to ${what}:`, error))

interface ItemProps {
  icon: LucideIcon
  label: string
  disabled?: boolean
  isDestructive?: boolean
  onClick: () => unknown
}

/**
 * `label` is a text key that is translated here. `disabled` and `onClick` pass through to the menu
 * item with the spread.
 */
function Item({ icon: Icon, label, isDestructive, ...item }: ItemProps) {
  const t = useI18n()
  return (
    <ContextMenuItem {...item} className={isDestructive ? 'text-destructive data-highlighted:text-destructive' : ''}>
      <Icon size={14} />
      {t(label)}
    </ContextMenuItem>
  )
}

function MoveToSpace({ media }: { media: LightMedia }) {
  const t = useI18n()
  const { spaces, currentSpaceId } = useSpaceDataSelector()
  const others = spaces.filter(({ id }) => id !== currentSpaceId)
  // The separator belongs to this component, so with no other space to move to, the line
  // disappears along with the submenu.
  if (others.length === 0) return null
  return (
    <>
      <ContextMenuSeparator />
      <ContextMenuSub>
        <ContextMenuSubTrigger>
          <FolderInput size={14} />
          {t(spaceTexts.actions.moveToSpace)}
        </ContextMenuSubTrigger>
        <ContextMenuContent className="max-w-56">
          {others.map((space) => (
            <ContextMenuItem
              key={space.id}
              onClick={attempt('move media to space', () => moveNoteToSpace(media, space))}
            >
              <span className="truncate">{spaceDisplayName(space, t)}</span>
            </ContextMenuItem>
          ))}
        </ContextMenuContent>
      </ContextMenuSub>
    </>
  )
}

function Items({
  media,
  diarization,
}: {
  media: LightMedia
  diarization: ReturnType<typeof useNoteSpeakerDiarization>
}) {
  const t = useI18n()
  const prompt = usePrompt()
  const labelOf = useLanguageLabel()
  // Only a definite `false` counts as missing. Before the file has been looked up the status is
  // undefined, and the file items stay enabled.
  const isFileMissing = useMediaFileStatusSelector(media.id, media.filePath)?.exists === false
  const { onRebindFile } = useMediaFileRebind({ media, isFileMissing })
  // The selector reduces the task to a boolean, so progress within a task does not render the
  // items again.
  const hasTask = useTaskStore((tasks) => taskStateOfMedia(media.id, tasks) !== undefined)
  const isDetecting = useLanguageDetectingSelector(media.id)
  const { isCompleted } = useNoteSpeakerDiarizationStatus(media.currentRunHistoryId)
  // Either sign is enough: a completed status for the current run, or a count stored with it. A
  // count of 0 is a number too, and so also turns the label into the one for a rerun.
  const hasSpeakers = isCompleted || typeof media.currentRunHistory?.speakerCount === 'number'
  const analysis = t(transcription.header.advancedProcessingGroup)

  // Rebinding stays enabled when the file is missing, unlike revealing the file or detecting the
  // language, which need it. A task on the note blocks rebinding, detection and both ways to
  // delete, but neither renaming nor moving.
  return (
    <>
      <Item
        icon={FolderOpen}
        label={common.viewTheFile}
        disabled={isFileMissing}
        onClick={attempt('reveal the file', () => showInFolder(media.filePath, true))}
      />
      <ContextMenuSeparator />
      <Item icon={Pencil} label={common.rename} onClick={attempt('rename', () => renameNote(media, prompt))} />
      <Item icon={Link} label={common.rebindFile} disabled={hasTask} onClick={onRebindFile} />
      <MoveToSpace media={media} />
      <ContextMenuSeparator />
      <DropdownMenuGroup aria-label={analysis}>
        <DropdownMenuLabel className="font-medium text-muted-foreground text-xs">{analysis}</DropdownMenuLabel>
        <Item
          icon={Languages}
          label={common.detectLanguage}
          disabled={isDetecting || hasTask || isFileMissing}
          onClick={attempt('detect language', () => detectNoteLanguage(media, labelOf))}
        />
        {CONFIG.isDev && (
          <Item
            icon={Users}
            label={settings.transcription[hasSpeakers ? 'speakerDiarizationRerun' : 'speakerDiarization']}
            disabled={diarization.isBusy || isFileMissing || !media.currentRunHistory?.isFinished}
            onClick={attempt('start speaker diarization', diarization.onSpeakerDiarization)}
          />
        )}
      </DropdownMenuGroup>
      <ContextMenuSeparator />
      <Item
        isDestructive
        icon={Trash2}
        label={common.delete}
        disabled={hasTask}
        onClick={attempt('delete', () => deleteNote(media))}
      />
      <Item
        isDestructive
        icon={Trash2}
        label={common.deleteWithFile}
        disabled={hasTask}
        onClick={attempt('delete with file', () => deleteNoteWithFile(media))}
      />
    </>
  )
}

/** One menu serves all the rows inside it: a menu for each would make every keystroke in the search box slow. */
export function ListContextMenu({ children }: { children: ReactElement }) {
  // Closing the menu does not clear the id. The note therefore stays selected for the speaker
  // dialog, which may still be open by then.
  const [mediaId, setMediaId] = useState<number>()
  // Looked up by id instead of keeping the object, so a rename shows up at once. When the note
  // leaves the list this becomes undefined, and the items are no longer rendered.
  const media = useMediaStore((store) => (mediaId ? store.mediaList.find(({ id }) => id === mediaId) : undefined))
  // Called here and not in `Items`, because its dialog state has to survive the closing of the
  // menu.
  const diarization = useNoteSpeakerDiarization(media)
  // The row that was pressed, kept for two uses: it carries the open mark, and it gets the focus
  // back on closing unless the focus has already moved elsewhere.
  const row = useRef<HTMLElement>(null)

  function onOpenChange(opens: boolean, details: { event: Event; cancel(): void }) {
    // Comes before the test of `opens`, so the mark is removed on closing and also when the menu
    // moves directly from one row to another.
    row.current?.removeAttribute('data-popup-open')
    if (!opens) return
    // The event may come from an icon or text inside the row, so the search climbs from there. It
    // must happen at this moment, since the trigger is the whole list and does not know its rows.
    row.current = (details.event.target as Element).closest('[data-note-id]')
    const { mediaList, actions } = useMediaStore.getState()
    // A press outside the rows finds no element, and `Number(undefined)` is NaN, which equals no
    // id. The opening is then cancelled, so no empty menu appears.
    const pressedId = Number(row.current?.dataset.noteId)
    const pressed = mediaList.find(({ id }) => id === pressedId)
    if (!pressed) return details.cancel()
    // Set by hand, as the library would mark only its trigger, which here is the whole list.
    row.current?.setAttribute('data-popup-open', '')
    setMediaId(pressed.id)
    // Not awaited: the menu opens with the last known status, and the items that need the file
    // change when the answer reaches the store. `attempt` only returns a function, hence the
    // second pair of parentheses.
    void attempt('look for the file', () => actions.refreshMediaFileStatus(pressed.id, pressed.filePath))()
  }

  return (
    <>
      <ContextMenu onOpenChange={onOpenChange}>
        <ContextMenuTrigger render={children} />
        <ContextMenuContent
          aria-label={media?.name}
          finalFocus={() => !hasFocusMovedOn() && row.current}
          className="min-w-52"
        >
          {media && <Items media={media} diarization={diarization} />}
        </ContextMenuContent>
      </ContextMenu>
      <SpeakerDiarizationDownloadDialog
        open={diarization.downloadDialogOpen}
        onOpenChange={diarization.onDownloadDialogOpenChange}
      />
    </>
  )
}
