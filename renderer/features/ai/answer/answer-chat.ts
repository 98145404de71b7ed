import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcDB } from '@renderer/ipc/db'
import { messageOfFailure } from '@renderer/services/ai/provider'
import { observeOperation } from '@renderer/services/log'
import { reasonToWait, SAVE_AGAIN_MS } from '@renderer/services/pending-saves'
import { resolveAiChatProvider } from '@renderer/store/ai/chat-provider'
import { useAiStore } from '@renderer/store/ai.store'
import { useNoteAiChatStore } from '@renderer/store/note-ai-chat.store'
import { sendError } from '@renderer/utils/notification'
import { answerText, conversationOf, hasWords } from '@shared/ai/reasoning'
import type { AiChat, AiChatMessage } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { aiChatMessageTemplate } from '@shared/types/ai-chat-message'
import { QUIT } from './stream-controller'

export interface Question {
  chat: AiChat
  messages: AiChatMessage[]
  /** The message whose answer is to be replaced. */
  refreshingMessageId?: number
}

/** Shows a chat as it is stored now, wherever it is open. */
export function showChat(chat: AiChat): void {
  useAiStore.getState().actions.onUpdateChat(chat)
  useNoteAiChatStore.getState().actions.onUpdateChat(chat)
}

const untilStopped = (signal: AbortSignal) =>
  new Promise<undefined>((resolve) => {
    if (signal.aborted) resolve(undefined)
    signal.addEventListener('abort', () => resolve(undefined), { once: true })
  })

/** Streams the answer. Undefined when it is complete or was stopped, else what went wrong, for the user. */
async function streamAnswer(
  { chat, messages, refreshingMessageId }: Question,
  signal: AbortSignal,
  onMessage: (text: string) => void,
): Promise<string | undefined> {
  const resolved = resolveAiChatProvider(chat)
  if ('error' in resolved) return resolved.error
  const { provider } = resolved
  const isAgain = refreshingMessageId !== undefined
  // A silent server is waited for only as long as the user wants it.
  const unavailable = await Promise.race([provider.findObstacle(isAgain), untilStopped(signal)])
  if (unavailable || signal.aborted) return unavailable
  let failure: string | undefined
  const callbacks = {
    onMessage,
    onPause: (seconds: number) => useAiStore.getState().actions.onAnswerPause(chat.id, seconds),
    onClose: () => {},
    onError: (message: string) => {
      failure = message || I18nKey.error.accessAIFailed
    },
  }
  await provider.chatWithAbort(conversationOf(messages), callbacks, signal).catch((error) => {
    failure ??= messageOfFailure(error)
  })
  return failure
}

/** Drawing each of hundreds of pieces in a second would leave the page behind the service. */
const DRAW_EVERY_MS = 100

function createDrawing(draw: (text: string) => void) {
  let newest = ''
  let timer: ReturnType<typeof setTimeout> | undefined
  const drawNewest = () => {
    timer = undefined
    draw(newest)
  }
  return {
    show(text: string) {
      const isFirst = !newest
      newest = text
      if (isFirst) draw(text)
      else timer ??= setTimeout(drawNewest, DRAW_EVERY_MS)
    },
    end: () => clearTimeout(timer),
  }
}

/** How long an answer that is not whole must be to take the place of this one. A whole one stays until another has come. */
function worthOf(message: AiChatMessage): number {
  if (message.role !== 'assistant' || !hasWords(message)) return 0
  return message.failure === null ? Number.POSITIVE_INFINITY : answerText(message.content).length
}

/** Answers a chat, and stores the answer once, when it has ended. Only the user's signal counts as a stop. */
export async function answerChat(question: Question, signal: AbortSignal): Promise<void> {
  const { chat, messages, refreshingMessageId: replacedId } = question
  const { actions } = useAiStore.getState()
  const replaced = replacedId === undefined ? [] : chat.messages.slice(messages.length)
  const worth = Math.max(0, ...replaced.map(worthOf))
  let text = ''

  async function store(content: string, isFinished: boolean, reason?: string): Promise<void> {
    const answer = aiChatMessageTemplate.byFinished(chat.id, content, isFinished, reason)
    const { addMessage, refreshChatResponse } = ipcDB.aiChat
    const send = () => (replacedId ? refreshChatResponse(chat.id, replacedId, answer) : addMessage(chat.id, answer))
    for (;;) {
      try {
        return showChat(await send())
      } catch (error) {
        const reason = reasonToWait(error)
        if (signal.reason === QUIT || !reason) throw error
        // It may have cost money, so it stays on the screen until there is room for it.
        sendError(reason, { id: 'answer-not-saved' })
      }
      const later = new Promise((resolve) => setTimeout(resolve, SAVE_AGAIN_MS))
      // Whoever stops it, or asks on, still wants what has come.
      await (signal.aborted ? later : Promise.race([untilStopped(signal), later]))
    }
  }

  const drawing = createDrawing((shown) => actions.onMessageStream(chat.id, shown))
  actions.onAnswerStart(chat.id, replacedId)
  const isAnswered = await observeOperation({
    event: 'ai.chat.sse.send',
    context: { chatId: chat.id, isRefresh: replacedId !== undefined, messageCount: messages.length },
    handler: async (operation) => {
      const failure = await streamAnswer(question, signal, (piece) => {
        text += piece
        drawing.show(text)
      }).catch(messageOfFailure)
      const isQuit = signal.reason === QUIT
      const isStopped = signal.aborted && !isQuit
      const errMsg = isQuit ? QUIT.message : failure || (text.trim() ? '' : I18nKey.aiChat.failure.noText)
      const staysAsItWas = replacedId !== undefined && (!text.trim() || answerText(text).length < worth)
      if (isStopped) {
        const isKept = text.trim() !== '' && !staysAsItWas
        if (isKept) await store(text, true, I18nKey.aiChat.stop)
        operation.end({ status: 'cancel', message: 'AI chat streaming aborted' })
        return isKept
      }
      if (!errMsg) {
        await store(text, true)
        operation.end({ status: 'success', message: 'AI chat streaming completed' })
        return true
      }
      operation.end({ status: 'fail', message: 'AI chat streaming failed', extra: { errMsg } })
      // Where an old answer stays, the reason is told beside it. A new one shows the reason itself, under what had come.
      if (staysAsItWas) sendError(errMsg)
      else await (text.trim() ? store(text, false, errMsg) : store(i18nT(errMsg), false))
      return !staysAsItWas && !isQuit && text.trim() !== ''
    },
  })
    .catch((error) => {
      sendError(messageOfFailure(error))
      return false
    })
    .finally(() => {
      drawing.end()
      actions.onAnswerEnd(chat.id)
    })
  // The title need not be waited for: the chat can go on.
  if (isAnswered && !chat.runHistoryId) void actions.regenerateTitle(chat.id, { isAutomatic: true }).catch(() => {})
}
