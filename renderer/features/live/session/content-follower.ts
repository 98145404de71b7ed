import { ipcAction } from '@renderer/ipc/action'
import { listenManyIPC } from '@renderer/ipc/listen'
import {
  applyRealtimeSessionContentDelta,
  createEmptyRealtimeSessionContentSnapshot,
  type RealtimeSessionContentDelta,
  type RealtimeSessionContentSnapshot,
  shouldAcceptRealtimeSessionReset,
  shouldHydrateRealtimeSessionContentSnapshot,
} from '@shared/live/session-content'
import { IpcMainSendType } from '@shared/types/ipc'
import type { LiveScope } from '@shared/types/live-scope'

const CHANNEL = IpcMainSendType.RealtimeSessionContentDelta

export type ContentChange = Exclude<RealtimeSessionContentDelta, { type: 'reset' }>

/** Without a change, the content takes the place of everything before. */
type ContentListener = (content: RealtimeSessionContentSnapshot, change?: ContentChange) => void

const isUnderWay = ({ sessionId, status }: RealtimeSessionContentSnapshot) =>
  sessionId !== '' && status !== 'closed' && status !== 'error'

/**
 * Keeps a copy of what a live source has to show: the whole of it first, then each change, once. Where nothing is live,
 * the listener hears nothing before the next session. Answers the function that ends it.
 */
export function followContent(scope: LiveScope, listener: ContentListener): () => void {
  let content = createEmptyRealtimeSessionContentSnapshot(scope)
  let hasStopped = false
  /** What came while the first copy was on its way: that may be older. */
  let early: RealtimeSessionContentDelta[] | undefined = []

  function replace(snapshot: RealtimeSessionContentSnapshot): void {
    content = snapshot
    listener(content)
  }

  function take(delta: RealtimeSessionContentDelta): void {
    if (delta.type === 'reset') {
      if (shouldAcceptRealtimeSessionReset(content, delta.snapshot)) replace(delta.snapshot)
    } else if (delta.sessionId === content.sessionId && delta.version > content.version) {
      content = applyRealtimeSessionContentDelta(content, delta)
      listener(content, delta)
    }
  }

  function begin(fetched?: RealtimeSessionContentSnapshot): void {
    const missed = early ?? []
    early = undefined
    if (hasStopped || !fetched || !isUnderWay(fetched)) return
    if (!shouldHydrateRealtimeSessionContentSnapshot(content, fetched)) return
    replace(fetched)
    for (const delta of missed) take(delta)
  }

  const stopListening = listenManyIPC(
    {
      [CHANNEL]: (delta: RealtimeSessionContentDelta) => {
        if (delta.scope !== scope) return
        early?.push(delta)
        take(delta)
      },
    },
    [CHANNEL],
  )
  // Without an answer, it begins with the next session.
  ipcAction.realtimeSessionAuthority.getSnapshot(scope).then(begin, () => begin())
  return () => {
    hasStopped = true
    stopListening()
  }
}
