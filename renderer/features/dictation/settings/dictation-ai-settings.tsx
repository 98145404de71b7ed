/*
 * Lets the user choose the AI service and the prompt for rewriting dictated text, and manage the
 * prompts themselves. Both choices live in the dictation config and are written there on each
 * click. The prompt list and the dialog state come from one call of `useSettingDictationPrompt`,
 * whose results are handed down, so list, notice and form work on the same data. A missing id has
 * a meaning in both cases: the official service, or direct transcription.
 */
import { QmDialogAutoForm } from '@renderer/components/auto-form/qm-dialog-auto-form'
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { ControlFrame } from '@renderer/components/frame/control-frame'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { useI18n } from '@renderer/components/text/use-i18n'
import { AiServiceSelect, OFFICIAL_SERVICE_ID } from '@renderer/features/ai/input/ai-service-select'
import { useAiServiceStore } from '@renderer/store/ai-service.store'
import {
  useDictationConfigActionsSelector,
  useDictationConfigDataSelector,
} from '@renderer/store/dictation/dictation-config.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { cn } from '@renderer/utils/cn'
import type { DictationPrompt } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { SettingTabType } from '@shared/types/enums'
import { Bot, Pencil, Plus, RotateCcw, Sparkles, Trash2, TriangleAlert } from 'lucide-react'
import { useId } from 'react'
import { DIRECT_TRANSCRIPTION_PROMPT_ID } from '../ai/ai-dictation-processor'
import { StatusRow } from './status'
import { PROMPT_FIELDS, PROMPT_SCHEMA, useSettingDictationPrompt } from './use-setting-dictation-prompt'

/**
 * These are keys, not finished texts. Plain elements have to pass them through `t`, while the
 * shared buttons and controls take the key itself.
 */
const texts = I18nKey.settings.dictation

/** These ask nothing of an AI service, whatever they say. */
const isDirectTranscription = ({ id, content }: DictationPrompt) =>
  id === DIRECT_TRANSCRIPTION_PROMPT_ID || !content.trim()

/**
 * The list passes these handlers on to every row. What `onDelete` returns is ignored, so it may be
 * asynchronous.
 */
interface ItemProps {
  prompt: DictationPrompt
  onEdit: (prompt: DictationPrompt) => void
  onDelete: (prompt: DictationPrompt) => unknown
}

/**
 * A row that is clickable as a whole without nesting buttons, which HTML forbids. An empty button
 * covers the row and makes the choice; the text above it ignores the pointer, so clicks fall
 * through. The edit and delete buttons sit in a `relative` box later in the markup, which puts
 * them on top of the cover. Another control added to the row needs the same, or the cover takes
 * its clicks.
 */
function DictationPromptItem({ prompt, onEdit, onDelete }: ItemProps) {
  const t = useI18n()
  // Edit and delete carry the same label in every row; pointing them at the name tells a screen
  // reader which prompt they act on.
  const nameId = useId()
  const { config } = useDictationConfigDataSelector()
  const { updateConfig } = useDictationConfigActionsSelector()
  // No stored choice counts as direct transcription: with `aiPromptId` undefined, the row with
  // that id is the highlighted one.
  const isChosen = (config.aiPromptId ?? DIRECT_TRANSCRIPTION_PROMPT_ID) === prompt.id
  // Also true for a prompt with an id of its own whose content is only spaces. Such a row shows
  // the fixed description and offers neither edit nor delete.
  const isDirect = isDirectTranscription(prompt)
  return (
    <li
      className={cn(
        'qm-motion-highlight relative flex min-h-12 items-center gap-2 rounded-lg px-3 py-2',
        isChosen ? 'bg-primary/10' : 'hover:bg-accent',
      )}
    >
      <button
        type="button"
        aria-label={prompt.name}
        aria-pressed={isChosen}
        className="absolute inset-0 rounded-lg"
        onClick={() => updateConfig({ aiPromptId: prompt.id })}
      />
      <div className="pointer-events-none min-w-0 flex-1">
        <p className={cn('flex items-center gap-2 font-medium text-sm', isChosen && 'text-primary')}>
          <span id={nameId} className="truncate">
            {prompt.name}
          </span>
          {isChosen && <span className="size-1.5 shrink-0 rounded-full bg-primary" />}
        </p>
        <p className="truncate text-muted-foreground text-xs">
          {isDirect ? t(texts.directTranscription) : prompt.content}
        </p>
      </div>
      {isDirect ? (
        <span className="pointer-events-none relative text-muted-foreground text-xs">{t(texts.cannotEdit)}</span>
      ) : (
        <div className="relative flex shrink-0 gap-1">
          <QmTooltipButton
            size="icon"
            variant="ghost"
            tooltip={I18nKey.common.edit}
            aria-describedby={nameId}
            leftSection={<Pencil size={14} />}
            onClick={() => onEdit(prompt)}
          />
          <QmTooltipButton
            size="icon"
            variant="carefulIcon"
            tooltip={I18nKey.common.delete}
            aria-describedby={nameId}
            leftSection={<Trash2 size={14} />}
            onClick={() => onDelete(prompt)}
          />
        </div>
      )}
    </li>
  )
}

/**
 * The handlers of a row without its prompt, which the list fills in for each one.
 */
interface ListProps extends Omit<ItemProps, 'prompt'> {
  aiPrompts: DictationPrompt[]
  onReset: () => unknown
}

/**
 * `actions` gathers the row handlers, so one added to `ItemProps` reaches the rows with no change
 * here. With no prompts the placeholder appears, the empty `ul` hides itself through
 * `empty:hidden`, and the reset button stays within reach.
 */
function DictationPromptList({ aiPrompts, onReset, ...actions }: ListProps) {
  const t = useI18n()
  return (
    <div className="space-y-2">
      <p className="font-medium text-sm">{t(texts.aiPrompt)}</p>
      {aiPrompts.length === 0 && (
        <DialogEmptyState
          className="rounded-lg border border-dashed py-6"
          icon={<Sparkles size={24} />}
          title={t(texts.aiPromptEmpty)}
          description={t(texts.aiPromptEmptyDesc)}
        />
      )}
      <ul className="space-y-0.5 empty:hidden">
        {aiPrompts.map((prompt) => (
          <DictationPromptItem key={prompt.id} prompt={prompt} {...actions} />
        ))}
      </ul>
      <div className="flex justify-end">
        <QmTooltipButton
          size="sm"
          variant="outline"
          label={texts.aiPromptReset}
          tooltip={texts.aiPromptResetConfirm}
          leftSection={<RotateCcw size={14} />}
          onClick={onReset}
        />
      </div>
    </div>
  )
}

/** The chosen prompt is sent to nobody: the built-in service takes none from dictation, and an old choice may have gone. */
function UnusedPromptNotice({ aiPrompts }: { aiPrompts: DictationPrompt[] }) {
  const { config } = useDictationConfigDataSelector()
  const aiServices = useAiServiceStore((store) => store.aiServices)
  const { openSettingModal } = useWindowActionsSelector()
  // Undefined when nothing is stored or the stored id is no longer in the list; there is then no
  // prompt to warn about.
  const chosen = aiPrompts.find(({ id }) => id === config.aiPromptId)
  // Shows up only for a prompt that needs a service while the chosen service is not in the store.
  // With service 3 stored and present it stays away; once 3 is removed, or with `aiServiceId`
  // undefined, no entry matches and the notice appears.
  if (!chosen || isDirectTranscription(chosen) || aiServices.some(({ id }) => id === config.aiServiceId)) return null
  return (
    <StatusRow tone="warning" icon={<TriangleAlert size={16} className="shrink-0" />} text={texts.aiPromptUnused}>
      <QmButton
        size="xs"
        variant="secondary"
        label={I18nKey.settings.aiService.title}
        onClick={() => openSettingModal(SettingTabType.AiService)}
      />
    </StatusRow>
  )
}

/** What becomes of a dictated text before it is typed. */
export function DictationAISettings() {
  const t = useI18n()
  const { config } = useDictationConfigDataSelector()
  const { updateConfig } = useDictationConfigActionsSelector()
  // Adding and editing share one dialog: `editPrompt` picks the title and `defaultValue` fills the
  // form.
  const prompts = useSettingDictationPrompt()
  // The select deals in strings, the config in numbers: "7" is stored as 7. The official service
  // is stored as undefined, and the fallback in `value` below turns that back into its id, so the
  // two places have to change together.
  const chooseService = async (id: string) =>
    updateConfig({ aiServiceId: id === OFFICIAL_SERVICE_ID ? undefined : Number(id) })

  return (
    <SettingSection
      header={
        <div className="flex items-center justify-between">
          <h3 className="font-semibold text-sm">{t(texts.aiSettings)}</h3>
          <QmButton
            size="sm"
            variant="ghost"
            label={texts.aiPromptAdd}
            leftSection={<Plus size={14} />}
            onClick={prompts.onAdd}
          />
        </div>
      }
    >
      <ControlFrame label={texts.aiService}>
        {() => (
          <AiServiceSelect
            label={texts.aiService}
            className="ml-auto w-56"
            value={String(config.aiServiceId ?? OFFICIAL_SERVICE_ID)}
            onChange={chooseService}
          />
        )}
      </ControlFrame>
      <p className="flex gap-2.5 rounded-lg bg-muted px-3 py-2.5 text-muted-foreground text-xs leading-relaxed">
        <Bot size={16} className="shrink-0" />
        {t(texts.aiModeDesc)}
      </p>
      <UnusedPromptNotice aiPrompts={prompts.aiPrompts} />
      <DictationPromptList
        aiPrompts={prompts.aiPrompts}
        onEdit={prompts.onEdit}
        onDelete={prompts.onDelete}
        onReset={prompts.onReset}
      />
      <QmDialogAutoForm
        opened={prompts.opened}
        setOpen={prompts.setOpened}
        title={prompts.editPrompt ? texts.aiPromptEdit : texts.aiPromptAddTitle}
        formSchema={PROMPT_SCHEMA}
        fieldConfig={PROMPT_FIELDS}
        initialValues={prompts.defaultValue}
        onSubmit={prompts.onSubmit}
      />
    </SettingSection>
  )
}
