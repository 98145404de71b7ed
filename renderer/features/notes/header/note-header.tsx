/*
 * Draws the bar above an open note: the list toggle, the name, the run controls, the history
 * button, the transcript tools and a dropdown. Stores supply what is shown, and a click mostly
 * goes back to a store action, so the buttons hold no state of their own. Two dialogs hang off the
 * bar in different ways: the export dialog is opened through the window store, while the run
 * history is opened by a disclosure kept in the header component. The bar is a size container,
 * which is what lets labels inside it disappear by its own width and not by that of the window.
 */
import { QmTooltipButton, type QmTooltipButtonProps } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { Translation } from '@renderer/features/translation/note/translation'
import { useAnimationDataSelector } from '@renderer/store/animation.store'
import { useConfigActionsSelector } from '@renderer/store/config.store'
import { useMediaActionsSelector, useMediaStore } from '@renderer/store/media.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { cn } from '@renderer/utils/cn'
import { useDisclosure } from '@renderer/utils/use-disclosure'
import { I18nKey } from '@shared/i18n/keys'
import { FileOutput, History, type LucideIcon, PanelLeftClose, PanelLeftOpen, Pencil, Rows2, Video } from 'lucide-react'
import { useMemo } from 'react'
import { RunHistoryModal } from '../runs/run-history-modal'
import { SearchSegments } from '../search/search-segments'
import { useTranscriptionForHeader, useTranslationDisplay } from '../transcript/use-transcription'
import { ExportCaptionModal } from './export-caption-modal'
import { NoteHeaderDropdown } from './note-header-dropdown'
import { RunControl, RunEnd } from './run-control'

const texts = I18nKey.transcription.header

/**
 * Both `label` and `tooltip` are text keys, and a label also switches the button from icon size to
 * text size. Leaving out `isOn` leaves `aria-pressed` undefined, so a plain action is not
 * announced as a toggle. The remaining properties are spread last and win over those set here: a
 * `className` from a caller would replace the one for the pressed state.
 */
function Tool({ icon: Icon, isOn, label, ...button }: QmTooltipButtonProps & { icon: LucideIcon; isOn?: boolean }) {
  const t = useI18n()
  return (
    <QmTooltipButton
      size={label ? 'xs' : 'icon'}
      variant="ghost"
      label={label}
      leftSection={<Icon size={label ? 14 : 16} />}
      aria-pressed={isOn}
      className={cn(label && 'px-2', isOn && 'bg-primary/10 text-primary hover:bg-primary/15 hover:text-primary')}
      {...button}
    >
      {/* In a narrow header the note's name needs the room. */}
      {label && <span className="@max-3xl:hidden">{t(label)}</span>}
    </QmTooltipButton>
  )
}

const Divider = () => <div className="mx-1 h-4 w-px shrink-0 bg-border" />

function TranscriptTools() {
  // The display mode is a setting and not a part of the note, so it can be on while an audio file
  // is open. That is why the video button tests `isVideoFile` as well before it shows as pressed.
  const { media, segments, translateSegments, isInProgress, isInWaiting, isEditing, isVideoFile, isDisplayVideo } =
    useTranscriptionForHeader()
  const { setExportCaptionModal } = useWindowActionsSelector()
  const { toggleEditing } = useMediaActionsSelector()
  const { toggleTranscriptionDisplayMode } = useConfigActionsSelector()
  const { toggleTranslationDisplay } = useTranslationStore((store) => store.actions)
  const translationDisplay = useTranslationDisplay()
  // The `useMemo` inside this JSX is a hook and must run on every render, so `Translation` cannot
  // move behind a condition as the translation toggle does. It hands over the same array of texts
  // until `segments` itself changes.
  return (
    <>
      <Tool
        icon={Video}
        tooltip={texts.toggleVideo}
        disabled={!isVideoFile}
        isOn={isVideoFile && isDisplayVideo}
        onClick={() => toggleTranscriptionDisplayMode()}
      />
      {translateSegments.length > 0 && (
        <Tool
          icon={Rows2}
          tooltip={texts.toggleTranslation}
          isOn={translationDisplay}
          onClick={() => toggleTranslationDisplay()}
        />
      )}
      <Divider />
      <Tool
        icon={Pencil}
        label={texts.edit}
        tooltip={texts.editTip}
        disabled={isInProgress || isInWaiting}
        isOn={isEditing}
        onClick={() => toggleEditing()}
      />
      <SearchSegments disabled={!isEditing} mediaId={media?.id} />
      <Translation
        original={useMemo(() => segments.map(({ text }) => text), [segments])}
        mediaId={media?.id}
        runHistoryId={media?.currentRunHistoryId}
        disabled={isInProgress || segments.length === 0}
      />
      <Tool
        icon={FileOutput}
        label={I18nKey.transcription.caption.exportBtn}
        tooltip={texts.exportTip}
        disabled={isInProgress || segments.length === 0}
        onClick={() => setExportCaptionModal(true)}
      />
    </>
  )
}

export function NoteHeader({ onToggleList }: { onToggleList: () => void }) {
  // Selecting the id and the name apart keeps the header from rendering again when something else
  // in the note changes, such as its segments.
  const mediaId = useMediaStore(({ media }) => media?.id)
  const name = useMediaStore(({ media }) => media?.name)
  const isListOpen = useAnimationDataSelector().mediaListState === 'opened'
  // The modal is keyed by note, so another note gets a fresh one with no state left from the last.
  // Whether it is open is kept out here and outlives that change.
  const history = useDisclosure()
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
        <RunEnd />
      </div>
      <Tool icon={History} tooltip={texts.history} onClick={history.open} />
      <Divider />
      <TranscriptTools />
      <NoteHeaderDropdown />
      <ExportCaptionModal />
      {mediaId && <RunHistoryModal key={mediaId} mediaId={mediaId} opened={history.opened} close={history.close} />}
    </div>
  )
}
