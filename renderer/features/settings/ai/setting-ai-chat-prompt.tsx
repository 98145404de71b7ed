/*
 * Shows the chat prompts grouped by category and lets the user add, edit, delete or reset them.
 * The store supplies the groups and the category options, and rows report their clicks to the
 * settings component, which remembers the prompt being edited and opens one dialog for both adding
 * and editing. The form has two category fields, one to pick from and one to type into; a switch
 * decides which of them is shown, checked and saved. Rejected store actions end in showFailure.
 */
import {
  type Dependency,
  DependencyType,
  type FieldConfig,
  type FieldConfigItem,
} from '@renderer/components/auto-form/field-config'
import { QmDialogAutoForm } from '@renderer/components/auto-form/qm-dialog-auto-form'
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { useOpening } from '@renderer/components/dialog/use-opening'
import { useI18n } from '@renderer/components/text/use-i18n'
import { PROMPT_SCHEMA } from '@renderer/features/dictation/settings/use-setting-dictation-prompt'
import { useAiChatPromptOptions, useAiPromptStore } from '@renderer/store/ai-prompt.store'
import { showFailure } from '@renderer/utils/show-failure'
import type { AiPrompt } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { Pencil, Plus, RotateCcw, Trash2 } from 'lucide-react'
import { type ReactNode, useEffect, useId, useMemo, useState } from 'react'
import * as z from 'zod'

const { common, confirm: questions } = I18nKey
const texts = I18nKey.settings.prompts
const { form: fields } = texts

const testId = (name: string) => `settings-prompt-${name}`

/**
 * Neither category field is required by its own rule, because the one not in use may stay empty.
 * The refinement then demands the one that the switch selects.
 */
const CHAT_PROMPT_SCHEMA = PROMPT_SCHEMA.extend({
  isNewCategory: z.boolean().optional().describe(fields.isNewCategory),
  category: z.string().max(255).describe(fields.category),
  newCategory: z.string().max(255).describe(fields.category),
}).superRefine((prompt, { addIssue }) => {
  // Blanks count as missing: with the switch on and newCategory set to two spaces, trim leaves ''
  // and the issue lands on newCategory, whatever category holds. The path has to name the field in
  // use, since the other one is hidden and a message there would explain nothing.
  const name = prompt.isNewCategory ? 'newCategory' : 'category'
  if (!prompt[name].trim()) addIssue({ code: 'custom', path: [name], message: fields.categoryPlaceholder })
})

type PromptForm = z.output<typeof CHAT_PROMPT_SCHEMA>

/**
 * Gives each field a defined start value. It is spread before the edited prompt in initialValues,
 * so a prompt overrides the keys it has and the remaining ones, such as the switch, keep these
 * defaults.
 */
const EMPTY: PromptForm = { name: '', content: '', isNewCategory: false, category: '', newCategory: '' }

/**
 * Builds a rule that hides targetField while the predicate holds for the switch's value. That
 * value arrives as unknown, so the predicates go by truthiness and undefined counts as off.
 */
const hides = (targetField: string, when: (isNewCategory: unknown) => boolean): Dependency => ({
  sourceField: 'isNewCategory',
  targetField,
  type: DependencyType.HIDES,
  when,
})
/**
 * The two predicates are opposites, so one category field is hidden at a time: true hides
 * category, false or undefined hides newCategory. The schema's refinement and submit choose by the
 * same switch, and all three must agree, or a hidden field would be checked or saved.
 */
const ONE_CATEGORY_FIELD = [hides('category', Boolean), hides('newCategory', (isNewCategory) => !isNewCategory)]

/** On the line of the category's label. */
const AtRightEdge = ({ children }: { children: ReactNode }) => <div className="z-1 -mb-10 self-end">{children}</div>

/**
 * A function because the categories are known only at run time; the rest of the configuration is
 * fixed.
 */
const fieldConfigWith = (categories: FieldConfigItem['options']): FieldConfig => ({
  name: { inputProps: { placeholder: fields.namePlaceholder, 'data-testid': testId('name-input') } },
  content: {
    fieldType: 'textarea',
    inputProps: {
      placeholder: fields.contentPlaceholder,
      className: 'min-h-40',
      'data-testid': testId('content-input'),
    },
  },
  isNewCategory: {
    fieldType: 'switch',
    inputProps: { 'data-testid': testId('new-category-switch') },
    renderParent: AtRightEdge,
  },
  category: {
    fieldType: 'select',
    options: categories,
    inputProps: { placeholder: fields.categorySelectPlaceholder },
  },
  newCategory: { inputProps: { placeholder: fields.categoryPlaceholder, 'data-testid': testId('new-category-input') } },
})

function PromptRow({ prompt, onEdit, onRemove }: { prompt: AiPrompt; onEdit: () => void; onRemove: () => unknown }) {
  // Both icon buttons point to the name through this id. Their tooltips are the same in each row,
  // so without it a screen reader could not tell whose button it is on.
  const nameId = useId()
  return (
    <li
      data-testid={testId('item')}
      className="qm-motion-highlight flex items-center gap-2 rounded-lg px-3 py-2 hover:bg-accent"
    >
      <div className="min-w-0 flex-1">
        <p id={nameId} data-testid={testId('item-name')} className="truncate font-medium text-sm">
          {prompt.name}
        </p>
        <p className="line-clamp-2 text-muted-foreground text-xs">{prompt.content}</p>
      </div>
      <QmTooltipButton
        size="icon"
        variant="ghost"
        tooltip={common.edit}
        aria-describedby={nameId}
        leftSection={<Pencil size={14} />}
        data-testid={testId('item-edit-button')}
        onClick={onEdit}
      />
      <QmTooltipButton
        size="icon"
        variant="carefulIcon"
        tooltip={common.delete}
        aria-describedby={nameId}
        leftSection={<Trash2 size={14} />}
        data-testid={testId('item-delete-button')}
        onClick={onRemove}
      />
    </li>
  )
}

/** The ready prompts that every chat offers, by category. */
export function SettingAiChatPrompt() {
  const t = useI18n()
  const confirm = useConfirm()
  const { aiPromptOptions, categoryOptions } = useAiChatPromptOptions()
  const { loadList, addPrompt, updatePrompt, removePrompt, resetAiChatPrompts } = useAiPromptStore(
    (store) => store.actions,
  )
  const [isOpen, setOpen] = useState(false)
  const watchOpening = useOpening(isOpen)
  // Undefined means that the dialog adds a new prompt. The value also picks the dialog's title and
  // the store action in submit, and it stays after closing until the next call of open.
  const [edited, setEdited] = useState<AiPrompt>()
  // Keeps the same configuration object across renders until the category options change.
  const fieldConfig = useMemo(() => fieldConfigWith(categoryOptions), [categoryOptions])
  useEffect(() => {
    loadList().catch(showFailure)
  }, [loadList])

  // Called without an argument it clears the prompt of an earlier edit, so the form starts from
  // the empty values. The add button wraps the call in an arrow function, because a bare reference
  // would pass the click event as the prompt.
  function open(prompt?: AiPrompt): void {
    setEdited(prompt)
    setOpen(true)
  }

  // Resolves to true once the prompt is stored, even if the dialog has moved on meanwhile, and to
  // false after a failure. In that case setOpen is not reached, so this function leaves the dialog
  // open with what was typed.
  async function submit({ name, content, isNewCategory, category, newCategory }: PromptForm): Promise<boolean> {
    // Stores just the category in use: with the switch on, category 'Work' and newCategory
    // 'Travel', the prompt gets 'Travel'. The switch itself is not passed on.
    const prompt = { name, content, category: isNewCategory ? newCategory : category }
    // Must be taken before the await, so that the later check concerns the opening this submit
    // came from.
    const isStillOpen = watchOpening()
    try {
      // An edit writes isCommonUse as false whatever the prompt held before; a new prompt is
      // passed without that flag.
      await (edited ? updatePrompt(edited.id, { ...prompt, isCommonUse: false }) : addPrompt(prompt))
      // By now the user may be writing the next one.
      if (isStillOpen()) setOpen(false)
      return true
    } catch (error) {
      showFailure(error)
      return false
    }
  }

  async function remove({ id }: AiPrompt): Promise<void> {
    // Nothing is removed unless the question is answered with yes. The catch sits on the store
    // call, so a failed removal is shown and not left as an unhandled rejection.
    if (await confirm({ ...questions.removeCommon, actionButtonVariant: 'destructive' }))
      await removePrompt(id).catch(showFailure)
  }

  async function reset(): Promise<void> {
    if (await confirm({ ...questions.reset, actionButtonVariant: 'destructive' }))
      await resetAiChatPrompts().catch(showFailure)
  }

  return (
    <div className="space-y-5">
      <div className="flex flex-wrap items-start justify-between gap-x-6 gap-y-3">
        <p className="max-w-prose flex-1 basis-48 text-pretty text-muted-foreground text-xs leading-relaxed">
          {t(texts.desc)}
        </p>
        <div className="flex shrink-0 gap-2">
          <QmButton
            size="sm"
            variant="outline"
            label={common.reset}
            leftSection={<RotateCcw size={14} />}
            data-testid={testId('reset-button')}
            onClick={reset}
          />
          <QmButton
            size="sm"
            label={texts.addPrompt}
            leftSection={<Plus size={14} />}
            data-testid={testId('add-button')}
            onClick={() => open()}
          />
        </div>
      </div>
      {aiPromptOptions.map(({ group, items }) => (
        <section key={group} className="space-y-1">
          <h3 className="px-1 font-semibold text-sm">{group}</h3>
          <ul className="rounded-xl border p-1.5">
            {items.map((prompt) => (
              <PromptRow key={prompt.id} prompt={prompt} onEdit={() => open(prompt)} onRemove={() => remove(prompt)} />
            ))}
          </ul>
        </section>
      ))}
      <QmDialogAutoForm
        opened={isOpen}
        setOpen={setOpen}
        title={edited ? texts.editPrompt : texts.addPrompt}
        formSchema={CHAT_PROMPT_SCHEMA}
        fieldConfig={fieldConfig}
        dependencies={ONE_CATEGORY_FIELD}
        initialValues={{ ...EMPTY, ...edited }}
        onSubmit={submit}
        submitButtonTestId={testId('submit-button')}
      />
    </div>
  )
}
