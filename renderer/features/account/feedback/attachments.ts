import { API } from '@renderer/services/api'
import type { FeedbackAttachment, NewFeedbackMessage } from '@shared/types/feedback'
import { isRecord } from '@shared/utils/is-record'

const ATTACHMENT_URL_CACHE_TTL = 55 * 60 * 1000
const ATTACHMENT_URL_FAILURE_CACHE_TTL = 60 * 1000

/** An attachment as it is shown; what is ours alone never leaves the window. */
export interface AttachmentEntry extends FeedbackAttachment {
  /** Of a file that was chosen on this computer. */
  previewUrl?: string
  uploadStatus?: 'uploading' | 'ready' | 'error'
  /** A translated text. */
  uploadError?: string
}

const attachmentUrlCache = new Map<string, { url?: string; expiresAt: number }>()
const attachmentUrlRequestCache = new Map<string, Promise<string | undefined>>()
const attachmentPreviewUrlCache = new Map<string, string>()

export function parseAttachmentMetadata(text?: string | null): AttachmentEntry[] {
  try {
    const list: unknown = JSON.parse(text || '[]')
    return Array.isArray(list) ? list.filter((entry) => isRecord(entry) && typeof entry.fileId === 'string') : []
  } catch {
    return []
  }
}

/** What a message says of its files. Without any, it says nothing. */
export function describeAttachments(entries: AttachmentEntry[]): Partial<NewFeedbackMessage> {
  if (entries.length === 0) return {}
  const sent = entries.map(({ previewUrl, uploadStatus, uploadError, ...entry }) => entry)
  return { attachments: sent.map(({ fileId }) => fileId), attachmentMetadata: JSON.stringify(sent) }
}

export function describeFile(fileId: string, { name, size, type }: File): AttachmentEntry {
  return { fileId, kind: 'image', visibility: 'shared', fileName: name, fileSize: size, mimeType: type }
}

/** Fails when the server names no address. */
export const defaultResolveAttachmentUrl = async (fileId: string) => (await API.feedback.getAttachmentUrl(fileId)).url

/** From now on the picture shows from this computer, wherever the uploaded file appears. */
export function registerFeedbackAttachmentPreview(fileId: string, previewUrl: string): void {
  if (previewUrl.startsWith('blob:')) attachmentPreviewUrlCache.set(fileId, previewUrl)
}

export const hasFeedbackAttachmentPreviewUrl = (previewUrl: string) =>
  [...attachmentPreviewUrlCache.values()].includes(previewUrl)

export type ResolveUrl = typeof defaultResolveAttachmentUrl

export interface ShownUrl {
  status: 'loading' | 'ready' | 'error'
  url?: string
}

/** What can be shown without asking. */
export function knownUrl({ fileId, previewUrl }: AttachmentEntry): ShownUrl {
  const preview = previewUrl ?? attachmentPreviewUrlCache.get(fileId)
  if (preview) return { status: 'ready', url: preview }
  const cached = attachmentUrlCache.get(fileId)
  if (cached && cached.expiresAt > Date.now()) return { status: cached.url ? 'ready' : 'error', url: cached.url }
  attachmentUrlCache.delete(fileId)
  return { status: 'loading' }
}

/** Galleries that need the same file at the same time share one request. */
export function requestUrl(fileId: string, resolve: ResolveUrl): Promise<string | undefined> {
  const pending = attachmentUrlRequestCache.get(fileId)
  if (pending) return pending
  const request = resolve(fileId)
    .catch(() => undefined)
    .finally(() => attachmentUrlRequestCache.delete(fileId))
  attachmentUrlRequestCache.set(fileId, request)
  return request
}

export function rememberUrl(fileId: string, url?: string): ShownUrl {
  const lifetime = url ? ATTACHMENT_URL_CACHE_TTL : ATTACHMENT_URL_FAILURE_CACHE_TTL
  attachmentUrlCache.set(fileId, { url, expiresAt: Date.now() + lifetime })
  return { status: url ? 'ready' : 'error', url }
}
