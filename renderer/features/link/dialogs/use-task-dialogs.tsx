/*
 * Keeps which question is open about a link, the download format or the transcription parameters,
 * and returns functions to open them along with the elements to draw. The format question holds
 * the task as it was when opened. The parameter question holds only the id and looks the task up
 * in both stores, so its dialog sees later changes. Closing either one sets its state back to
 * null.
 */
import { useLinkTranscriptionStore } from '@renderer/store/link.store'
import { useLinkTranscriptionHistoryStore } from '@renderer/store/link-history.store'
import type { LinkHistoryTask } from '@shared/link/history'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { useState } from 'react'
import { useEarlierParams } from '../task/use-earlier-params'
import { DialogFor } from './dialog-for'
import { DownloadFormatDialog } from './download-format-dialog'
import { TranscriptionParamsDialog } from './transcription-params-dialog'

interface OpenParams {
  taskId: string
  allowSkipTranscription: boolean
}

/** A task that only the history knows, as far as a question is about it. */
function fromHistory(row: LinkHistoryTask): LinkTranscriptionTask {
  const { id, url, status, retryAttempts, skipTranscription, downloadedFilePath, transcriptId } = row
  const { title, duration, platform } = row
  // Null from the history becomes undefined, while an empty title stays as it is. Below, `||`
  // turns an empty file path or transcript id into undefined as well.
  const facts = { title: title ?? undefined, duration: duration ?? undefined, platform: platform ?? undefined }
  return {
    ...{ id, url, status, retryAttempts, skipTranscription, pendingInitialTranscriptionConfig: false },
    ...{ createdAt: +row.createdAt, updatedAt: +row.updatedAt, recognition: { supported: true, ...facts } },
    ...{ downloadedFilePath: downloadedFilePath || undefined, transcriptId: transcriptId || undefined },
  }
}

/** The two questions that a task may have. Draw `dialogs` beside whatever opens them. */
export function useTaskDialogs() {
  const [formatTask, setFormatTask] = useState<LinkTranscriptionTask | null>(null)
  const [params, setParams] = useState<OpenParams | null>(null)
  const activeTask = useLinkTranscriptionStore((store) => store.activeTasks.find(({ id }) => id === params?.taskId))
  const storedTask = useLinkTranscriptionHistoryStore((store) => store.tasks.find(({ id }) => id === params?.taskId))
  // The active task wins over the history, whose row gives fewer facts. With neither, this is
  // undefined and the parameter dialog gets no subject.
  const paramsTask = activeTask ?? (storedTask && fromHistory(storedTask))
  // While this is undefined the parameter dialog gets no subject, so its form is not filled before
  // the earlier parameters are settled. Null lets it open without any.
  const earlierParams = useEarlierParams(params?.taskId)

  /** Nothing changes about the task until the user has answered. */
  const openParams = (taskId: string, { allowSkipTranscription = true } = {}): void =>
    setParams({ taskId, allowSkipTranscription })

  return {
    openParams,
    /** Whatever the task waits for. Nothing, when it has moved on meanwhile. */
    openQuestionOf(task: LinkTranscriptionTask): void {
      if (task.status === Status.PrepareDownload) setFormatTask(task)
      else if (task.status === Status.PrepareTranscription) openParams(task.id)
    },
    dialogs: (
      <>
        <DialogFor subject={formatTask}>
          {(task, opened) => (
            <DownloadFormatDialog key={task.id} {...{ task, opened }} onClose={() => setFormatTask(null)} />
          )}
        </DialogFor>
        <DialogFor
          subject={
            params && paramsTask && earlierParams !== undefined ? { ...params, earlierParams, task: paramsTask } : null
          }
        >
          {({ task, earlierParams, allowSkipTranscription }, opened) => (
            <TranscriptionParamsDialog
              key={task.id}
              {...{ task, opened, earlierParams, allowSkipTranscription }}
              onClose={() => setParams(null)}
            />
          )}
        </DialogFor>
      </>
    ),
  }
}
