/*
 * Passes a live session's content on to a receiver's callbacks and keeps the few values that a
 * screen shows directly in React state. The follower reports either the whole content, which goes
 * through `tellAll`, or a single change, which goes through `tellChange`. Both get a receiver
 * whose wrapped callbacks update the state first and then call the newest callbacks from the
 * `latest` ref.
 */
import {
  type RealtimeSessionContentSnapshot,
  type RealtimeSessionStatus,
  resolveRealtimeSegmentKey,
} from '@shared/live/session-content'
import { RunningStatus } from '@shared/types/enums'
import type { LiveScope } from '@shared/types/live-scope'
import type { Segment } from '@shared/types/segment'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { type ContentChange, followContent } from './content-follower'

const STATUSES: Partial<Record<RealtimeSessionStatus, RunningStatus>> = {
  running: RunningStatus.Running,
  // Until it has ended, its last words may still come.
  stopping: RunningStatus.Running,
  paused: RunningStatus.Paused,
  error: RunningStatus.Error,
}

/**
 * A status missing from the table, such as 'idle', counts as Closed.
 */
export const toRunningStatus = (status: RealtimeSessionStatus): RunningStatus =>
  STATUSES[status] ?? RunningStatus.Closed

/** Where a live session's content goes in this window. */
interface ContentReceiver {
  /** Takes the place of everything that the receiver holds. */
  setContentSnapshot(snapshot: RealtimeSessionContentSnapshot): void
  /**
   * The pending ids given here belong to the segments of this call, not to the whole session.
   */
  appendSegments(segments: Segment[], options?: { pendingTranslationIds?: string[] }): void
  addTranslations(translationMap: Record<string, string>): void
  /** Gets the whole list each time. */
  setPendingTranslationIds?(keys: string[]): void
  setLatestTranscribe?(text: string): void
  onStatusChange?(status: RealtimeSessionStatus): void
  onPolicyChange?(policy: { enabled: boolean; configKey: string | null }): void
  onNotice?(notice?: string): void
  onError?(message: string): void
}

interface Projection {
  /** What is being recognised now. */
  latestTranscribe: string
  sessionStatus: RealtimeSessionStatus
  translationConfigKey: string | null
  /** What the user should know while it lasts: a translation key. */
  notice?: string
}

/**
 * Shown until the first content arrives, and again once following has stopped.
 */
const NOTHING: Projection = { latestTranscribe: '', sessionStatus: 'idle', translationConfigKey: null }

/**
 * The snapshot goes first because it replaces what the receiver holds; the other values are then
 * set on top of it.
 */
function tellAll(receiver: ContentReceiver, content: RealtimeSessionContentSnapshot): void {
  const { translationEnabled: enabled, activeTranslationConfigKey: configKey, lastError } = content
  receiver.setContentSnapshot(content)
  receiver.setPendingTranslationIds?.(content.pendingTranslationIds)
  receiver.setLatestTranscribe?.(content.previewText)
  receiver.onStatusChange?.(content.status)
  receiver.onPolicyChange?.({ enabled, configKey })
  receiver.onNotice?.(content.notice)
  if (lastError) receiver.onError?.(lastError)
}

/**
 * `pendingTranslationIds` is the full list with the change already applied: with '0' waiting, a
 * commit of '1' brings ['0', '1'], and the translation of '1' brings ['0'].
 */
function tellChange(receiver: ContentReceiver, change: ContentChange, pendingTranslationIds: string[]): void {
  switch (change.type) {
    case 'status':
      receiver.onStatusChange?.(change.status)
      break
    case 'preview':
      receiver.setLatestTranscribe?.(change.previewText)
      break
    case 'commit': {
      const { segment, translationPending } = change
      // The committed segment takes over from the preview, which would otherwise show the same
      // words a second time.
      receiver.setLatestTranscribe?.('')
      if (translationPending) {
        receiver.appendSegments([segment], { pendingTranslationIds: [resolveRealtimeSegmentKey(segment)] })
        receiver.setPendingTranslationIds?.(pendingTranslationIds)
      } else {
        // A list that has not changed would only have the whole text looked through once more.
        receiver.appendSegments([segment])
      }
      break
    }
    case 'translations':
      receiver.addTranslations(change.translationMap)
      receiver.setPendingTranslationIds?.(pendingTranslationIds)
      break
    case 'policy': {
      const { translationEnabled: enabled, activeTranslationConfigKey: configKey } = change
      // With translation switched off nothing will be translated any more, so no segment may go on
      // looking as if it were waiting.
      if (!enabled) receiver.setPendingTranslationIds?.([])
      receiver.onPolicyChange?.({ enabled, configKey })
      break
    }
    case 'notice':
      receiver.onNotice?.(change.notice)
      break
    case 'error':
      // An error change carries its own status, which is told before the message.
      receiver.onStatusChange?.(change.status)
      receiver.onError?.(change.lastError)
  }
}

/** Mirrors the content of one live source into this window's store, always through the latest callbacks. */
export function useRealtimeSessionProjection({
  scope,
  ...receiver
}: { scope: LiveScope } & ContentReceiver): Projection {
  const [shown, setShown] = useState(NOTHING)
  const latest = useRef<ContentReceiver>(receiver)
  // Runs after every render and before the effect below, so content that arrives later finds the
  // callbacks of the latest render.
  useLayoutEffect(() => {
    latest.current = receiver
  })

  // Depends on the scope alone: callbacks that differ on each render must not restart the
  // following, which would fetch and tell the whole content again.
  useEffect(() => {
    // Merges, so a change of the preview leaves status, policy and notice as they are.
    const show = (change: Partial<Projection>) => setShown((before) => ({ ...before, ...change }))
    const stopFollowing = followContent(scope, (content, change) => {
      // Built anew for each report, so callbacks that are not wrapped below are also the current
      // ones.
      const current: ContentReceiver = {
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
        onNotice: (notice) => show({ notice }),
      }
      // Without a change the whole content is told, as for the first answer or a reset.
      if (change) tellChange(current, change, content.pendingTranslationIds)
      else tellAll(current, content)
    })
    // Following ends before the state is cleared, so the old scope's text does not stay on screen
    // under a new scope.
    return () => {
      stopFollowing()
      setShown(NOTHING)
    }
  }, [scope])
  return shown
}
