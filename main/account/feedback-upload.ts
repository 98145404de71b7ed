/*
 * Uploads a feedback attachment and answers the server's record of the file. It first asks for a
 * signed address and puts the bytes there; when the server offers none, it sends them to the
 * server as a form instead. The request for the address and the put are repeated after passing
 * failures, through one helper. The other requests to the account server carry the user's token,
 * but the put does not.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { FeedbackUpload, UploadedFile } from '@shared/types/feedback'
import { isRecord } from '@shared/utils/is-record'
import {
  buildServerHeaders,
  buildServerUrl,
  fetchWithTimeout,
  isTimedOut,
  parseServerResponse,
  serverFormDataRequest,
  UNKNOWN_PATH_STATUS,
} from './server-client'

const SCOPE = 'feedback'
const DEFAULT_KIND = 'image'
/**
 * Two delays make three attempts: at once, after 300 ms, and after another 900 ms.
 */
const UPLOAD_RETRY_DELAYS_MS = [300, 900]
const RETRYABLE_UPLOAD_STATUS = [408, 425, 429, 500, 502, 503, 504]

interface UploadGrant {
  file: UploadedFile
  uploadSignedUrl?: string
}

const isRetryableUploadError = (error: unknown) =>
  isTimedOut(error) || /fetch failed|network|timed out/i.test(tryGetErrorMessage(error))

/** Answers the last reply, whatever it says. */
async function withRetries(request: () => Promise<Response>): Promise<Response> {
  for (const delay of UPLOAD_RETRY_DELAYS_MS) {
    try {
      const response = await request()
      // A reply outside the list ends the attempts even if it is a failure, such as 400, so
      // callers must check the status.
      if (!RETRYABLE_UPLOAD_STATUS.includes(response.status)) return response
    } catch (error) {
      if (!isRetryableUploadError(error)) throw error
    }
    await wait(delay)
  }
  // The last attempt stands outside the loop: its reply is returned even with a status like 503,
  // and its error is thrown unfiltered.
  return request()
}

const bytesOf = ({ file }: FeedbackUpload) => new Uint8Array(file.buffer as ArrayBuffer)

async function requestUploadUrl({ file, kind = DEFAULT_KIND, resourcePath }: FeedbackUpload) {
  // A size of NaN or -1 is replaced by the length of the buffer, while 0 is kept as given.
  const fileSize = Number.isFinite(file.size) && file.size >= 0 ? file.size : file.buffer.byteLength
  const body = JSON.stringify({ fileName: file.name, fileSize, scope: SCOPE, kind, resourcePath })
  const headers = await buildServerHeaders({ includeJsonContentType: true, withAuth: true })
  const url = buildServerUrl('/api/v1/files/upload-url')
  // The headers go back with the response because parseServerResponse takes them too.
  return { headers, response: await withRetries(() => fetchWithTimeout(url, { method: 'POST', headers, body })) }
}

/** The address itself is the permission, so neither the account's token nor the device goes along. */
async function uploadFileToSignedUrl(url: string | undefined, upload: FeedbackUpload): Promise<void> {
  if (!url) throw new Error('Missing uploadSignedUrl')
  const { type } = upload.file
  // Without a type, no Content-Type is set here, whereas the form below falls back to a general
  // one.
  const headers = new Headers(type ? { 'Content-Type': type } : undefined)
  const request = { method: 'PUT', headers, body: bytesOf(upload) }
  const { ok, status, statusText } = await withRetries(() => fetchWithTimeout(url, request))
  if (!ok) throw new Error(`Failed to upload file to presigned URL: ${status} ${statusText}`)
}

async function uploadAttachmentByMultipart(upload: FeedbackUpload): Promise<UploadedFile> {
  const { file, kind = DEFAULT_KIND, resourcePath } = upload
  const formData = new FormData()
  formData.append('file', new Blob([bytesOf(upload)], { type: file.type || 'application/octet-stream' }), file.name)
  formData.append('scope', SCOPE)
  formData.append('kind', kind)
  if (resourcePath) formData.append('resourcePath', resourcePath)
  const grant = await serverFormDataRequest<UploadGrant>('/api/v1/files/upload', { formData, withAuth: true })
  // The reply to the form may itself name a signed address, and then the bytes have to be put
  // there as well.
  if (grant.uploadSignedUrl) await uploadFileToSignedUrl(grant.uploadSignedUrl, upload)
  return grant.file
}

async function needsMultipart(response: Response): Promise<boolean> {
  if (UNKNOWN_PATH_STATUS.includes(response.status)) return true
  if (response.status !== 400) return false
  // A 400 whose body is not JSON counts as an ordinary failure and does not lead to the form.
  const body: unknown = await response.json().catch(() => undefined)
  return isRecord(body) && isRecord(body.errors) && body.errors.code === 'presignedUploadNotSupported'
}

export async function uploadAttachment(upload: FeedbackUpload): Promise<UploadedFile> {
  const { headers, response } = await requestUploadUrl(upload)
  if (!response.ok) {
    // needsMultipart may read the body, and a body can be read only once. The clone leaves the
    // original for parseServerResponse.
    if (await needsMultipart(response.clone())) return uploadAttachmentByMultipart(upload)
    return parseServerResponse('/api/v1/files/upload-url', response, headers)
  }
  const grant = (await response.json()) as UploadGrant
  // A successful reply without an address also leads to the form.
  if (!grant.uploadSignedUrl) return uploadAttachmentByMultipart(upload)
  await uploadFileToSignedUrl(grant.uploadSignedUrl, upload)
  return grant.file
}
