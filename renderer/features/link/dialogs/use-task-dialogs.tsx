import { useLinkTranscriptionStore } from '@renderer/store/link.store'
import { useLinkTranscriptionHistoryStore } from '@renderer/store/link-history.store'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { useState } from 'react'
import { awaitsTranscriptionParams } from '../task/rules'
import { DialogFor } from './dialog-for'
import { DownloadFormatDialog } from './download-format-dialog'
import { TranscriptionParamsDialog } from './transcription-params-dialog'

interface OpenParams {
  taskId: string
  allowSkipTranscription: boolean
}

/** The two questions that an active task may have. Draw `dialogs` beside whatever opens them. */
export function useTaskDialogs() {
  const [formatTask, setFormatTask] = useState<LinkTranscriptionTask | null>(null)
  const [params, setParams] = useState<OpenParams | null>(null)
  const paramsTask = useLinkTranscriptionStore((store) => store.activeTasks.find(({ id }) => id === params?.taskId))
  const earlierParams = useLinkTranscriptionHistoryStore(
    (store) => store.tasks.find(({ id }) => id === params?.taskId)?.transcriptionParamsSnapshot,
  )

  /** Answers whether the task is ready for that choice. */
  function openParams(taskId: string, { allowSkipTranscription = true } = {}): boolean {
    const isReady = awaitsTranscriptionParams(useLinkTranscriptionStore.getState().actions.getTask(taskId))
    if (isReady) setParams({ taskId, allowSkipTranscription })
    return isReady
  }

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
        <DialogFor subject={params && paramsTask && { ...params, task: paramsTask }}>
          {({ task, allowSkipTranscription }, opened) => (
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
