import { listenManyIPC } from '@renderer/ipc/listen'
import type { DictationStateChange } from '@shared/dictation/events'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { useEffect } from 'react'
import { AiDictationProcessor } from '../ai/ai-dictation-processor'
import { DictationMicrophone } from '../microphone/dictation-microphone'
import { deliverText, saveDictation } from './deliver-text'
import { followHearing, followState, followText, tellObstacle } from './follow-dictation'

/** The main window's part in every dictation: it hears, has the text rewritten and typed, and keeps the history. */
export function useShortcutDictationTextInput(): void {
  useEffect(() => {
    // One for as long as the window lives: whatever is changed meanwhile, a text on its way arrives.
    const processor = new AiDictationProcessor(({ error }) => error && tellObstacle(error))

    function takeStateChange(change: DictationStateChange): void {
      followState(change)
      const { transcribeText = '', requiresTextInput, isDelivered, dictationId } = change.state ?? {}
      if (change.type !== 'stopped' || !transcribeText.trim()) return
      if (requiresTextInput) void deliverText(transcribeText, processor, dictationId)
      else if (isDelivered) void saveDictation(transcribeText)
    }

    return listenManyIPC(
      {
        [Channel.DictationMicrophone]: ({ dictationId, isOn }) => {
          if (isOn) void DictationMicrophone.shared.start(dictationId)
          else void DictationMicrophone.shared.stop()
        },
        [Channel.DictationHearing]: ({ isOn }) => followHearing(isOn),
        [Channel.DictationRewritingEnd]: () => processor.cancelProcessing(),
        [Channel.DictationRunData]: followText,
        [Channel.DictationStateChanged]: takeStateChange,
      },
      [Channel.DictationRunData],
    )
  }, [])
}
