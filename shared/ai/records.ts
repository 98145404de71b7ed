import type { AiChatRole } from '@shared/types/ai-chat-message'
import type { AiServiceType } from '@shared/types/enums'
import type { CommonRecord } from '@shared/types/records'

/** Stands for the built-in service wherever a record names a service. */
export const OFFICIAL_AI_SERVICE_ID = 0

/** A service that the user has set up. Its key stays in the main process. */
export interface AiServiceRecord extends CommonRecord {
  name: string
  service: AiServiceType
  baseUrl: string
  model: string
  hasApiKey: boolean
}

export interface NewAiService extends Pick<AiServiceRecord, 'name' | 'service' | 'baseUrl' | 'model'> {
  apiKey?: string
}

/** A key that is not named stays as it is; an empty one is removed. */
export type AiServiceChanges = Partial<Omit<NewAiService, 'service'>>

export interface AiMessage {
  role: AiChatRole
  content: string
}

export interface AiChatMessage extends AiMessage, CommonRecord {
  aiChatId: number
  isFinished: boolean
  isFailed: boolean
  /**
   * Why the answer broke off: a translation key, or the service's own words. A failed one without it is only a reason. One
   * that the user has stopped has not failed, and has it too.
   */
  failure: string | null
  /** Goes to the AI service but is not shown, as the transcript of a note's chat. */
  hidden: boolean
}

export type NewAiChatMessage = Omit<AiChatMessage, keyof CommonRecord | 'aiChatId'>

export interface AiChat extends CommonRecord {
  title: string
  /** Both are set for a chat about a transcription, and null for a free one. */
  mediaId: number | null
  runHistoryId: number | null
  /** Null until the first question: then the service of the moment answers, and is written down. */
  aiServiceId: number | null
  spaceId: number
  messages: AiChatMessage[]
  /** Also of a service that has been removed, whose name is still shown. */
  aiService: Omit<AiServiceRecord, 'hasApiKey'> | null
}

/** A chat as the list of chats shows it. */
export interface ListedAiChat extends Pick<AiChat, 'id' | 'title' | 'createdAt' | 'updatedAt'> {
  /** Without hidden ones. */
  messageCount: number
}

export interface NewAiChat extends Pick<AiChat, 'title' | 'aiServiceId'> {
  mediaId?: number
  runHistoryId?: number
  messages: NewAiChatMessage[]
}

export interface AiPrompt extends CommonRecord {
  name: string
  content: string
  category: string
  isCommonUse: boolean
}

export type NewAiPrompt = Pick<AiPrompt, 'name' | 'content' | 'category'> & { isCommonUse?: boolean }

/** What is made of a dictated text. */
export interface DictationPrompt extends CommonRecord {
  name: string
  content: string
  isInput: boolean
}

export type NewDictationPrompt = Pick<DictationPrompt, 'name' | 'content'> & { isInput?: boolean }
