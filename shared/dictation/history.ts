import type { CommonRecord } from '@shared/types/records'

/** One finished dictation. */
export interface DictationHistory extends CommonRecord {
  startTime: Date
  endTime: Date
  /** As it was spoken. */
  content: string
  /** What an AI service made of it. */
  aiOutput: string | null
  aiServiceId: string | null
  aiPromptId: string | null
  language: string
  model: string
  spaceId: number
}

export interface DictationPage {
  /** Looked for in what was spoken, in what an AI service made of it, and in the name of the model. */
  search?: string
  limit: number
  offset: number
}

type Required = 'startTime' | 'endTime' | 'content' | 'language' | 'model'

export type NewDictationHistory = Pick<DictationHistory, Required> &
  Partial<Omit<DictationHistory, Required | keyof CommonRecord>>
