import { ipcAction } from '@renderer/ipc/action'
import type { Segment } from '@shared/types/segment'
import type { WatchTask, WatchTaskBrief } from '@shared/types/watch'
import { useEffect, useState } from 'react'

const NO_SEGMENTS: Segment[] = []

/** The lists hold no transcripts. A task gets one when it completes, which tells when to read it again. */
export function useTaskTranscript(task?: WatchTaskBrief) {
  const id = task?.id
  const version = `${id} ${task?.status} ${task?.completedAt}`
  const [read, setRead] = useState<{ version: string; segments: Segment[]; heardWith?: WatchTask['heardWith'] }>()
  useEffect(() => {
    if (id === undefined) return setRead(undefined)
    let isCurrent = true
    const show = (row?: WatchTask | null) => {
      const segments = row?.transcripts?.filter(({ text }) => text.trim()) ?? NO_SEGMENTS
      if (isCurrent) setRead({ version, segments, heardWith: row?.heardWith })
    }
    // Without its transcript the rest of the task is still worth showing. The bridge logs the failure.
    ipcAction.watch.taskGet(id).then(show, () => show())
    return () => {
      isCurrent = false
    }
  }, [id, version])
  const shown = read?.version === version ? read : undefined
  return { segments: NO_SEGMENTS, ...shown, isLoading: id !== undefined && !shown }
}
