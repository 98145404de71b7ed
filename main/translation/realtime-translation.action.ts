import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import { I18nKey } from '@shared/i18n/keys'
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

/** Where a live session keeps its content. It learns of every outcome, so that nothing waits for ever. */
export interface LiveSessions {
  applyTranslationResult(scope: LiveScope, outcome: Pick<RealtimeTranslationResult, 'items' | 'failedIds'>): unknown
  applyTranslationError(scope: LiveScope, outcome: { items: TranslationTask[] }): unknown
  setTranslationRequester(
    request: (scope: LiveScope, tasks: TranslationTask[], policy: RealtimeTranslationPolicy) => Promise<void>,
  ): void
}

/** Translates live text: one request at a time, in the order of their arrival, for all sources together. */
export class RealtimeTranslationAction {
  private pendingRequest: Promise<void> = Promise.resolve()
  private readonly stateByScope = new Map<TranslationScope, RealtimeTranslationState>()
  private sessions: LiveSessions | undefined

  /** From now on every sentence that a session commits is translated, if its user wants that. */
  connect(sessions: LiveSessions): void {
    this.sessions = sessions
    sessions.setTranslationRequester(async (scope, tasks, { config, configKey }) => {
      if (config) await this.request({ scope: TRANSLATION_SCOPES[scope], tasks, config, configKey })
    })
  }

  /** Settles when the outcome has been sent. A translation that fails is an outcome too. */
  request(payload: RealtimeTranslationRequest): Promise<void> {
    const arrivedAt = Date.now()
    const handling = this.pendingRequest.then(() => this.handleRequest(payload, arrivedAt))
    this.pendingRequest = handling.catch(() => {})
    return handling
  }

  async getState(scope: TranslationScope): Promise<RealtimeTranslationState | null> {
    return this.stateByScope.get(scope) ?? null
  }

  async notifyStateChanged({ scope, enabled }: RealtimeTranslationState): Promise<void> {
    this.stateByScope.set(scope, { scope, enabled })
    syncDispatchAction.dispatch(IpcMainSendType.TranslationStateChanged, { scope, enabled })
  }

  private async handleRequest(payload: RealtimeTranslationRequest, arrivedAt: number): Promise<void> {
    const { scope, tasks, config, configKey } = payload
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
      const { translations, failedIds } = await this.translateWithFallback(payload)
      const measured = metrics()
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

  /** One text that a service refuses does not cost the others theirs. */
  private async translateWithFallback({ scope, tasks, config }: RealtimeTranslationRequest) {
    const all = tasks.map(({ text }) => text)
    try {
      return { translations: await translateTexts(all, config), failedIds: [] }
    } catch (batchFailure) {
      let lastFailure = batchFailure
      const translations: string[] = []
      const failedIds: string[] = []
      for (const { id, text } of tasks) {
        try {
          const [translation = ''] = await translateTexts([text], config)
          translations.push(translation)
        } catch (error) {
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
      if (failedIds.length === tasks.length) throw lastFailure
      return { translations, failedIds }
    }
  }
}

async function translateTexts(texts: string[], config: RealtimeTranslationConfig): Promise<string[]> {
  const { service, sourceLang, targetLang, timeoutMs, opusMTModel } = config
  if (service === TranslateService.OpusMT) {
    if (!opusMTModel) throw new Error(I18nKey.translation.opusMT.noTranslationModelTip)
    return translationActions.translateByOpusMT(texts, opusMTModel, { timeoutMs })
  }
  return translateByCloud(toCloudService(service), texts, {
    to: targetLang,
    from: sourceLang === 'auto' ? undefined : sourceLang,
    folderId: config.yandexFolderId,
    region: config.azureTranslatorRegion,
    timeoutMs,
  })
}

export const realtimeTranslationAction = new RealtimeTranslationAction()
