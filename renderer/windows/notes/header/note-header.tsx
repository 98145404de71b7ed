/*
 * Draws the bar above a note: the list toggle, the name, the run control, the history, the
 * transcript tools and the export menu. State comes from the stores, and clicks go back through
 * their actions; only the open state of the history is local, while the list toggle is left to the
 * parent. The transcript tools are a component of their own, so a change in what they subscribe to
 * redraws them and not the whole bar.
 */
import { QmTooltipButton, type QmTooltipButtonProps } from '@renderer/components/button/qm-tooltip-button'
import { useAnimationDataSelector } from '@renderer/store/animation.store'
import { useConfigActionsSelector } from '@renderer/store/config.store'
import { useMediaActionsSelector, useMediaStore } from '@renderer/store/media.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { History, Languages, type LucideIcon, PanelLeftClose, PanelLeftOpen, Pencil, Video } from 'lucide-react'
import { useState } from 'react'
import { RunHistoryModal } from '../runs/run-history-modal'
import { SearchSegments } from '../search/search-segments'
import { useTranscriptionUI, useTranslationDisplay } from '../transcript/use-transcription'
import { ExportCaptionModal } from './export-caption-modal'
import { NoteHeaderDropdown } from './note-header-dropdown'
import { RunControl } from './run-control'

const texts = I18nKey.transcription.header

/**
 * A label decides the shape: with one the button is 'xs' with a 14 px icon, without one it is a
 * square icon button with a 16 px icon. The remaining props are spread last, so a caller can
 * override what is set before them, className included. Leaving isOn out also leaves out
 * aria-pressed, which marks a plain button and not a toggle.
 */
function Tool({ icon: Icon, isOn, ...button }: QmTooltipButtonProps & { icon: LucideIcon; isOn?: boolean }) {
  return (
    <QmTooltipButton
      size={button.label ? 'xs' : 'icon'}
      variant="ghost"
      leftSection={<Icon size={button.label ? 14 : 16} />}
      aria-pressed={isOn}
      className={cn(
        button.label && 'px-2',
        isOn && 'bg-primary/10 text-primary hover:bg-primary/15 hover:text-primary',
      )}
      {...button}
    />
  )
}

const Divider = () => <div className="mx-1 h-4 w-px shrink-0 bg-border" />

function TranscriptTools({ mediaId }: { mediaId?: number }) {
  const { isEditing, isVideoFile, isDisplayVideo, translateSegments } = useTranscriptionUI()
  const { toggleEditing } = useMediaActionsSelector()
  const { toggleTranscriptionDisplayMode } = useConfigActionsSelector()
  const { toggleTranslationDisplay } = useTranslationStore((store) => store.actions)
  const translationDisplay = useTranslationDisplay()
  // 0 stands for no current run, so that the lookup below has a key to use.
  const runId = useMediaStore(({ media }) => media?.currentRunHistory?.id ?? 0)
  // A run without an entry counts as 100, that is, as finished. An entry of 40 makes this true and
  // blocks editing. The selector gives a boolean, so a step from 40 to 41 causes no redraw.
  const isInProgress = useTaskStore((tasks) => (tasks.runningTaskProgress[runId] ?? 100) !== 100)
  // An empty translation both disables the toggle and shows it as off, even if the display setting
  // itself is on. The video toggle treats a file without video in the same way.
  const hasTranslation = translateSegments.length > 0
  return (
    <>
      <Tool
        icon={Video}
        tooltip={texts.toggleVideo}
        disabled={!isVideoFile}
        isOn={isVideoFile && isDisplayVideo}
        onClick={() => toggleTranscriptionDisplayMode()}
      />
      <Tool
        icon={Languages}
        tooltip={texts.toggleTranslation}
        disabled={!hasTranslation}
        isOn={hasTranslation && translationDisplay}
        onClick={() => toggleTranslationDisplay()}
      />
      <Divider />
      <Tool
        icon={Pencil}
        label={texts.edit}
        tooltip={texts.editTip}
        disabled={isInProgress}
        isOn={isEditing}
        onClick={() => toggleEditing()}
      />
      <SearchSegments disabled={!isEditing} mediaId={mediaId} />
    </>
  )
}

export function NoteHeader({ onToggleList }: { onToggleList: () => void }) {
  // Id and name are picked one by one, since a selector that built an object would return a new
  // one at each call and look changed each time.
  const mediaId = useMediaStore(({ media }) => media?.id)
  const name = useMediaStore(({ media }) => media?.name)
  // Any state other than 'opened' is shown as closed.
  const isListOpen = useAnimationDataSelector().mediaListState === 'opened'
  // Held here because the modal is keyed by the media id and starts afresh with each note. Opening
  // and closing therefore survive such a remount, and without a media id no modal is drawn.
  const [isHistoryOpen, setIsHistoryOpen] = useState(false)
  return (
    <div className="@container flex h-12 shrink-0 items-center gap-0.5 border-b px-2">
      <Tool
        icon={isListOpen ? PanelLeftClose : PanelLeftOpen}
        tooltip={I18nKey.transcription.list.toggleList}
        aria-expanded={isListOpen}
        onClick={onToggleList}
      />
      <h1 title={name} className="mx-1.5 min-w-0 flex-1 truncate font-semibold text-sm">
        {name}
      </h1>
      <div className="mr-0.5 flex">
        <RunControl />
      </div>
      <Tool icon={History} tooltip={texts.history} onClick={() => setIsHistoryOpen(true)} />
      <Divider />
      <TranscriptTools mediaId={mediaId} />
      <NoteHeaderDropdown />
      <ExportCaptionModal />
      {mediaId && (
        <RunHistoryModal key={mediaId} mediaId={mediaId} opened={isHistoryOpen} close={() => setIsHistoryOpen(false)} />
      )}
    </div>
  )
}
