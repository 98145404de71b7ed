import { useMemo, useState } from 'react'
import { AiDictationProcessor, type ProcessingState, shouldUseAi } from './ai-dictation-processor'

/** Each screen has a processor of its own. */
export function useAiDictationProcessor() {
  const [processingState, setProcessingState] = useState<ProcessingState>({ isProcessing: false })
  const operations = useMemo(() => {
    const processor = new AiDictationProcessor(setProcessingState)
    return {
      processText: processor.processText.bind(processor),
      processTextStreaming: processor.processTextStreaming.bind(processor),
      cancelProcessing: processor.cancelProcessing.bind(processor),
      shouldUseAi,
    }
  }, [])
  return { processingState, ...operations }
}
