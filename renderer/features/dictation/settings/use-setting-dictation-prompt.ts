/*
 * Lists, writes, deletes and resets the dictation prompts. A change goes to the database first and
 * the runtime store loads its list again afterwards, so the hook keeps no second list that could
 * drift from the stored one. Its own state is whether the dialog is open and which prompt is in
 * it; that prompt decides at submit between an update and an insert.
 */
import type { FieldConfig } from '@renderer/components/auto-form/field-config'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { useOpening } from '@renderer/components/dialog/use-opening'
import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { resetDefaultDictationPrompts } from '@renderer/store/ai/default-prompts'
import { useDictationConfigStore } from '@renderer/store/dictation/dictation-config.store'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import { showFailure } from '@renderer/utils/show-failure'
import type { DictationPrompt } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { useEffect, useState } from 'react'
import * as z from 'zod'

const texts = I18nKey.settings.dictation
const { form: labels } = I18nKey.settings.prompts

/**
 * The pattern asks for one character that is not white space, so "   " is refused although it has
 * a length. The message for too long a text is a function, so it is translated when the check
 * fails and not when the module loads.
 */
const text = (label: string, longest: number) =>
  z
    .string()
    .regex(/\S/, I18nKey.validate.required)
    .max(longest, { error: () => i18nT(I18nKey.validate.tooMax) + longest })
    .describe(label)

/** What every prompt for an AI service has. */
export const PROMPT_SCHEMA = z.object({ name: text(labels.name, 255), content: text(labels.content, 5000) })
type PromptForm = z.output<typeof PROMPT_SCHEMA>

export const PROMPT_FIELDS: FieldConfig = {
  name: { inputProps: { placeholder: texts.form.namePlaceholder } },
  content: {
    fieldType: 'textarea',
    inputProps: { placeholder: texts.form.contentPlaceholder, className: 'min-h-40' },
  },
}

/** The prompts of dictation, and the dialog in which one is written. Every failure is shown. */
export function useSettingDictationPrompt() {
  const confirm = useConfirm()
  const aiPrompts = useDictationRuntimeStore((store) => store.aiPrompts)
  const { loadAiPrompts } = useDictationRuntimeStore((store) => store.actions)
  const [opened, setOpened] = useState(false)
  const watchOpening = useOpening(opened)
  const [editPrompt, setEditPrompt] = useState<DictationPrompt>()

  useEffect(() => {
    loadAiPrompts().catch(showFailure)
  }, [loadAiPrompts])

  function open(prompt?: DictationPrompt): void {
    // Set even when there is no prompt: otherwise adding after an edit would overwrite the prompt
    // edited before.
    setEditPrompt(prompt)
    setOpened(true)
  }

  /** Answers whether the prompt was stored. */
  async function onSubmit({ name, content }: PromptForm): Promise<boolean> {
    // Logs the lengths only; the user's own text stays out of the log.
    OBS_LOGGER.info({
      event: 'dictation.prompt.submit',
      message: 'Submitting dictation prompt',
      context: { isEdit: Boolean(editPrompt) },
      extra: { nameLength: name.length, contentLength: content.length },
    })
    // Taken before the first await, so that it stands for the opening from which this form was
    // sent.
    const isStillOpen = watchOpening()
    try {
      if (editPrompt) await ipcDB.dictationPrompt.update(editPrompt.id, { name, content })
      else await ipcDB.dictationPrompt.addOne({ name, content })
      await loadAiPrompts()
      // By now the user may be writing the next one.
      if (isStillOpen()) setOpened(false)
      return true
    } catch (error) {
      showFailure(error)
      return false
    }
  }

  async function onDelete({ id }: DictationPrompt): Promise<void> {
    if (!(await confirm({ title: texts.aiPromptDelete, actionButtonVariant: 'destructive' }))) return
    // The list is loaded again only after a removal that worked, and the one catch at the end
    // covers both steps.
    await ipcDB.dictationPrompt.removeOne(id).then(loadAiPrompts).catch(showFailure)
  }

  async function onReset(): Promise<void> {
    if (!(await confirm({ title: texts.aiPromptResetConfirm }))) return
    try {
      const prompts = await resetDefaultDictationPrompts()
      // Read from the store here, after the question and the reset, since a value from the last
      // render could be out of date by now.
      const { general, actions } = useDictationConfigStore.getState()
      // A later prompt may get the id of one that has gone.
      if (!prompts.some(({ id }) => id === general.aiPromptId)) actions.updateConfig({ aiPromptId: undefined })
      await loadAiPrompts()
    } catch (error) {
      showFailure(error)
    }
  }

  const defaultValue: PromptForm = { name: editPrompt?.name ?? '', content: editPrompt?.content ?? '' }
  return {
    aiPrompts,
    opened,
    setOpened,
    editPrompt,
    defaultValue,
    // Wrapped, so that a click event handed to onAdd is not taken for a prompt to edit.
    onAdd: () => open(),
    onEdit: open,
    onSubmit,
    onDelete,
    onReset,
  }
}
