/*
 * Starts and stops dictation through IPC for a screen with its own controls, turning failures into
 * result objects. A stop takes one of two paths: without AI, the stop call itself is told to type
 * the text; with AI, it only hands the text back, which is then rewritten and sent out again to be
 * typed. The choice must therefore be made before the stop. The remaining actions are passed on as
 * they are, except the restart, which goes through the dictation switch.
 */
import { useNotification } from '@renderer/components/notification/use-notification'
import { ipcAction } from '@renderer/ipc/action'
import { observeOperation } from '@renderer/services/log'
import { useDictationConfigStore } from '@renderer/store/dictation/dictation-config.store'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import type { DictationStartResult, DictationStopResult } from '@shared/dictation/system'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { useAiDictationProcessor } from '../ai/use-ai-dictation-processor'
import { restartDictation } from '../switch/dictation-switch'

const system = ipcAction.dictationSystem
const { initialize, getStatus, isInitialized, pause, resume, cancel, getDebugInfo } = system

const toFailure = (error: unknown) => ({ success: false, error: tryGetErrorMessage(error) })

/**
 * A refused answer becomes a failed result here, but a rejected call does not: that one lands in
 * the catch of `stop`.
 */
async function typeText(text: string, dictationId?: number): Promise<DictationStopResult> {
  const answer = await system.inputProcessedText(text, dictationId)
  return answer.type === 'success' ? answer.value : { success: false, error: answer.message }
}

/** Dictation for a screen that drives it itself. Neither `start` nor `stop` rejects. @public */
export function useDictationSystem() {
  const notice = useNotification(I18nKey.notification.dictation)
  const { processText, processingState: aiProcessingState, shouldUseAi } = useAiDictationProcessor()

  const start = ({ silent = false } = {}): Promise<DictationStartResult> =>
    observeOperation({
      event: 'dictation.system.start',
      context: { silent },
      handler: async (operation) => {
        // `silent` holds back this message only; success and failure are announced either way.
        if (!silent) notice.sendStartMessage()
        // Caught right at the call, so a rejection runs through the same notice, log and return as
        // a reported failure.
        const result = await system.start().catch(toFailure)
        if (result.success) notice.sendSuccessMessage()
        else notice.sendFailedMessage()
        const outcome = result.success
          ? ({ status: 'success', message: 'Dictation started' } as const)
          : ({ status: 'fail', message: 'Dictation start failed', extra: { error: result.error } } as const)
        operation.end(outcome)
        return result
      },
    })

  /** The text is typed when this resolves, rewritten if the user wants that. */
  const stop = (): Promise<DictationStopResult & { usedAi?: boolean }> =>
    observeOperation({
      event: 'dictation.system.stop',
      handler: async (operation) => {
        // Read at the moment of the stop, so the choice in force then decides.
        const { aiServiceId, aiPromptId } = useDictationConfigStore.getState().general
        const wantsAi = Boolean(aiServiceId) && shouldUseAi(aiPromptId, useDictationRuntimeStore.getState().aiPrompts)
        try {
          const stopped = await system.stop({ inputText: !wantsAi })
          // With `wantsAi` false the stop call was already told to type, so going on would type
          // the text twice.
          if (!stopped.success || !stopped.text || !wantsAi) {
            operation.end({ status: stopped.error ? 'fail' : 'success', extra: { error: stopped.error } })
            return stopped
          }
          const { text, usedAi, error } = await processText(stopped.text, aiServiceId, aiPromptId)
          const typed = await typeText(text, stopped.dictationId)
          const message = `Dictation stopped ${usedAi ? 'with' : 'without'} AI processing`
          operation.end({ status: 'success', message, context: { textLength: text.length }, extra: { error } })
          // Either step may have used the clipboard: undefined from the stop and true from the
          // typing give true.
          const fallbackToClipboard = Boolean(stopped.fallbackToClipboard || typed.fallbackToClipboard)
          // `typed` comes first so that the rewritten text wins over any text it carries.
          return { ...typed, text, usedAi, fallbackToClipboard }
        } catch (error) {
          const failure = toFailure(error)
          operation.end({ status: 'fail', message: 'Dictation stop error', extra: { error: failure.error } })
          return failure
        }
      },
    })

  const restart = async (): Promise<boolean> => (await restartDictation()).type === 'done'

  return {
    ...{ initialize, getStatus, isInitialized, start, stop, pause, resume, cancel, restart, getDebugInfo },
    aiProcessingState,
  }
}
