/*
 * Binds the session authority to the main process and creates the one instance that the exports
 * here share. Each delta that the base class emits goes first to the followers registered here and
 * then out through the sync dispatcher, while translation requests go to whichever requester was
 * set last. `authorityForPages` offers a few calls, each taking a single argument, that pass on to
 * that same instance.
 */
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import type { RealtimeSessionContentDelta } from '@shared/live/session-content'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { RealtimeTranslationPolicy, TranslationTask } from '@shared/translation/live'
import { IpcMainSendType } from '@shared/types/ipc'
import type { LiveScope } from '@shared/types/live-scope'
import { RealtimeSessionAuthorityService } from './session-authority.service'

type TranslationRequester = (
  scope: LiveScope,
  tasks: TranslationTask[],
  policy: RealtimeTranslationPolicy,
) => Promise<void>

/** The one place that knows what each live source has to show. Windows follow it; the engines report to it. */
export class RealtimeSessionAuthorityAction extends RealtimeSessionAuthorityService {
  private translationRequester?: TranslationRequester
  private readonly followers = new Set<(delta: RealtimeSessionContentDelta) => void>()

  constructor() {
    super({
      emitDelta: (delta) => {
        // Followers run synchronously, in the order they were added and ahead of the windows, so a
        // follower must neither throw nor take long.
        for (const follow of this.followers) follow(delta)
        syncDispatchAction.dispatch(IpcMainSendType.RealtimeSessionContentDelta, delta)
      },
      requestTranslation: (...request) => {
        // With no requester set, the optional chain skips `catch` as well and nothing is sent. A
        // rejection ends here as a warning: ids leave the pending set through a reported result or
        // error, a policy switched off, or a new session.
        this.translationRequester?.(...request).catch((error) => {
          const context = { scope: request[0], error: tryGetErrorMessage(error) }
          OBS_LOGGER.warn({ event: 'realtime.translation.request', message: 'Translation request failed', context })
        })
      },
    })
  }

  /** Tells of every change of every source. Answers the function that ends it. */
  follow(follower: (delta: RealtimeSessionContentDelta) => void): () => void {
    this.followers.add(follower)
    return () => this.followers.delete(follower)
  }

  setTranslationRequester(requester: TranslationRequester): void {
    this.translationRequester = requester
  }
}

export const realtimeSessionAuthority = new RealtimeSessionAuthorityAction()

interface SettleRequest {
  scope: LiveScope
  timeoutMs?: number
  pollIntervalMs?: number
}

/** What pages may ask of it. Only the engines report text. */
export const authorityForPages = {
  getSnapshot: async (scope: LiveScope) => realtimeSessionAuthority.getSnapshot(scope),
  // The scope is split off so that the stored policy holds nothing but policy fields.
  updateTranslationPolicy: async ({ scope, ...policy }: RealtimeTranslationPolicy & { scope: LiveScope }) =>
    realtimeSessionAuthority.updateTranslationPolicy(scope, policy),
  // Limits that are left out become 4000 ms in all and 40 ms between looks.
  waitForTranslationsSettled: async ({ scope, ...limits }: SettleRequest) =>
    realtimeSessionAuthority.waitForTranslationsSettled(scope, limits),
}
