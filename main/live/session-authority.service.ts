import { setTimeout as wait } from 'node:timers/promises'
import {
  applyRealtimeSessionContentDelta,
  cloneRealtimeSessionContentSnapshot,
  createEmptyRealtimeSessionContentSnapshot,
  type LiveFailure,
  type RealtimeSessionContentDelta,
  type RealtimeSessionContentSnapshot,
  type RealtimeSessionStatus,
  SCOPES,
} from '@shared/live/session-content'
import type { RealtimeData } from '@shared/live/stream-group'
import type { RealtimeTranslationPolicy, RealtimeTranslationResult, TranslationTask } from '@shared/translation/live'
import { toModelKey } from '@shared/translation/opus-mt'
import type { LiveScope } from '@shared/types/live-scope'
import type { TranslationChoice } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'

const SETTLE_TIMEOUT_MS = 4000
const SETTLE_POLL_MS = 40
/** Words show at most so long after they were begun. */
const PREVIEW_DELAY_MS = 2000

/** In milliseconds. Unlike the time of day it is never set, and it stands still with the sound while the computer sleeps. */
const steadyTime = () => Math.round(performance.now())

interface AuthorityOutlets {
  emitDelta(delta: RealtimeSessionContentDelta): void
  requestTranslation(scope: LiveScope, tasks: TranslationTask[], policy: RealtimeTranslationPolicy): void
  now?(): number
  createSessionId?(): string
}

/** What a session's clock and its translations need. The clock counts while the session runs and sound flows. */
const createRuntimeState = () => ({
  elapsedMs: 0,
  hasActivated: false,
  runningSinceMs: null as number | null,
  lastStopMs: 0,
  /** When the line in progress first showed. */
  firstPreviewMs: null as number | null,
  pendingTranslationIds: new Set<string>(),
})

type RealtimeSessionRuntimeState = ReturnType<typeof createRuntimeState>

const noTranslation: RealtimeTranslationPolicy = { enabled: false }

const copyPolicy = (policy: RealtimeTranslationPolicy): RealtimeTranslationPolicy => ({
  ...policy,
  config: policy.config && { ...policy.config },
})

interface ScopeRecord {
  snapshot: RealtimeSessionContentSnapshot
  policy: RealtimeTranslationPolicy
  runtime: RealtimeSessionRuntimeState
}

/** The delta of each type, without what every delta has. */
type Change = RealtimeSessionContentDelta extends infer Delta
  ? Delta extends RealtimeSessionContentDelta
    ? Omit<Delta, 'scope' | 'sessionId' | 'version'>
    : never
  : never

let sessionCount = 0

/** Holds what each live source has to show, and tells of every change. What it hands out are copies. */
export class RealtimeSessionAuthorityService {
  private readonly scopes: Record<LiveScope, ScopeRecord>
  private readonly now: () => number
  private readonly createSessionId: () => string

  constructor(private readonly outlets: AuthorityOutlets) {
    this.now = outlets.now ?? steadyTime
    this.createSessionId = outlets.createSessionId ?? (() => `realtime-session-${++sessionCount}`)
    const createRecord = (scope: LiveScope): ScopeRecord => ({
      snapshot: createEmptyRealtimeSessionContentSnapshot(scope),
      policy: noTranslation,
      runtime: createRuntimeState(),
    })
    this.scopes = { microphone: createRecord('microphone'), app: createRecord('app'), global: createRecord('global') }
  }

  /** Takes the place of whatever the scope held. */
  startSession(scope: LiveScope): RealtimeSessionContentSnapshot {
    const record = this.scopes[scope]
    const sessionId = this.createSessionId()
    record.runtime = createRuntimeState()
    record.snapshot = {
      ...createEmptyRealtimeSessionContentSnapshot(scope),
      sessionId,
      version: 1,
      status: 'running',
      translationEnabled: record.policy.enabled,
      activeTranslationConfigKey: record.policy.configKey ?? null,
    }
    this.outlets.emitDelta({ type: 'reset', scope, sessionId, version: 1, snapshot: this.getSnapshot(scope) })
    return this.getSnapshot(scope)
  }

  /** Sound has begun to flow. */
  activateClock(scope: LiveScope): void {
    const { snapshot, runtime } = this.scopes[scope]
    if (!snapshot.sessionId) return
    runtime.hasActivated = true
    if (snapshot.status === 'running') runtime.runningSinceMs ??= this.now()
  }

  getSnapshot(scope: LiveScope): RealtimeSessionContentSnapshot {
    if (!SCOPES.includes(scope)) return createEmptyRealtimeSessionContentSnapshot(scope)
    return cloneRealtimeSessionContentSnapshot(this.scopes[scope].snapshot)
  }

  /** Holds for the session in progress and for all later ones. */
  updateTranslationPolicy(scope: LiveScope, policy: RealtimeTranslationPolicy): RealtimeSessionContentSnapshot {
    const record = this.scopes[scope]
    record.policy = copyPolicy(policy)
    if (!policy.enabled) record.runtime.pendingTranslationIds.clear()
    const { enabled: translationEnabled, configKey: activeTranslationConfigKey = null } = policy
    return this.change(scope, { type: 'policy', translationEnabled, activeTranslationConfigKey })
  }

  /** Which of these are still awaited, and what the user wants now. */
  getTranslationOrder(scope: LiveScope, tasks: TranslationTask[]) {
    const { policy, runtime } = this.scopes[scope]
    const awaited = tasks.filter(({ id }) => runtime.pendingTranslationIds.has(id))
    return { tasks: awaited, policy: copyPolicy(policy) }
  }

  /** How the session's sentences are translated now. */
  getTranslationChoice(scope: LiveScope): TranslationChoice | undefined {
    const { config } = this.scopes[scope].policy
    if (!config) return undefined
    const { service, sourceLang, targetLang, opusMTModel } = config
    return { service, sourceLang, targetLang, modelKey: opusMTModel ? toModelKey(opusMTModel) : null }
  }

  updateStatus(scope: LiveScope, status: RealtimeSessionStatus, failure?: LiveFailure): RealtimeSessionContentSnapshot {
    const { snapshot, runtime } = this.scopes[scope]
    if (snapshot.status === status) return snapshot
    if (snapshot.status === 'running') this.stopClock(runtime)
    else if (status === 'running' && runtime.hasActivated) runtime.runningSinceMs ??= this.now()
    return this.change(scope, { type: 'status', status, ...(failure && { failure }) })
  }

  setNotice(scope: LiveScope, notice?: string): void {
    if (this.scopes[scope].snapshot.notice !== notice) this.change(scope, { type: 'notice', notice })
  }

  applyRealtimeData(scope: LiveScope, data: RealtimeData): RealtimeSessionContentSnapshot {
    const { text, isNew } = data
    if (!this.scopes[scope].snapshot.sessionId) this.startSession(scope)
    const { runtime } = this.scopes[scope]
    if (!isNew && text?.trim()) runtime.firstPreviewMs ??= this.readClock(runtime)
    return isNew ? this.commit(scope, data) : this.change(scope, { type: 'preview', previewText: text ?? '' })
  }

  /** The line in progress, as it would be if the session ended now. */
  previewSegment(scope: LiveScope): Segment | undefined {
    const { snapshot, runtime } = this.scopes[scope]
    if (!snapshot.previewText.trim()) return undefined
    return { id: `${snapshot.sessionId}-preview`, text: snapshot.previewText, ...this.timesOf(runtime) }
  }

  /** Commits what was still a preview when the session ended. */
  finalizeTerminalText(scope: LiveScope, { text, isNew, commitId }: RealtimeData): RealtimeSessionContentSnapshot {
    const { snapshot } = this.scopes[scope]
    const rest = text?.trim()
    const wasCommitted = !snapshot.previewText && snapshot.segments.at(-1)?.text.trim() === rest
    if (!rest || isNew || !snapshot.sessionId || wasCommitted) return this.getSnapshot(scope)
    return this.commit(scope, { text: rest, commitId })
  }

  applyTranslationResult(scope: LiveScope, result: Pick<RealtimeTranslationResult, 'items' | 'failedIds'>) {
    const { items, failedIds } = result
    return this.fileTranslations(
      scope,
      items.map(({ id, translation }) => [id, failedIds.includes(id) ? '' : (translation ?? '')]),
    )
  }

  applyTranslationError(scope: LiveScope, { items }: { items: Pick<TranslationTask, 'id'>[] }) {
    return this.fileTranslations(
      scope,
      items.map(({ id }) => [id, '']),
    )
  }

  reportError(scope: LiveScope, lastError: string): RealtimeSessionContentSnapshot {
    return this.end(scope, { type: 'error', status: 'error', lastError })
  }

  closeSession(scope: LiveScope): RealtimeSessionContentSnapshot {
    return this.end(scope, { type: 'status', status: 'closed' })
  }

  /** Answers false when translations were still missing after the given time. */
  async waitForTranslationsSettled(
    scope: LiveScope,
    { timeoutMs = SETTLE_TIMEOUT_MS, pollIntervalMs = SETTLE_POLL_MS } = {},
  ): Promise<boolean> {
    const deadline = this.now() + timeoutMs
    while (this.scopes[scope]?.runtime.pendingTranslationIds.size) {
      if (this.now() >= deadline) return false
      await wait(pollIntervalMs)
    }
    return true
  }

  /** Without a session the change is silent: there is nothing yet that a window could follow. */
  private change(scope: LiveScope, change: Change): RealtimeSessionContentSnapshot {
    const record = this.scopes[scope]
    const { sessionId, version } = record.snapshot
    const delta = {
      ...change,
      scope,
      sessionId,
      version: sessionId ? version + 1 : version,
    } as RealtimeSessionContentDelta
    // A change makes a new snapshot and leaves the old one as it was, so this one can be handed out.
    record.snapshot = applyRealtimeSessionContentDelta(record.snapshot, delta)
    if (sessionId) this.outlets.emitDelta(delta)
    return record.snapshot
  }

  private commit(
    scope: LiveScope,
    { text, commitId, span }: Omit<RealtimeData, 'isNew'>,
  ): RealtimeSessionContentSnapshot {
    const { snapshot, runtime, policy } = this.scopes[scope]
    const id = commitId ?? `${snapshot.sessionId}-${snapshot.version + 1}`
    const translationPending = policy.enabled && Boolean(policy.config)
    const segment = { id, text, ...this.timesOf(runtime, span) }
    const after = this.change(scope, { type: 'commit', segment, translationPending })
    runtime.lastStopMs = segment.stop * 10
    runtime.firstPreviewMs = null
    if (translationPending) {
      runtime.pendingTranslationIds.add(id)
      this.outlets.requestTranslation(scope, [{ id, text }], copyPolicy(policy))
    }
    return after
  }

  /** Where the engine does not tell when the words were said, they were at the earliest after those before them. */
  private timesOf(runtime: RealtimeSessionRuntimeState, span?: RealtimeData['span']): Pick<Segment, 'start' | 'stop'> {
    const earliest = Math.max(runtime.lastStopMs, (runtime.firstPreviewMs ?? 0) - PREVIEW_DELAY_MS)
    const start = span ? Math.max(runtime.lastStopMs, span.startMs) : earliest
    const stop = Math.max(start, span?.endMs ?? this.readClock(runtime))
    return { start: start / 10, stop: stop / 10 }
  }

  private end(scope: LiveScope, change: Change): RealtimeSessionContentSnapshot {
    const { snapshot, runtime } = this.scopes[scope]
    this.stopClock(runtime)
    if (snapshot.previewText) this.change(scope, { type: 'preview', previewText: '' })
    return this.change(scope, change)
  }

  /** A translation may come when another session has taken the place of its own. */
  private fileTranslations(scope: LiveScope, entries: [id: string, translation: string][]) {
    const record = this.scopes[scope]
    if (!record) return createEmptyRealtimeSessionContentSnapshot(scope)
    for (const [id] of entries) record.runtime.pendingTranslationIds.delete(id)
    const known = entries.filter(([id]) => record.snapshot.segments.some((segment) => segment.id === id))
    if (known.length === 0) return this.getSnapshot(scope)
    return this.change(scope, { type: 'translations', translationMap: Object.fromEntries(known) })
  }

  private stopClock(runtime: RealtimeSessionRuntimeState): void {
    runtime.elapsedMs = this.readClock(runtime)
    runtime.runningSinceMs = null
  }

  private readClock({ elapsedMs, runningSinceMs }: RealtimeSessionRuntimeState): number {
    return elapsedMs + (runningSinceMs === null ? 0 : Math.max(0, this.now() - runningSinceMs))
  }
}
