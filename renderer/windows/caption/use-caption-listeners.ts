import { type CaptionScope, useCaptionStoreActions } from '@renderer/features/live/captions/caption.store'
import { ipcAction } from '@renderer/ipc/action'
import { useListenIPC } from '@renderer/ipc/listen'
import {
  applyRealtimeSessionContentDelta,
  createEmptyRealtimeSessionContentSnapshot,
  type RealtimeSessionContentDelta,
  type RealtimeSessionContentSnapshot,
  shouldHydrateRealtimeSessionContentSnapshot,
} from '@shared/realtime/session-content'
import { IpcMainSendType } from '@shared/types/ipc'
import type { LiveScope } from '@shared/types/live-scope'
import { useEffect, useRef } from 'react'
import { resolveActiveScope, type SnapshotCache } from './active-scope'

const CAPTION_SCOPES: readonly CaptionScope[] = ['app', 'microphone']
const isCaptionScope = (scope: LiveScope): scope is CaptionScope => scope !== 'global'

/** Keeps the store at the content of the session that is to be shown. */
export function useCaptionListeners(): void {
  const { setAuthoritySnapshot, setPreviewLine, clearAuthorityState } = useCaptionStoreActions()
  const cache = useRef<SnapshotCache>({
    app: createEmptyRealtimeSessionContentSnapshot('app'),
    microphone: createEmptyRealtimeSessionContentSnapshot('microphone'),
  })
  const activeScope = useRef<CaptionScope | null>(null)
  /** What came while the first snapshots were on their way. */
  const early = useRef<RealtimeSessionContentDelta[] | null>([])

  function chooseScope(): void {
    const scope = resolveActiveScope(cache.current, activeScope.current)
    activeScope.current = scope
    if (scope) setAuthoritySnapshot(scope, cache.current[scope])
    else clearAuthorityState()
  }

  /** The answer may be older than changes that have overtaken it. */
  function hydrate(scope: CaptionScope, fetched: RealtimeSessionContentSnapshot): void {
    const snapshot = (early.current ?? [])
      .filter(({ sessionId, version }) => sessionId === fetched.sessionId && version > fetched.version)
      .reduce(applyRealtimeSessionContentDelta, fetched)
    if (shouldHydrateRealtimeSessionContentSnapshot(cache.current[scope], snapshot)) cache.current[scope] = snapshot
  }

  useListenIPC(
    IpcMainSendType.RealtimeSessionContentDelta,
    (delta) => {
      const { scope } = delta
      if (!isCaptionScope(scope)) return
      early.current?.push(delta)
      cache.current[scope] = applyRealtimeSessionContentDelta(cache.current[scope], delta)
      if (delta.type !== 'preview') chooseScope()
      else if (scope === activeScope.current) setPreviewLine(delta.previewText)
    },
    [],
    true,
  )

  useEffect(() => {
    let isMounted = true
    Promise.all(CAPTION_SCOPES.map((scope) => ipcAction.realtimeSessionAuthority.getSnapshot(scope)))
      .then((snapshots) => {
        if (!isMounted) return
        for (const [index, scope] of CAPTION_SCOPES.entries()) {
          const fetched = snapshots[index]
          if (fetched) hydrate(scope, fetched)
        }
        chooseScope()
      })
      // Without an answer, the captions begin with the next session.
      .catch(() => {})
      .finally(() => {
        early.current = null
      })
    return () => {
      isMounted = false
    }
  }, [])
}
