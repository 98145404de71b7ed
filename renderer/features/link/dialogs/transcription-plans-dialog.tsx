/*
 * Shows pasted links in a list on the left and the parameters of one of them on the right, then
 * hands the store a plan for each link. Whether it is open is not a state of its own: it follows
 * from the given ids that are still among the active tasks. Choices and drafts come from
 * `usePlanChoices`, while the values of the link on show are read from its form through a ref.
 * Saving, skipping all and deleting each act on the whole list, and none of them closes the dialog
 * itself.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { StatusButton, type StatusResult } from '@renderer/components/button/status-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import type { FormHandle } from '@renderer/components/form/use-form'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useGradualRows } from '@renderer/components/scroll/use-gradual-rows'
import { useI18n } from '@renderer/components/text/use-i18n'
import { isCustomParams } from '@renderer/features/batch/batch-files'
import { useKeptWhileClosing } from '@renderer/features/notes/detail/close-animation'
import { useModelOptions } from '@renderer/features/transcribe/options/model-options'
import type { TranscribeFormValues } from '@renderer/features/transcribe/values/form-values'
import { noModelText } from '@renderer/services/use-check-model'
import { useLinkTranscriptionActionsSelector, useLinkTranscriptionStore } from '@renderer/store/link.store'
import { sendError, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkInitialTranscriptionPlan, LinkTranscriptionTask } from '@shared/link/task'
import { useRef, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { deleteQuestionOf } from '../task/rules'
import { defaultsOf, runParamsOf } from './link-form'
import { usePlanChoices } from './plan-choices'
import { PlanForm } from './plan-form'
import { PlannedLinkRow } from './planned-link-row'

const { linkTranscription: TEXTS, transcription } = I18nKey
/**
 * One object serves every skipped link, so it must not be changed by anyone who receives it.
 */
const SKIP: LinkInitialTranscriptionPlan = { skipTranscription: true }

/** Asks, for links that have just been pasted, which of them to transcribe, and how. They are read meanwhile. */
export function TranscriptionPlansDialog({ taskIds }: { taskIds: string[] }) {
  const t = useI18n()
  const confirm = useConfirm()
  const { applyInitialTranscriptionPlans, deleteTask } = useLinkTranscriptionActionsSelector()
  // The filter makes a new array each time. `useShallow` compares the tasks in it, so the store
  // causes a new drawing only when one of them was replaced, added or removed.
  const waiting = useLinkTranscriptionStore(
    useShallow((store) => store.activeTasks.filter(({ id }) => taskIds.includes(id))),
  )
  const opened = waiting.length > 0
  // `waiting` is already empty when `opened` turns false, so the rest of the dialog reads `tasks`
  // and not `waiting`.
  const tasks = useKeptWhileClosing(opened, waiting)
  const choices = usePlanChoices(tasks)
  const [shownId, setShownId] = useState<string>()
  // Falls back to the first link before any was pressed, and when the one pressed has left the
  // list. It is undefined only for an empty list.
  const shown = tasks.find(({ id }) => id === shownId) ?? tasks[0]
  const isShownSelected = shown !== undefined && choices.isSelected(shown.id)
  const selected = tasks.filter(({ id }) => choices.isSelected(id))
  const hasAnyModelOptions = useModelOptions(true).availableModelCount > 0
  // Only the rows are drawn from this; the counts, saving and skipping use `tasks`.
  const drawn = useGradualRows(tasks)
  const form = useRef<FormHandle<TranscribeFormValues>>(null)

  // All plans go in one call, keyed by task id: with `a` chosen and `b` not, saving sends
  // parameters for `a` and `SKIP` for `b`. A failed call ends here as a notification, so callers
  // need no handling of their own.
  async function apply(planOf: (task: LinkTranscriptionTask) => LinkInitialTranscriptionPlan) {
    try {
      await applyInitialTranscriptionPlans(Object.fromEntries(tasks.map((task) => [task.id, planOf(task)])))
    } catch {
      sendError(TEXTS.operationErrors.savePlansFailed)
    }
  }

  async function save() {
    if (!hasAnyModelOptions) return void sendWarning(noModelText())
    // Only the form on show can be validated, and only if its link is chosen: the values of a
    // skipped link are not sent.
    if (isShownSelected && form.current?.validate().hasErrors) return
    // The form on show comes first, as it holds what the user sees. The other links use their
    // draft, and one without a draft gets the defaults.
    const valuesOf = (task: LinkTranscriptionTask) =>
      (task.id === shown?.id && form.current?.getValues()) || choices.draftOf(task.id) || defaultsOf(task)
    // `includes` compares objects, which works because `selected` was filtered from the same
    // `tasks` that `apply` goes through.
    await apply((task) =>
      selected.includes(task)
        ? { skipTranscription: false, transcriptionParams: runParamsOf(valuesOf(task), task) }
        : SKIP,
    )
  }

  async function skipAll() {
    const agrees = await confirm({
      title: TEXTS.confirmations.skipAllTranscriptionTitle,
      body: TEXTS.confirmations.skipAllTranscriptionMessage,
      actionButton: TEXTS.batch.skipAllTranscription,
      actionButtonVariant: 'destructive',
    })
    if (agrees) await apply(() => SKIP)
  }

  async function cancelAndDelete() {
    // The question is built from the number of links in `tasks`, and the same array is deleted
    // after the answer, even if the list was redrawn in between. Saying no leaves the dialog open.
    if (!(await confirm(deleteQuestionOf(tasks.length, t)))) return
    await deleteTask(tasks.map(({ id }) => id)).catch(() => sendError(TEXTS.operationErrors.deleteTaskFailed))
  }

  function syncToAll(): StatusResult {
    if (!isShownSelected || !form.current) {
      return { type: 'error', message: TEXTS.operationErrors.syncCurrentToAllFailed }
    }
    choices.changeAll(form.current.getValues())
    return { type: 'success', message: I18nKey.success.operationSuccess }
  }

  const footer = (
    <>
      <QmButton size="md" variant="outline" label={I18nKey.common.cancel} onClick={cancelAndDelete} />
      <QmButton size="md" variant="outline" label={TEXTS.batch.skipAllTranscription} onClick={skipAll} />
      <QmButton size="md" label={I18nKey.common.save} disabled={selected.length === 0} onClick={save} />
    </>
  )

  return (
    <QmModal
      opened={opened}
      onClose={cancelAndDelete}
      size="4xl"
      title={TEXTS.batch.title}
      desc={TEXTS.batch.selectionHint}
      withFooter
      withFooterBorder
      footer={footer}
      contentTestId="link-plans-dialog"
      bodyClassName="flex h-[60vh] overflow-hidden border-t p-0"
    >
      <section className="flex w-90 shrink-0 flex-col gap-2 border-r p-3">
        <header className="flex h-7 items-center gap-1">
          <h3 className="mr-auto font-medium text-sm">
            {t(TEXTS.title)}{' '}
            <span className="text-muted-foreground text-xs tabular-nums">
              {selected.length}/{tasks.length}
            </span>
          </h3>
          {tasks.length > 1 && (
            <>
              <QmButton
                variant="ghost"
                size="compact-xs"
                label={I18nKey.global.actions.selectAll}
                onClick={choices.selectAll}
              />
              <QmButton
                variant="ghost"
                size="compact-xs"
                label={I18nKey.watch.clearSelection}
                onClick={choices.selectNone}
              />
            </>
          )}
        </header>
        <ScrollArea className="min-h-0 flex-1">
          <ul className="flex flex-col gap-0.5">
            {drawn.map((task) => {
              // Undefined for a link without a draft, which then has no badge for custom
              // parameters.
              const draft = choices.draftOf(task.id)
              return (
                <PlannedLinkRow
                  key={task.id}
                  task={task}
                  isShown={task === shown}
                  isSelected={choices.isSelected(task.id)}
                  hasCustomParams={draft !== undefined && isCustomParams(draft)}
                  onToggle={() => choices.toggle(task.id)}
                  onShow={() => {
                    // A press on a row's text does two things: it brings up the parameters and
                    // flips the choice, while the checkbox only flips the choice.
                    setShownId(task.id)
                    choices.toggle(task.id)
                  }}
                />
              )
            })}
          </ul>
        </ScrollArea>
      </section>

      <section className="flex min-w-0 flex-1 flex-col pt-3">
        <header className="flex h-7 shrink-0 items-center justify-between gap-3 px-5">
          <h3 className="font-medium text-sm">{t(transcription.batchTranscribe.parameterConfig)}</h3>
          {isShownSelected && tasks.length > 1 && (
            <StatusButton
              variant="outline"
              size="xs"
              label={TEXTS.batch.syncCurrentToAll}
              tooltip={TEXTS.batch.syncCurrentToAll}
              onClick={syncToAll}
            />
          )}
        </header>
        {shown && (
          <PlanForm
            task={shown}
            isTranscribed={isShownSelected}
            formRef={form}
            draft={choices.draftOf(shown.id)}
            onChange={choices.change}
          />
        )}
      </section>
    </QmModal>
  )
}
