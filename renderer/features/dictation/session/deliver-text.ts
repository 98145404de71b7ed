import { ipcAction } from '@renderer/ipc/action'
import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { reasonToWait, registerPendingSaves, SAVE_AGAIN_MS } from '@renderer/services/pending-saves'
import { useDictationConfigStore } from '@renderer/store/dictation/dictation-config.store'
import { DictationSaveOption, languageOfDictation } from '@renderer/store/dictation/dictation-config-data'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { sendError } from '@renderer/utils/notification'
import { DictationState } from '@shared/dictation/state'
import { tryGetErrorMessage } from '@shared/log/errors'
import { type AiDictationProcessor, type AiDictationResult, shouldUseAi } from '../ai/ai-dictation-processor'

const settings = () => useDictationConfigStore.getState().general

/** What the history tells of a dictation that has just ended, whatever is dictated or chosen afterwards. */
const describeDictation = () => ({
  ...settings(),
  language: languageOfDictation(settings()),
  startTime: useDictationRuntimeStore.getState().startTime ?? new Date(),
  endTime: new Date(),
  spaceId: useSpaceStore.getState().actions.getCurrentSpaceId(),
})

/** Adds a dictation to the history of its space, if the user wants one. */
export async function saveDictation(
  content: string,
  dictation = describeDictation(),
  ai?: AiDictationResult,
): Promise<void> {
  const { saveOption, startTime, endTime, spaceId, language, model, aiServiceId, aiPromptId } = dictation
  if (saveOption !== DictationSaveOption.SAVE) return
  try {
    await ipcDB.dictationHistory.addOne({
      startTime,
      endTime,
      content,
      language,
      model,
      spaceId,
      ...(ai?.usedAi && { aiOutput: ai.text, aiServiceId: `${aiServiceId}`, aiPromptId: `${aiPromptId}` }),
    })
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.error({ event: 'dictation.history.save', message: 'Failed to save a dictation', extra })
    // Nobody waits for this, since the next dictation may come at any time.
    if (!reasonToWait(error)) return
    const saveAgain = () => {
      clearTimeout(timer)
      forget()
      return saveDictation(content, dictation, ai)
    }
    const timer = setTimeout(saveAgain, SAVE_AGAIN_MS)
    const forget = registerPendingSaves(saveAgain)
  }
}

/** Types what was dictated, rewritten by an AI service when the user has chosen one and a prompt. */
export async function deliverText(text: string, processor: AiDictationProcessor, dictationId?: number): Promise<void> {
  const { actions, aiPrompts, runId } = useDictationRuntimeStore.getState()
  const dictation = describeDictation()
  const { aiPromptId, aiServiceId } = dictation
  // Once the next dictation has begun, the screens speak of that one.
  const isLatest = () => useDictationRuntimeStore.getState().runId === runId
  actions.setProcessing(true)
  let ai: AiDictationResult | undefined
  if (aiServiceId && shouldUseAi(aiPromptId, aiPrompts)) {
    actions.setDictationUiState(DictationState.AI_PROCESSING)
    if (dictationId) ipcAction.dictationSystem.showRewriting(dictationId).catch(() => {})
    ai = await processor.processText(text, aiServiceId, aiPromptId)
  }
  if (isLatest()) actions.setDictationUiState(DictationState.TYPING)
  const saving = saveDictation(text, dictation, ai)
  const answer = await ipcAction.dictationSystem
    .inputProcessedText(ai?.text ?? text, dictationId)
    .catch((error) => ({ type: 'error', message: tryGetErrorMessage(error) }) as const)
  if (answer.type === 'error') {
    actions.setProcessingFailed(true, text, answer.message)
    OBS_LOGGER.error({ event: 'dictation.shortcut.input.error', message: answer.message })
    sendError(answer.message)
  }
  await saving
  if (!isLatest()) return
  actions.setProcessing(false)
  actions.setDictationUiState(DictationState.COMPLETED)
}
