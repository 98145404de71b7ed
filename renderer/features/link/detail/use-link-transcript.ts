import { usePageActiveEffect } from '@renderer/components/layout/page-activity'
import { ipcDB } from '@renderer/ipc/db'
import type { LinkTranscript } from '@shared/link/history'
import { useState } from 'react'
import { useSelectedLink } from '../task/task-info'

const findTranscript = async (taskId: string, transcriptId: string): Promise<LinkTranscript | null> =>
  (transcriptId && (await ipcDB.linkTranscriptionTranscript.getById(transcriptId))) ||
  (await ipcDB.linkTranscriptionTranscript.getByTaskId(taskId)) ||
  null

/**
 * The transcript of the shown link, read anew whenever there may be another. While it is transcribed anew, the task
 * still names the earlier one.
 */
export function useLinkTranscript() {
  const { selectedActiveTask, info } = useSelectedLink()
  const { taskId, transcriptId } = info
  const [loaded, setLoaded] = useState<{ taskId: string; transcript: LinkTranscript | null }>()

  usePageActiveEffect(() => {
    if (!taskId) return
    const run = { hasEnded: false }
    findTranscript(taskId, transcriptId).then(
      (transcript) => run.hasEnded || setLoaded({ taskId, transcript }),
      // What was there before stays, but nothing waits for ever.
      () => run.hasEnded || setLoaded((before) => (before?.taskId === taskId ? before : { taskId, transcript: null })),
    )
    return () => {
      run.hasEnded = true
    }
  }, [taskId, transcriptId, selectedActiveTask?.transcriptionPreviewRefreshToken])

  const isLoaded = loaded !== undefined && loaded.taskId === taskId
  return { transcript: isLoaded ? loaded.transcript : null, isLoading: taskId !== undefined && !isLoaded }
}
