import { ipcAction } from '@renderer/ipc/action'
import type { Segment } from '@shared/types/segment'
import type { WatchTaskBrief } from '@shared/types/watch'
import { useEffect, useState } from 'react'

const NO_SEGMENTS: Segment[] = []

/** The lists hold no transcripts. A task gets one when it completes, which tells when to read it again. */
export function useTaskTranscript(task?: WatchTaskBrief): { segments: Segment[]; isLoading: boolean } {
  const id = task?.id
  const version = `${id} ${task?.status} ${task?.completedAt}`
  const [read, setRead] = useState<{ version: string; segments: Segment[] }>()
  useEffect(() => {
    if (id === undefined) return setRead(undefined)
    let isCurrent = true
    const show = (segments?: Segment[] | null) =>
      isCurrent && setRead({ version, segments: segments?.filter(({ text }) => text.trim()) ?? NO_SEGMENTS })
    // Without its transcript the rest of the task is still worth showing. The bridge logs the failure.
    ipcAction.watch.taskGet(id).then(
      (row) => show(row?.transcripts),
      () => show(),
    )
    return () => {
      isCurrent = false
    }
  }, [id, version])
  const isRead = read?.version === version
  return { segments: isRead ? read.segments : NO_SEGMENTS, isLoading: id !== undefined && !isRead }
}
