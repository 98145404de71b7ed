import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { ipcDB } from '@renderer/ipc/db'
import type { AiServiceAbstract } from '@renderer/services/ai/provider'
import { AiServiceProvider } from '@renderer/services/ai/registry'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { isAbortErrorMessage } from '@renderer/utils/error'
import type { AiMessage, DictationPrompt } from '@shared/ai/records'
import { REWRITING_MS } from '@shared/dictation/system'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { OperationCollector } from '@shared/log/observe'
import { answerOf, StreamingAnswer } from './streaming-answer'

/** The prompt that leaves the text as it was spoken. */
export const DIRECT_TRANSCRIPTION_PROMPT_ID = 1

export interface AiDictationResult {
  /** Always something that can be typed. */
  text: string
  usedAi: boolean
  /** An AI service was asked for, and the text is not its answer. */
  fallbackToOriginal: boolean
  error?: string
}

export interface ProcessingState {
  isProcessing: boolean
  error?: string
}

interface Request {
  provider: AiServiceAbstract
  messages: AiMessage[]
}

/** Without a list, nobody knows better than the settings. */
export function shouldUseAi(promptId?: number, prompts: readonly DictationPrompt[] = []): boolean {
  if (!promptId) return false
  return prompts.length === 0 || prompts.some(({ id }) => id === promptId)
}

async function fetchPromptContent(promptId: number): Promise<string | undefined> {
  try {
    return (await ipcDB.dictationPrompt.getAll()).find(({ id }) => id === promptId)?.content
  } catch (error) {
    OBS_LOGGER.error({
      event: 'dictation.ai.prompt.fetch',
      message: 'Failed to load dictation prompt',
      context: { promptId },
      extra: { error: tryGetErrorMessage(error) },
    })
    return undefined
  }
}

/** Where a prompt puts the dictated text, if not at the end. */
const TEXT_MARKER = '{{transcription}}'

function requestFor(prompt: string, text: string): string {
  if (prompt.includes(TEXT_MARKER)) return prompt.replaceAll(TEXT_MARKER, () => text)
  return `${prompt}\n\n---\n\n${i18nT(I18nKey.dictation.aiProcessing.processTextPrompt)}\n${text}`
}

const unchanged = (text: string): AiDictationResult => ({ text, usedAi: false, fallbackToOriginal: false })
const original = (text: string, error?: string): AiDictationResult => ({
  text,
  usedAi: false,
  fallbackToOriginal: true,
  ...(error && { error }),
})

/** A service that has said nothing for so long says nothing more. */
const SILENCE_MS = 30_000

/** Has an AI service rewrite dictated text. It never fails: whoever asks gets text to type. */
export class AiDictationProcessor {
  private readonly running = new Set<AbortController>()

  constructor(private readonly onState: (state: ProcessingState) => void = () => {}) {}

  processText(text: string, aiServiceId?: number, aiPromptId?: number): Promise<AiDictationResult> {
    return observeOperation({
      event: 'dictation.ai.process',
      context: { aiServiceId, aiPromptId, textLength: text.length },
      handler: async (collector) => {
        const request = await this.prepare(text, aiServiceId, aiPromptId, collector)
        if ('text' in request) return request
        collector.addMessage('Starting AI dictation processing')
        const { output, chunkCount, error, isAborted } = await this.ask(request)
        const extra = { originalLength: text.length, processedLength: output.length, chunkCount }
        if (isAborted) {
          this.onState({ isProcessing: false })
          collector.end({ status: 'cancel', message: 'AI processing cancelled', extra })
          return original(text)
        }
        const answer = answerOf(output)
        // Half an answer is worse than what was said.
        const failure = error ?? (answer ? undefined : 'Empty AI response')
        this.onState({ isProcessing: false, error: failure })
        if (failure) {
          collector.end({ status: 'fail', message: 'AI processing failed', extra: { ...extra, error: failure } })
          return original(text, failure)
        }
        collector.end({ status: 'success', message: 'AI processing completed', extra })
        return { text: answer, usedAi: true, fallbackToOriginal: false }
      },
    })
  }

  /** Has the answer typed while the service is still writing it. What was typed before a failure stays typed. */
  processTextStreaming(text: string, aiServiceId?: number, aiPromptId?: number): Promise<AiDictationResult> {
    return observeOperation({
      event: 'dictation.ai.stream',
      context: { aiServiceId, aiPromptId, textLength: text.length },
      handler: async (collector) => {
        const request = await this.prepare(text, aiServiceId, aiPromptId, collector)
        if ('text' in request) return request
        const sessionId = `streaming-${Date.now()}`
        collector.addContext({ sessionId })
        if (!(await ipcAction.dictationSystem.startStreamingInput(sessionId).catch(() => false))) {
          const message = 'Failed to start streaming input session; falling back to non-streaming'
          collector.end({ status: 'fail', message })
          return this.processText(text, aiServiceId, aiPromptId)
        }
        const answer = new StreamingAnswer(sessionId)
        const { chunkCount, error, isAborted } = await this.ask(request, (piece) => answer.add(piece))
        const extra = { originalLength: text.length, processedLength: answer.text.length, chunkCount }
        const result = error || isAborted ? undefined : await answer.end().catch(() => undefined)
        if (result?.success) {
          this.onState({ isProcessing: false })
          collector.end({ status: 'success', message: 'AI streaming input completed', extra })
          return { text: result.inputtedText.trim(), usedAi: true, fallbackToOriginal: false }
        }
        if (!result) await answer.abort()
        const copied = result?.fallbackToClipboard ? 'Input failed, copied to clipboard' : 'Streaming input failed'
        const failure = isAborted ? undefined : (error ?? copied)
        this.onState({ isProcessing: false, error: failure })
        const message = isAborted ? 'AI streaming cancelled' : 'AI streaming failed'
        collector.end({ status: isAborted ? 'cancel' : 'fail', message, extra: { ...extra, error: failure } })
        if (!answer.text) return original(text, failure)
        return { text: answer.text, usedAi: true, fallbackToOriginal: !isAborted, ...(failure && { error: failure }) }
      },
    })
  }

  /** Whoever waits for a text gets it as it was spoken. */
  cancelProcessing(): void {
    for (const abort of this.running) abort.abort()
    this.onState({ isProcessing: false })
    OBS_LOGGER.info({ event: 'dictation.ai.cancel', message: 'AI dictation processing cancelled' })
  }

  /** Answers a result at once when there is nobody to ask. */
  private async prepare(
    text: string,
    serviceId: number | undefined,
    promptId: number | undefined,
    collector: OperationCollector,
  ): Promise<Request | AiDictationResult> {
    if (!promptId || promptId === DIRECT_TRANSCRIPTION_PROMPT_ID) {
      const reason = promptId ? 'direct transcription prompt' : 'no prompt configured'
      collector.end({ status: 'success', message: `AI processing skipped; ${reason}` })
      return unchanged(text)
    }
    this.onState({ isProcessing: true })
    const content = await fetchPromptContent(promptId)
    const provider = content ? AiServiceProvider.shared.getProvider(serviceId) : undefined
    if (!content || !provider) {
      const missing = content ? 'AI provider not found' : 'Prompt not found'
      this.onState({ isProcessing: false, error: content && I18nKey.settings.dictation.aiPromptUnused })
      collector.end({ status: 'success', message: `${missing}; using original text` })
      return original(text, missing)
    }
    return { provider, messages: [{ role: 'user', content: requestFor(content, text) }] }
  }

  private async ask({ provider, messages }: Request, onPiece?: (text: string) => void) {
    const abort = new AbortController()
    this.running.add(abort)
    const stopped = new Promise<void>((resolve) => abort.signal.addEventListener('abort', () => resolve()))
    let output = ''
    let chunkCount = 0
    let error: string | undefined
    const giveUp = () => {
      error = I18nKey.aiChat.failure.silent
      abort.abort()
    }
    let silence = setTimeout(giveUp, provider.mayLoadFirst ? REWRITING_MS : SILENCE_MS)
    const onThinking = () => {
      clearTimeout(silence)
      silence = setTimeout(giveUp, SILENCE_MS)
    }
    const limit = setTimeout(giveUp, REWRITING_MS)
    try {
      const answering = provider.chatWithAbort(
        messages,
        {
          onMessage(piece) {
            output += piece
            chunkCount += 1
            onThinking()
            onPiece?.(piece)
          },
          onThinking,
          onClose() {},
          onError(message) {
            error = message
          },
        },
        abort.signal,
      )
      // A request that ends late, or never, holds nobody up.
      await Promise.race([answering, stopped])
    } catch (failure) {
      error = tryGetErrorMessage(failure)
    }
    clearTimeout(silence)
    clearTimeout(limit)
    this.running.delete(abort)
    return { output, chunkCount, error, isAborted: error ? isAbortErrorMessage(error) : abort.signal.aborted }
  }
}
