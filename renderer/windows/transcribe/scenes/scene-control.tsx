/*
 * Lets the user pick a scene preset and open the editor for its values. The table of labels,
 * descriptions and icons is shared with the scene dialog, which takes the preset's name from it.
 * The selector holds no state: the owner passes the current scene, hears of a new one through
 * `onChange`, and decides what the button does.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import type { OptionIcon } from '@renderer/components/picker/combobox-data'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { FILE_SCENE_PRESET_VALUES } from '@shared/constants/transcribe/scenes'
import { I18nKey } from '@shared/i18n/keys'
import type { FileScenePreset } from '@shared/types/whisper'
import {
  BookOpen,
  Film,
  LayoutGrid,
  MessageCircle,
  MessageSquareMore,
  Mic,
  Settings,
  SlidersHorizontal,
  Volume2,
} from 'lucide-react'
import { useMemo } from 'react'

const texts = I18nKey.settings.transcription

/**
 * The record type asks for an entry for each preset, so a new one fails to compile until it has
 * its texts and icon. Texts are kept as translation keys, because the table is built once, before
 * any component knows the language.
 */
export const asrFileSceneOptionKeys: Record<FileScenePreset, { label: string; description: string; icon: OptionIcon }> =
  {
    general: { label: texts.fileSceneGeneral, description: texts.fileSceneGeneralDesc, icon: LayoutGrid },
    dialogue: { label: texts.fileSceneDialogue, description: texts.fileSceneDialogueDesc, icon: MessageCircle },
    speech: { label: texts.fileSceneSpeech, description: texts.fileSceneSpeechDesc, icon: Mic },
    meeting: { label: texts.fileSceneMeeting, description: texts.fileSceneMeetingDesc, icon: MessageSquareMore },
    course: { label: texts.fileSceneCourse, description: texts.fileSceneCourseDesc, icon: BookOpen },
    noisy: { label: texts.fileSceneNoisy, description: texts.fileSceneNoisyDesc, icon: Volume2 },
    media: { label: texts.fileSceneMedia, description: texts.fileSceneMediaDesc, icon: Film },
    custom: { label: texts.fileSceneCustom, description: texts.fileSceneCustomDesc, icon: Settings },
  }

interface FileSceneSelectorControlProps {
  value: FileScenePreset
  onChange: (scene: FileScenePreset) => void
  /**
   * Passed to the button as it is, while the list's own label is fixed here.
   */
  actionTooltip: string
  onActionClick: () => void
  /**
   * Locks the list and the button together.
   */
  disabled?: boolean
  className?: string
}

/** The list of scenes and, in the same frame, the button that opens their values. */
export function FileSceneSelectorControl(props: FileSceneSelectorControlProps) {
  const { value, onChange, actionTooltip, onActionClick, disabled, className } = props
  const t = useI18n()
  // The order comes from `FILE_SCENE_PRESET_VALUES`, not from the table above. `label` must follow
  // the spread, or the raw key would replace the translated text. A new `t` builds the list again.
  // As each value is a preset, the cast in `onChange` below holds.
  const data = useMemo(
    () =>
      FILE_SCENE_PRESET_VALUES.map((scene) => ({
        ...asrFileSceneOptionKeys[scene],
        value: scene,
        label: t(asrFileSceneOptionKeys[scene].label),
      })),
    [t],
  )
  // The frame belongs to this element, so the list drops its own border and shadow. Its height
  // follows from that: `h-8` is 32px at the default root size, less 1px of border above and below,
  // which leaves the 30px of `h-7.5`. The button is tinted while the custom scene is chosen.
  return (
    <div className={cn('flex h-8 items-center rounded-md border border-input bg-background', className)}>
      <QmSelect
        {...{ value, data, disabled }}
        hideLabel
        isMultiline
        label={texts.fileSherpaScene}
        dropdownAlign="end"
        className="min-h-0 flex-1"
        buttonClassName="h-7.5 rounded-r-none border-0 shadow-none"
        contentClassName="w-80 max-w-[calc(100vw-3rem)] **:[[role=listbox]]:max-h-(--available-height)"
        onChange={(scene) => onChange(scene as FileScenePreset)}
      />
      <div className="h-4 w-px bg-border" />
      <QmTooltipButton
        size="icon"
        variant="ghost"
        tooltip={actionTooltip}
        disabled={disabled}
        className={cn('mx-px rounded-sm', value === 'custom' && 'bg-primary/10 text-primary')}
        leftSection={<SlidersHorizontal size={14} />}
        onClick={onActionClick}
      />
    </div>
  )
}
