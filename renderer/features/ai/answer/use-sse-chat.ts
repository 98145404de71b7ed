import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { selectedServiceId } from '@renderer/store/ai/new-chats'
import { useAiServiceStore } from '@renderer/store/ai-service.store'
import type { AiChat } from '@shared/ai/records'
import { aiChatMessageTemplate } from '@shared/types/ai-chat-message'
import { useMemo } from 'react'
import { answerChat, type Question, showChat } from './answer-chat'
import { renewTranscript } from './renew-transcript'
import { streamController } from './stream-controller'

/** A chat keeps the service that answered its first question. */
async function ensureAiChatBinding(chat: AiChat): Promise<AiChat> {
  const serviceId = selectedServiceId()
  return chat.aiServiceId === null && serviceId !== null ? ipcDB.aiChat.updateAiService(chat.id, serviceId) : chat
}

function log(name: string, message: string, context: Record<string, number>): void {
  OBS_LOGGER.debug({ event: `ai.chat.sse.${name}`, message, context })
}

/** Stores what the user did, shows it, and has the whole chat answered. */
function askAfter(chat: AiChat, change: (chat: AiChat) => Promise<AiChat>): Promise<void> {
  const prepare = async (): Promise<Question> => {
    const changed = await change(await ensureAiChatBinding(chat))
    showChat(changed)
    return { chat: changed, messages: changed.messages }
  }
  return streamController.startStream(chat.id, prepare, answerChat)
}

/** Changes a chat that is not being answered: a running answer is stopped and stored first. */
async function changeQuietly(chatId: number, change: () => Promise<AiChat>): Promise<void> {
  await streamController.abortStream(chatId)
  showChat(await change())
}

/** What a user can do in a chat. Each completes when it is stored what they did; an answer comes by itself. */
function chatOperations(chat: AiChat) {
  return {
    async sendChat(typed: string): Promise<void> {
      log('send-message', 'AI chat message sent', { chatId: chat.id, messageLength: typed.length })
      const text = typed.trim()
      if (!text) return
      await askAfter(chat, async ({ id }) => {
        await renewTranscript(chat)
        return ipcDB.aiChat.addMessage(id, aiChatMessageTemplate.byUser(id, text))
      })
    },

    editMessageAndRegenerate(chatMessageId: number, content: string): Promise<void> {
      log('edit-regenerate', 'AI chat message edit requested', { chatId: chat.id, chatMessageId })
      return askAfter(chat, async ({ id }) => {
        await renewTranscript(chat)
        return ipcDB.aiChat.editMessage(id, chatMessageId, content)
      })
    },

    /** Answers a question again, or finds another answer in the place of an old one. */
    refreshMessage(chatMessageId: number): Promise<void> {
      log('refresh', 'AI chat message refresh requested', { chatId: chat.id, chatMessageId })
      const prepare = async (): Promise<Question | undefined> => {
        await ensureAiChatBinding(chat)
        await renewTranscript(chat)
        const fresh = await ipcDB.aiChat.getOne(chat.id)
        const index = fresh.messages.findIndex(({ id }) => id === chatMessageId)
        if (index < 0) return undefined
        const end = fresh.messages[index]?.role === 'user' ? index + 1 : index
        return { chat: fresh, messages: fresh.messages.slice(0, end), refreshingMessageId: chatMessageId }
      }
      return streamController.startStream(chat.id, prepare, answerChat)
    },

    deleteMessage(chatMessageId: number): Promise<void> {
      log('delete', 'AI chat message deleted', { chatId: chat.id, chatMessageId })
      return changeQuietly(chat.id, () => ipcDB.aiChat.deleteMessage(chat.id, chatMessageId))
    },

    /** Forgets everything that was said. */
    resetContext: () => changeQuietly(chat.id, () => ipcDB.aiChat.removeAllMessages(chat.id)),

    async chooseService(serviceId: number): Promise<void> {
      showChat(await ipcDB.aiChat.updateAiService(chat.id, serviceId))
      const { aiServices, actions } = useAiServiceStore.getState()
      const chosen = aiServices.find(({ id }) => id === serviceId)
      // The one in use was deleted, and later chats would have none.
      if (selectedServiceId() === null && chosen) await actions.useAiService(chosen)
    },

    stop: () => streamController.abortStream(chat.id),
  }
}

/** None without a chat. */
export const useSseChat = (chat: AiChat | null) => useMemo(() => (chat ? chatOperations(chat) : undefined), [chat])
