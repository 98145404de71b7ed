import type { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { I18nKey } from '@shared/i18n/keys'

const { watch } = I18nKey

type Confirm = ReturnType<typeof useConfirm>

interface Agreement {
  /** Transcripts whose recording is gone are to become notes first. */
  keepsLastWords: boolean
}

async function ask(confirm: Confirm, title: string, lines: string[], keep?: string): Promise<Agreement | undefined> {
  const agreement = { keepsLastWords: keep !== undefined }
  const option = keep !== undefined && {
    label: keep,
    isChecked: true,
    onChange: (isChecked: boolean) => {
      agreement.keepsLastWords = isChecked
    },
  }
  const request = { title, body: lines.join('\n'), option: option || undefined, actionButton: I18nKey.common.delete }
  return (await confirm({ ...request, actionButtonVariant: 'destructive' })) ? agreement : undefined
}

/** Says what goes with a folder. Answers nothing when the user wants it to stay. */
export async function confirmFolderRemoval(confirm: Confirm, watchConfigId: number): Promise<Agreement | undefined> {
  const { transcripts, lastWords, unfinished } = await ipcAction.watch.getLosses({ watchConfigId })
  const counts = [
    [watch.lossTranscripts, transcripts],
    [watch.lossLastWords, lastWords],
    [watch.lossUnfinished, unfinished],
  ] as const
  const losses = counts.flatMap(([text, count]) => (count > 0 ? i18nT(text, { count }) : []))
  const keep = lastWords > 0 ? watch.keepLastWords : undefined
  const agreement = await ask(confirm, watch.confirmDelete, [i18nT(watch.deleteWarning), ...losses], keep)
  // While the user reads this, a recording may be heard and its source deleted.
  return agreement && (keep ? agreement : { keepsLastWords: true })
}

/** The same for one file that is to be ignored. */
export async function confirmTaskRemoval(confirm: Confirm, taskId: number): Promise<Agreement | undefined> {
  const { transcripts, lastWords } = await ipcAction.watch.getLosses({ taskId })
  const loss = lastWords > 0 ? watch.taskLossLastWords : transcripts > 0 ? watch.taskLossTranscript : undefined
  const lines = [watch.deleteTaskIgnoreConfirmDesc, loss].flatMap((text) => (text ? i18nT(text) : []))
  const keep = lastWords > 0 ? watch.keepTaskLastWords : undefined
  const agreement = await ask(confirm, watch.deleteTaskConfirmTitle, lines, keep)
  if (!agreement || keep) return agreement
  // Its source may have been deleted meanwhile, too.
  return { keepsLastWords: (await ipcAction.watch.getLosses({ taskId })).lastWords > 0 }
}
