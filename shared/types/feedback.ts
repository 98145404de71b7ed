import type { FeedbackType } from './enums'

/** As the account server keeps it; times are ISO texts. */
export interface FeedbackThread {
  id: string
  type: string
  /** The text that opened the thread. */
  content: string
  /** "waiting_user" once the support side has answered, "closed" once the user has completed it. */
  status: string
  createdAt: string
  lastMessageAt?: string | null
  userLastReadAt?: string | null
}

export interface FeedbackSummary {
  latestThreadId?: string | null
  hasUnread: boolean
  unreadCount: number
}

export interface FeedbackMessage {
  id: string
  /** "user" for the user's own messages. */
  role: string
  /** Markdown. */
  content: string
  /** JSON text of a list of attachments. */
  attachmentMetadata?: string | null
  createdAt: string
}

export interface FeedbackInitData {
  summary: FeedbackSummary
  threads: FeedbackThread[]
  messages?: FeedbackMessage[]
}

/** What a message says of a file that came with it. */
export interface FeedbackAttachment {
  fileId: string
  kind: 'image' | 'log'
  /** Only "shared" ones are for the user to see. */
  visibility: string
  fileName?: string
  fileSize?: number
  mimeType?: string
}

export interface NewFeedbackMessage {
  content: string
  /** Ids of uploaded files. */
  attachments?: string[]
  attachmentMetadata?: string
}

export interface NewFeedbackThread extends NewFeedbackMessage {
  type: FeedbackType
  log: string
  includeLog: boolean
  /** Kept for every try of one draft, so that the server makes one thread of them. */
  clientRequestId?: string
  email?: string
}

export interface FeedbackUpload {
  file: { name: string; type: string; size: number; buffer: ArrayBuffer | Uint8Array }
  kind?: string
  resourcePath?: string
}

export interface UploadedFile {
  id: string
}
