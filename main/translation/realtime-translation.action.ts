/*
 * Turns live text into translations and gives each outcome to the session and to the windows.
 * Sentences of a session pile up per source and leave in batches, while direct requests bring
 * their own tasks; both pass the same lock, so one source never has two requests at work and a
 * slow one does not hold up the others. Before each attempt a batch asks its session what is still
 * wanted, and a changed policy or a reset can abort it and send it round again. A batch that fails
 * is tried text by text, unless the failure would meet every text alike.
 */
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { KeyedLock } from '@main/core/keyed-lock'
import { OBS_LOGGER } from '@main/core/logger'
import { I18nKey } from '@shared/i18n/keys'
import type { RealtimeSessionContentDelta } from '@shared/live/session-content'
import { tryGetErrorMessage } from '@shared/log/errors'
import {
  LIVE_SCOPES,
  type RealtimeTranslationConfig,
  type RealtimeTranslationPolicy,
  type RealtimeTranslationRequest,
  type RealtimeTranslationResult,
  type RealtimeTranslationState,
  TRANSLATION_SCOPES,
  type TranslationScope,
  type TranslationTask,
} from '@shared/translation/live'
import { TranslateService } from '@shared/translation/services'
import { IpcMainSendType } from '@shared/types/ipc'
import type { LiveScope } from '@shared/types/live-scope'
import { extractStructuredTranslationError } from './cloud/failures'
import { toCloudService, translateByCloud } from './cloud/translate'
import { translationActions } from './translation.action'

/** Where live sessions keep their content. They learn of every outcome, so that nothing waits for ever. */
export interface LiveSessions {
  /**
   * Items named in `failedIds` are among `items` too, with an empty translation.
   */
  applyTranslationResult(scope: LiveScope, outcome: Pick<RealtimeTranslationResult, 'items' | 'failedIds'>): unknown
  applyTranslationError(scope: LiveScope, outcome: { items: TranslationTask[] }): unknown
  setTranslationRequester(request: (scope: LiveScope, tasks: TranslationTask[]) => Promise<void>): void
  /** Which of these are still awaited, and what the source's user wants now. */
  getTranslationOrder(
    scope: LiveScope,
    tasks: TranslationTask[],
  ): { tasks: TranslationTask[]; policy: RealtimeTranslationPolicy }
  follow(follower: (delta: Pick<RealtimeSessionContentDelta, 'scope' | 'type'>) => void): void
}

/** What has piled up behind a slow service goes out together. */
const MOST_AT_ONCE = 10

/**
 * What a batch was started with, so that a change of policy can be compared with it while the
 * request is under way.
 */
interface Running {
  tasks: TranslationTask[]
  configKey?: string
  abort: AbortController
}

/** Translates live text: for each source one request at a time, in the order of their arrival. */
export class RealtimeTranslationAction {
  private readonly turns = new KeyedLock<TranslationScope>()
  private readonly waiting = new Map<LiveScope, TranslationTask[]>()
  private readonly running = new Map<LiveScope, Running>()
  private readonly stateByScope = new Map<TranslationScope, RealtimeTranslationState>()
  private sessions: LiveSessions | undefined

  /** From now on every sentence that a session commits is translated, if its user still wants that at its turn. */
  connect(sessions: LiveSessions): void {
    this.sessions = sessions
    sessions.setTranslationRequester(async (scope, tasks) => {
      // Put on the pile before the turn is awaited, so that a batch ahead in the queue can take
      // these along. If three calls with one task each wait behind a slow request, the first turn
      // takes all three and the other two take nothing.
      this.waiting.set(scope, [...(this.waiting.get(scope) ?? []), ...tasks])
      await this.turns.run(TRANSLATION_SCOPES[scope], () => this.translateWaiting(sessions, scope))
    })
    sessions.follow(({ scope, type }) => {
      const running = this.running.get(scope)
      // With nothing under way there is nothing to abort: tasks on the pile meet the new policy
      // when their turn comes.
      if (!running || (type !== 'policy' && type !== 'reset')) return
      const { tasks, policy } = sessions.getTranslationOrder(scope, running.tasks)
      // The batch goes on if at least one of its tasks is still wanted under the same key. Tasks
      // dropped from it do not stop the request for the rest.
      if (tasks.length === 0 || policy.configKey !== running.configKey) running.abort.abort()
    })
  }

  /** Settles when the outcome has been sent. A translation that fails is an outcome too. */
  request(payload: RealtimeTranslationRequest): Promise<void> {
    // Taken outside the lock, so `queueWaitMs` covers the time behind earlier requests of the same
    // scope.
    const arrivedAt = Date.now()
    return this.turns.run(payload.scope, () => this.handleRequest(payload, arrivedAt))
  }

  async getState(scope: TranslationScope): Promise<RealtimeTranslationState | null> {
    return this.stateByScope.get(scope) ?? null
  }

  async notifyStateChanged({ scope, enabled }: RealtimeTranslationState): Promise<void> {
    this.stateByScope.set(scope, { scope, enabled })
    syncDispatchAction.dispatch(IpcMainSendType.TranslationStateChanged, { scope, enabled })
  }

  private async translateWaiting(sessions: LiveSessions, scope: LiveScope): Promise<void> {
    // Stays the same through all rounds of the loop, so after an abort `queueWaitMs` contains the
    // time that the abandoned attempts took.
    const startedAt = Date.now()
    // `splice` cuts the tasks out of the array that the map holds. With 12 waiting, 10 go now and
    // 2 stay for a later turn.
    const taken = (this.waiting.get(scope) ?? []).splice(0, MOST_AT_ONCE)
    // Every round starts again from the same `taken`, so tasks cut off in one language are sent in
    // the next. It ends when none is wanted, no service is configured, or an attempt ran to its
    // end without an abort.
    for (;;) {
      const { tasks, policy } = sessions.getTranslationOrder(scope, taken)
      const { config, configKey } = policy
      if (tasks.length === 0) return
      if (!config) return void sessions.applyTranslationError(scope, { items: tasks })
      const abort = new AbortController()
      // Has to be registered before the request begins, or a change of policy would find nothing
      // to abort.
      this.running.set(scope, { tasks, configKey, abort })
      const payload = { scope: TRANSLATION_SCOPES[scope], tasks, config, configKey }
      await this.handleRequest(payload, startedAt, abort.signal)
      this.running.delete(scope)
      // Another language or service was chosen meanwhile, or none.
      if (!abort.signal.aborted) return
    }
  }

  /** After an abort there is no outcome. */
  private async handleRequest(
    payload: RealtimeTranslationRequest,
    arrivedAt: number,
    signal?: AbortSignal,
  ): Promise<void> {
    const { scope, tasks, config, configKey } = payload
    // Nothing to send and nobody to tell; the maximum below would also be -Infinity for an empty
    // list.
    if (tasks.length === 0) return
    const startedAt = Date.now()
    const lengths = tasks.map(({ text }) => text.length)
    const metrics = () => ({
      service: config.service,
      timeoutMs: config.timeoutMs,
      queueWaitMs: startedAt - arrivedAt,
      totalTextChars: lengths.reduce((sum, length) => sum + length, 0),
      maxTextChars: Math.max(...lengths),
      translateDurationMs: Date.now() - startedAt,
    })

    try {
      const { translations, failedIds } = await this.translateWithFallback(payload, signal)
      if (signal?.aborted) return
      // Measured before the outcome is handed out, so the duration holds the translation alone.
      const measured = metrics()
      // Translations belong to tasks by position. If a service returns two for three tasks, the
      // third gets an empty string.
      const items = tasks.map((task, index) => ({ ...task, translation: translations[index] ?? '' }))
      this.sessions?.applyTranslationResult(LIVE_SCOPES[scope], { items, failedIds })
      syncDispatchAction.dispatch(IpcMainSendType.RealtimeTranslationResult, { scope, configKey, items, failedIds })
      if (failedIds.length === 0) return
      OBS_LOGGER.warn({
        event: 'realtime.translation.partial-failed',
        message: 'Realtime translation partially failed',
        context: { scope, failedCount: failedIds.length, taskCount: tasks.length },
        extra: measured,
      })
    } catch (error) {
      // Silent on purpose of the loop in `translateWaiting`: an error told here would settle tasks
      // that are about to be sent again.
      if (signal?.aborted) return
      const failure = extractStructuredTranslationError(error)
      OBS_LOGGER.error({
        event: 'realtime.translation.failed',
        message: 'Realtime translation failed',
        context: { scope, taskCount: tasks.length },
        extra: { ...failure, ...metrics() },
      })
      this.sessions?.applyTranslationError(LIVE_SCOPES[scope], { items: tasks })
      syncDispatchAction.dispatch(IpcMainSendType.RealtimeTranslationError, {
        scope,
        configKey,
        items: tasks,
        ...failure,
      })
    }
  }

  /** One text that a service refuses does not cost the others theirs. One that is silent, or refuses us, is asked no more. */
  private async translateWithFallback({ scope, tasks, config }: RealtimeTranslationRequest, signal?: AbortSignal) {
    const all = tasks.map(({ text }) => text)
    try {
      return { translations: await translateTexts(all, config, signal), failedIds: [] }
    } catch (batchFailure) {
      // Starting with the failure of the batch lets that alone rule out the single attempts. If
      // three texts meet a time-out together, the loop marks all three as failed without another
      // request.
      let lastFailure = batchFailure
      // A second attempt would send the very same request.
      if (tasks.length === 1) throw batchFailure
      const translations: string[] = []
      const failedIds: string[] = []
      for (const { id, text } of tasks) {
        if (isHopeless(lastFailure) || signal?.aborted) {
          // The empty string keeps the place, since `handleRequest` matches translations to tasks
          // by index.
          translations.push('')
          failedIds.push(id)
          continue
        }
        try {
          const [translation = ''] = await translateTexts([text], config, signal)
          translations.push(translation)
        } catch (error) {
          // Looked at before the next text. If the second of three times out on its own, the third
          // is not sent, and the first keeps its translation.
          lastFailure = error
          translations.push('')
          failedIds.push(id)
          OBS_LOGGER.warn({
            event: 'realtime.translation.single-failed',
            message: 'Single realtime translation failed',
            context: { scope, taskId: id },
            extra: {
              errorMessage: tryGetErrorMessage(error),
              service: config.service,
              timeoutMs: config.timeoutMs,
              textChars: text.length,
            },
          })
        }
      }
      // With no translation at all the outcome is an error and not a result full of empty strings,
      // and the last failure gives its kind.
      if (failedIds.length === tasks.length) throw lastFailure
      return { translations, failedIds }
    }
  }
}

/** Which no other text would change. */
const isHopeless = (failure: unknown) =>
  ['timeout', 'quota', 'auth', 'service-unavailable'].includes(
    extractStructuredTranslationError(failure).errorKind ?? '',
  )

async function translateTexts(
  texts: string[],
  config: RealtimeTranslationConfig,
  signal?: AbortSignal,
): Promise<string[]> {
  const { service, sourceLang, targetLang, timeoutMs, opusMTModel } = config
  if (service === TranslateService.OpusMT) {
    // The message is a translation key, which reaches the windows as `errorMessage`.
    if (!opusMTModel) throw new Error(I18nKey.translation.opusMT.noTranslationModelTip)
    return translationActions.translateByOpusMT(texts, opusMTModel, { timeoutMs })
  }
  // `auto` is passed on as no source language at all.
  return translateByCloud(toCloudService(service), texts, {
    to: targetLang,
    from: sourceLang === 'auto' ? undefined : sourceLang,
    folderId: config.yandexFolderId,
    region: config.azureTranslatorRegion,
    timeoutMs,
    signal,
  })
}

export const realtimeTranslationAction = new RealtimeTranslationAction()
