import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { hasWords } from '@shared/ai/reasoning'
import type { AiChat, ListedAiChat } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { Language } from '@shared/types/enums'
import i18next from 'i18next'
import { create, type StoreApi } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { resolveAiChatProvider } from './ai/chat-provider'
import { askForTitle } from './ai/chat-title'
import { useSpaceStore } from './space.store'
import { without } from './without'

/** Work for an AI service that needs no conversation. */
export enum AiTaskType {
  AutoSummary = 'autoSummary',
}

interface AiTaskState {
  enabled: boolean
  /** By media id. */
  runningStatus: Record<number, boolean>
}

export type AiChatSortBy = 'updatedAt' | 'createdAt' | 'title'

interface AiData {
  /** The free chats of the current space. Those about notes live in `useNoteAiChatStore`. */
  aiChatList: ListedAiChat[]
  aiChat: AiChat | null
  isLoaded: boolean
  aiChatSearchVal: string
  aiChatSortBy: AiChatSortBy
  /** By chat id, of free chats and of those about notes: the answer so far. */
  latestAiResponse: Record<number, string>
  /** Chats whose service is busy, and the moment when it will be asked again, in milliseconds since the epoch. */
  pausedUntil: Record<number, number>
  /** Chats that are being answered. */
  chatMessageLoading: Record<number, boolean>
  /** Chats whose title is being found. */
  chatTitleLoading: Record<number, boolean>
  /** The message whose answer is being replaced. */
  refreshingMessageId: Record<number, number | undefined>
  aiTasks: Record<AiTaskType, AiTaskState>
}

type AiStore = AiData & { actions: ReturnType<typeof aiActions> }

const nothing: AiData = {
  aiChatList: [],
  aiChat: null,
  isLoaded: false,
  aiChatSearchVal: '',
  aiChatSortBy: 'updatedAt',
  latestAiResponse: {},
  pausedUntil: {},
  chatMessageLoading: {},
  chatTitleLoading: {},
  refreshingMessageId: {},
  aiTasks: { [AiTaskType.AutoSummary]: { enabled: false, runningStatus: {} } },
}

function log(name: string, message: string, chatId: number): void {
  OBS_LOGGER.info({ event: `ai.chat.${name}`, message, context: { chatId } })
}

/**
 * Whether a title may still be given to the chat without asking the user. The chat may be older than the choice of the
 * language, so the default title counts in every language that this page has loaded, English always among them.
 */
const hasDefaultTitle = ({ title }: AiChat) =>
  Object.values(Language).some(
    (language) => i18next.getResource(language, 'translation', I18nKey.aiChat.defaultChat.title) === title,
  )

/** The service is asked for a title after the first exchange only. Questions that it could not answer don't count. */
export const canBeTitled = ({ messages }: AiChat) =>
  messages.filter((message) => message.role === 'assistant' && hasWords(message)).length === 1

const toListed = ({ id, title, createdAt, updatedAt, messages }: AiChat): ListedAiChat => ({
  ...{ id, title, createdAt, updatedAt },
  messageCount: messages.filter(({ hidden }) => !hidden).length,
})

function aiActions(set: StoreApi<AiData>['setState'], get: () => AiData) {
  /** Answers may come late. The chat that was chosen last is the one that opens. */
  let choice = 0

  function onUpdateChat(chat: AiChat): void {
    set(({ aiChat, aiChatList }) => ({
      aiChat: aiChat?.id === chat.id ? chat : aiChat,
      aiChatList: aiChatList.map((one) => (one.id === chat.id ? toListed(chat) : one)),
    }))
  }

  async function updateChatTitle(chatId: number, title: string): Promise<void> {
    log('title.update', 'Updating AI chat title', chatId)
    onUpdateChat(await ipcDB.aiChat.updateTitle(chatId, title))
  }

  return {
    onUpdateChat,
    updateChatTitle,

    /** Opens the chat with the id; without one, keeps the open chat, or opens the newest. */
    loadList: (chatId?: number): Promise<ListedAiChat[]> =>
      observeOperation({
        event: 'ai.chat.list.load',
        context: { requestedChatId: chatId ?? null },
        handler: async (operation) => {
          const { currentSpaceId } = useSpaceStore.getState()
          const ownChoice = chatId ? ++choice : choice
          const aiChatList = await ipcDB.aiChat.getAll(currentSpaceId)
          const wantedId = chatId ?? get().aiChat?.id ?? aiChatList[0]?.id
          const wanted = aiChatList.find(({ id }) => id === wantedId)
          const aiChat = wanted ? await ipcDB.aiChat.getOne(wanted.id) : null
          // The list of a space that the user has left meanwhile comes too late.
          if (useSpaceStore.getState().currentSpaceId !== currentSpaceId) return get().aiChatList
          set({ aiChatList, isLoaded: true, ...(ownChoice === choice && { aiChat }) })
          operation.end({ status: 'success', context: { listSize: aiChatList.length } })
          return aiChatList
        },
      }),

    async loadBy(chatId: number): Promise<void> {
      const ownChoice = ++choice
      const aiChat = await ipcDB.aiChat.getOne(chatId)
      if (ownChoice === choice) set({ aiChat })
    },

    async removeChat({ id }: ListedAiChat): Promise<void> {
      log('remove', 'Removing AI chat', id)
      await ipcDB.aiChat.remove(id)
      set(({ aiChat, aiChatList }) => ({
        aiChat: aiChat?.id === id ? null : aiChat,
        aiChatList: aiChatList.filter((chat) => chat.id !== id),
      }))
    },

    /**
     * Lets the chat's service find a title after the first exchange. By itself it replaces only a default title.
     * Answers whether the chat has a new one; a service that fails leaves the old one and rejects.
     */
    regenerateTitle: (chatId: number, { isAutomatic = false } = {}): Promise<boolean> =>
      observeOperation({
        event: 'ai.chat.title.regenerate',
        context: { chatId },
        handler: async (operation) => {
          const chat = await ipcDB.aiChat.getOne(chatId)
          const resolved = resolveAiChatProvider(chat)
          if (!canBeTitled(chat) || 'error' in resolved || (isAutomatic && !hasDefaultTitle(chat))) {
            operation.end({ status: 'cancel', message: 'Title regeneration skipped' })
            return false
          }
          set(({ chatTitleLoading }) => ({ chatTitleLoading: { ...chatTitleLoading, [chatId]: true } }))
          try {
            const title = await askForTitle(resolved.provider, chat)
            const isStillDefault = !isAutomatic || hasDefaultTitle(await ipcDB.aiChat.getOne(chatId))
            if (title && isStillDefault) await updateChatTitle(chatId, title)
            operation.end({ status: 'success', context: { titleLength: title.length } })
            return title !== '' && isStillDefault
          } catch (error) {
            const extra = { error: tryGetErrorMessage(error) }
            operation.end({ status: 'fail', message: 'Failed to regenerate AI chat title', extra })
            throw error
          } finally {
            set(({ chatTitleLoading }) => ({ chatTitleLoading: without(chatTitleLoading, chatId) }))
          }
        },
      }),

    onMessageStream(chatId: number, text: string): void {
      set(({ latestAiResponse }) => ({ latestAiResponse: { ...latestAiResponse, [chatId]: text } }))
    },

    onAnswerPause(chatId: number, seconds: number): void {
      set(({ pausedUntil }) => ({ pausedUntil: { ...pausedUntil, [chatId]: Date.now() + seconds * 1000 } }))
    },

    /** From now on the chat is being answered. A message id names what the new answer will replace. */
    onAnswerStart(chatId: number, refreshingMessageId?: number): void {
      set((store) => ({
        latestAiResponse: without(store.latestAiResponse, chatId),
        chatMessageLoading: { ...store.chatMessageLoading, [chatId]: true },
        refreshingMessageId: { ...store.refreshingMessageId, [chatId]: refreshingMessageId },
      }))
    },

    onAnswerEnd(chatId: number): void {
      set((store) => ({
        pausedUntil: without(store.pausedUntil, chatId),
        latestAiResponse: without(store.latestAiResponse, chatId),
        chatMessageLoading: without(store.chatMessageLoading, chatId),
        refreshingMessageId: without(store.refreshingMessageId, chatId),
      }))
    },

    setSearchVal: (aiChatSearchVal: string) => set({ aiChatSearchVal }),
    setSortBy: (aiChatSortBy: AiChatSortBy) => set({ aiChatSortBy }),

    setAiTask(type: AiTaskType, changes: Partial<AiTaskState>): void {
      set(({ aiTasks }) => {
        const task = aiTasks[type]
        const runningStatus = { ...task.runningStatus, ...changes.runningStatus }
        return { aiTasks: { ...aiTasks, [type]: { ...task, ...changes, runningStatus } } }
      })
    },
  }
}

/** The free chats, and every answer that is on its way. */
export const useAiStore = create<AiStore>()((set, get) => ({ ...nothing, actions: aiActions(set, get) }))

/** @public */
export const useAiDataSelector = () => useAiStore(useShallow(({ actions, ...data }) => data))
export const useAiActionsSelector = () => useAiStore((store) => store.actions)
