import { ipcAction } from '@renderer/ipc/action'
import { useListenIPC } from '@renderer/ipc/listen'
import type { RealtimeSessionStatus } from '@shared/realtime/session-content'
import { RunningStatus } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import type { LiveScope } from '@shared/types/live-scope'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { ContentFollower, type ContentReceiver } from './content-follower'

const STATUSES: Partial<Record<RealtimeSessionStatus, RunningStatus>> = {
  running: RunningStatus.Running,
  // Until it has ended, its last words may still come.
  stopping: RunningStatus.Running,
  paused: RunningStatus.Paused,
  error: RunningStatus.Error,
}

export const toRunningStatus = (status: RealtimeSessionStatus): RunningStatus =>
  STATUSES[status] ?? RunningStatus.Closed

interface Projection {
  /** What is being recognised now. */
  latestTranscribe: string
  sessionStatus: RealtimeSessionStatus
  translationConfigKey: string | null
}

const NOTHING: Projection = { latestTranscribe: '', sessionStatus: 'idle', translationConfigKey: null }

/** Mirrors the content of one live source into this window's store, always through the latest callbacks. */
export function useRealtimeSessionProjection({
  scope,
  ...receiver
}: { scope: LiveScope } & ContentReceiver): Projection {
  const [shown, setShown] = useState(NOTHING)
  const latest = useRef<ContentReceiver>(receiver)
  useLayoutEffect(() => {
    latest.current = receiver
  })
  const follower = useRef<ContentFollower>(undefined)

  useEffect(() => {
    const show = (change: Partial<Projection>) => setShown((before) => ({ ...before, ...change }))
    const current = new ContentFollower(() => ({
      ...latest.current,
      setLatestTranscribe(latestTranscribe) {
        show({ latestTranscribe })
        latest.current.setLatestTranscribe?.(latestTranscribe)
      },
      onStatusChange(sessionStatus) {
        show({ sessionStatus })
        latest.current.onStatusChange?.(sessionStatus)
      },
      onPolicyChange(policy) {
        show({ translationConfigKey: policy.configKey })
        latest.current.onPolicyChange?.(policy)
      },
    }))
    follower.current = current
    ipcAction.realtimeSessionAuthority.getSnapshot(scope).then(
      (snapshot) => {
        if (follower.current === current) current.hydrate(snapshot)
      },
      // The next session begins with a whole copy.
      () => {},
    )
    return () => {
      follower.current = undefined
      setShown(NOTHING)
    }
  }, [scope])

  useListenIPC(
    IpcMainSendType.RealtimeSessionContentDelta,
    (delta) => {
      if (delta.scope === scope) follower.current?.follow(delta)
    },
    [scope],
    true,
  )
  return shown
}
