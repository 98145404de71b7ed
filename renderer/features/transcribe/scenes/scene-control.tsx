/*
 * Shows the file scenes as a select joined to a settings button. The table of scenes holds text
 * keys and icons; the control translates the labels, turns the table into select data and reports
 * picks and button clicks through separate callbacks. It keeps no state, so the shown scene
 * changes only when the owner passes another value.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import type { OptionIcon } from '@renderer/components/picker/combobox-data'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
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

/** How the scenes are shown, in the order of the list. */
export type SceneOptions<Scene extends string> = Record<Scene, { label: string; description: string; icon: OptionIcon }>

/**
 * The Record type demands an entry for each preset, so a new preset does not compile until it is
 * described here. Object.entries keeps the order of these keys, which makes moving an entry a
 * change to the visible list. Labels and descriptions are text keys, not finished texts.
 */
export const asrFileSceneOptionKeys: SceneOptions<FileScenePreset> = {
  general: { label: texts.fileSceneGeneral, description: texts.fileSceneGeneralDesc, icon: LayoutGrid },
  dialogue: { label: texts.fileSceneDialogue, description: texts.fileSceneDialogueDesc, icon: MessageCircle },
  speech: { label: texts.fileSceneSpeech, description: texts.fileSceneSpeechDesc, icon: Mic },
  meeting: { label: texts.fileSceneMeeting, description: texts.fileSceneMeetingDesc, icon: MessageSquareMore },
  course: { label: texts.fileSceneCourse, description: texts.fileSceneCourseDesc, icon: BookOpen },
  noisy: { label: texts.fileSceneNoisy, description: texts.fileSceneNoisyDesc, icon: Volume2 },
  media: { label: texts.fileSceneMedia, description: texts.fileSceneMediaDesc, icon: Film },
  custom: { label: texts.fileSceneCustom, description: texts.fileSceneCustomDesc, icon: Settings },
}

/**
 * Generic over the scene names, so that value, options and onChange have to agree on the same set.
 */
interface SceneSelectorControlProps<Scene extends string> {
  label: string
  options: SceneOptions<Scene>
  value: Scene
  onChange: (scene: Scene) => void
  /**
   * Given by the owner because the button's meaning depends on the scene and on whether it may be
   * edited.
   */
  actionTooltip: string
  /**
   * Separate from onChange: opening the values does not pick a scene.
   */
  onActionClick: () => void
  /**
   * Applies to the list and to the button alike.
   */
  disabled?: boolean
  dropdownAlign?: 'start' | 'center' | 'end'
  className?: string
}

/** The list of scenes and, in the same frame, the button that opens their values. */
export function SceneSelectorControl<Scene extends string>(props: SceneSelectorControlProps<Scene>) {
  const { label, options, value, onChange, actionTooltip, onActionClick, disabled, className } = props
  const t = useI18n()
  // value and label come after the spread, so the translated label replaces the key that the
  // option carries. The description is passed on as the key it was.
  const data = useMemo(
    () =>
      Object.entries<SceneOptions<Scene>[Scene]>(options).map(([scene, option]) => ({
        ...option,
        value: scene,
        label: t(option.label),
      })),
    [options, t],
  )
  // The outer box draws the one border, which is why the select gives up its own border, shadow
  // and right-hand rounding. The cast in onChange holds because the select's values are the keys
  // of options. The button is tinted while the scene is 'custom', a sign that the values behind it
  // are the user's own.
  return (
    <div className={cn('flex h-8 items-center rounded-md border border-input bg-background', className)}>
      <QmSelect
        {...{ label, value, data, disabled }}
        hideLabel
        isMultiline
        dropdownAlign={props.dropdownAlign ?? 'end'}
        className="min-h-0 flex-1"
        buttonClassName="h-7.5 rounded-r-none border-0 shadow-none"
        contentClassName="w-80 max-w-[calc(100vw-3rem)] **:[[role=listbox]]:max-h-(--available-height)"
        onChange={(scene) => onChange(scene as Scene)}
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
