/*
 * Follows the app and microphone sessions and puts one of them in the caption store. Both
 * followers write to one cache, after which the scope is chosen again and its whole snapshot
 * stored. A preview skips that choice and changes just the preview line, and only if its scope is
 * on screen.
 */
import { type CaptionScope, useCaptionStoreActions } from '@renderer/features/live/captions/caption.store'
import { followContent } from '@renderer/features/live/session/content-follower'
import { createEmptyRealtimeSessionContentSnapshot } from '@shared/live/session-content'
import { useEffect } from 'react'
import { resolveActiveScope, type SnapshotCache } from './active-scope'

const CAPTION_SCOPES: readonly CaptionScope[] = ['app', 'microphone']

/** Keeps the store at the content of the session that is to be shown. */
export function useCaptionListeners(): void {
  const { setAuthoritySnapshot, setPreviewLine, clearAuthorityState } = useCaptionStoreActions()

  useEffect(() => {
    const cache: SnapshotCache = {
      app: createEmptyRealtimeSessionContentSnapshot('app'),
      microphone: createEmptyRealtimeSessionContentSnapshot('microphone'),
    }
    // Kept between choices to settle ties: with both sessions running, the one shown stays.
    let activeScope: CaptionScope | null = null

    function chooseScope(): void {
      activeScope = resolveActiveScope(cache, activeScope)
      if (activeScope) setAuthoritySnapshot(activeScope, cache[activeScope])
      else clearAuthorityState()
    }

    const followers = CAPTION_SCOPES.map((scope) =>
      followContent(scope, (content, change) => {
        // Done for the hidden scope and for previews too, so its content is current when it takes
        // over.
        cache[scope] = content
        if (change?.type !== 'preview') chooseScope()
        else if (scope === activeScope) setPreviewLine(change.previewText)
      }),
    )
    return () => {
      for (const stopFollowing of followers) stopFollowing()
    }
  }, [])
}
