import { useLinkTranscriptionHistoryStore } from '@renderer/store/link-history.store'
import type { TranscribeParams } from '@shared/types/whisper'
import { useEffect, useState } from 'react'

/**
 * With what the link was transcribed last: null when it never was, and undefined until that is known. The list of links
 * does not hold it.
 */
export function useEarlierParams(taskId?: string, transcriptId?: string | null): TranscribeParams | null | undefined {
  const transcript = `${taskId} ${transcriptId}`
  const [found, setFound] = useState<{ transcript: string; params: TranscribeParams | null }>()
  useEffect(() => {
    let isCurrent = true
    const { getTask } = useLinkTranscriptionHistoryStore.getState().actions
    if (taskId) {
      void getTask(taskId).then((row) => {
        if (isCurrent) setFound({ transcript, params: row?.transcriptionParamsSnapshot ?? null })
      })
    }
    return () => {
      isCurrent = false
      // It may be transcribed with others before anybody asks again.
      setFound(undefined)
    }
  }, [taskId, transcript])
  return found?.transcript === transcript ? found.params : undefined
}
