import {
  type ContentMark,
  type RealtimeSessionContentDelta,
  type RealtimeSessionContentSnapshot,
  type RealtimeSessionStatus,
  resolveRealtimeSegmentKey,
  shouldAcceptRealtimeSessionReset,
  shouldHydrateRealtimeSessionContentSnapshot,
} from '@shared/realtime/session-content'
import type { Segment } from '@shared/types/segment'

/** Where a live session's content goes in this window. */
export interface ContentReceiver {
  /** Takes the place of everything that the receiver holds. */
  setContentSnapshot(snapshot: RealtimeSessionContentSnapshot): void
  appendSegments(segments: Segment[], options?: { pendingTranslationIds?: string[] }): void
  addTranslations(translationMap: Record<string, string>): void
  /** Gets the whole list each time. */
  setPendingTranslationIds?(keys: string[]): void
  setLatestTranscribe?(text: string): void
  onStatusChange?(status: RealtimeSessionStatus): void
  onPolicyChange?(policy: { enabled: boolean; configKey: string | null }): void
  onError?(message: string): void
}

const hasEnded = ({ status }: RealtimeSessionContentSnapshot) => status === 'closed' || status === 'error'

/** Brings the main process's content of one source to a receiver: a whole copy first, then each change, once. */
export class ContentFollower {
  private held: ContentMark = { sessionId: '', version: 0 }
  private readonly pending = new Set<string>()

  constructor(private readonly receiver: () => ContentReceiver) {}

  /** Of a snapshot that was asked for. Where nothing is live, the window keeps what it has, its settings above all. */
  hydrate(snapshot: RealtimeSessionContentSnapshot): void {
    const isOfInterest = this.held.sessionId !== '' || (snapshot.sessionId !== '' && !hasEnded(snapshot))
    if (isOfInterest && shouldHydrateRealtimeSessionContentSnapshot(this.held, snapshot)) this.replace(snapshot)
  }

  follow(delta: RealtimeSessionContentDelta): void {
    if (delta.type === 'reset') {
      if (shouldAcceptRealtimeSessionReset(this.held, delta.snapshot)) this.replace(delta.snapshot)
      return
    }
    const { sessionId, version } = delta
    if (sessionId !== this.held.sessionId || version <= this.held.version) return
    this.held = { sessionId, version }
    this.change(delta)
  }

  private replace(snapshot: RealtimeSessionContentSnapshot): void {
    const { sessionId, version, status, translationEnabled, activeTranslationConfigKey, lastError } = snapshot
    const receiver = this.receiver()
    this.held = { sessionId, version }
    this.pending.clear()
    for (const key of snapshot.pendingTranslationIds) this.pending.add(key)
    receiver.setContentSnapshot(snapshot)
    this.tellPending()
    receiver.setLatestTranscribe?.(snapshot.previewText)
    receiver.onStatusChange?.(status)
    receiver.onPolicyChange?.({ enabled: translationEnabled, configKey: activeTranslationConfigKey })
    if (lastError) receiver.onError?.(lastError)
  }

  private change(delta: Exclude<RealtimeSessionContentDelta, { type: 'reset' }>): void {
    const receiver = this.receiver()
    switch (delta.type) {
      case 'status':
        receiver.onStatusChange?.(delta.status)
        break
      case 'preview':
        receiver.setLatestTranscribe?.(delta.previewText)
        break
      case 'commit': {
        const key = resolveRealtimeSegmentKey(delta.segment)
        if (delta.translationPending) this.pending.add(key)
        receiver.setLatestTranscribe?.('')
        receiver.appendSegments(
          [delta.segment],
          delta.translationPending ? { pendingTranslationIds: [key] } : undefined,
        )
        // A list that has not changed would only have the whole text looked through once more.
        if (delta.translationPending) this.tellPending()
        break
      }
      case 'translations':
        receiver.addTranslations(delta.translationMap)
        for (const key of Object.keys(delta.translationMap)) this.pending.delete(key)
        this.tellPending()
        break
      case 'policy': {
        const { translationEnabled: enabled, activeTranslationConfigKey: configKey } = delta
        if (!enabled) {
          this.pending.clear()
          this.tellPending()
        }
        receiver.onPolicyChange?.({ enabled, configKey })
        break
      }
      case 'error':
        receiver.onStatusChange?.(delta.status)
        receiver.onError?.(delta.lastError)
    }
  }

  private tellPending(): void {
    this.receiver().setPendingTranslationIds?.([...this.pending])
  }
}
