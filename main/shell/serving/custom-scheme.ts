/*
 * Answers the requests that pages make under the app's own scheme. The path is decoded once, then
 * the host decides who serves it, and the result is either a finished Response or a Refusal, which
 * is logged and turned into a short HTML answer. Media and resources are sent from here, feedback
 * pictures are fetched from a remote address, and model and web files are redirected to the local
 * server. Local paths are checked for where they lead before a file is sent or pointed to.
 */
import nodePath, { dirname, join, type PlatformPath } from 'node:path'
import { findFeedbackPicture } from '@main/account/feedback-pictures'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { isAnswering } from '@main/core/disk-turns'
import { isInside } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { pathAccess } from '@main/core/path-access'
import { realLocation } from '@main/core/real-location'
import { protocol } from '@platform'
import {
  CUSTOM_FEEDBACK_PROTOCOL_HOST,
  CUSTOM_FILE_PROTOCOL,
  CUSTOM_MEDIA_PROTOCOL_HOST,
  CUSTOM_ONNX_MODEL_PROTOCOL_HOST,
  CUSTOM_RESOURCE_PROTOCOL_HOST,
  CUSTOM_WEB_PROTOCOL_HOST,
} from '@shared/constants/custom-scheme'
import { normalizeError } from '@shared/log/errors'
import { inferContentType } from './content-types'
import { sendMediaFile } from './media-file'
import { passImage } from './picture'
import { isRegularFile, sendFile } from './send-file'

const PICTURE_TIMEOUT_MS = 30_000
const LOG_EVENT = 'custom-file-protocol.handle-request'

/**
 * A refused request, described for both sides: status and body go to the page, message and
 * filePath only to the log.
 */
interface Refusal {
  status: number
  body: string
  message: string
  filePath?: string
}

const NOT_ALLOWED: Refusal = { status: 502, body: '<h1>not allow access</h1>', message: 'Access not allowed' }
const NO_MODEL_FOLDER: Refusal = {
  status: 502,
  body: '<h1>model path not set</h1>',
  message: 'Model path not configured',
}

function notFound(kind: 'Media' | 'Resource' | 'Model' | 'Web', filePath: string): Refusal {
  return { status: 404, body: '<h1>file not found</h1>', message: `${kind} file not found`, filePath }
}

/** Lets the pages of every window load "quillmere://" addresses. */
export function initProtocol(): void {
  protocol.handle(CUSTOM_FILE_PROTOCOL, handleSchemeRequest)
}

export async function handleSchemeRequest(request: Request): Promise<Response> {
  const { host, pathname } = new URL(request.url)
  const context = { url: request.url, host, pathUrl: decode(pathname) }
  try {
    const answer = await route(request, host, context.pathUrl)
    // A finished Response passes without a warning, even when its own status is an error.
    if (answer instanceof Response) return answer
    const { status, body, message, filePath } = answer
    OBS_LOGGER.warn({ event: LOG_EVENT, status: 'fail', message, context: { ...context, filePath } })
    return new Response(body, { status })
  } catch (error) {
    const message = 'Custom file protocol request failed unexpectedly'
    OBS_LOGGER.error({ event: LOG_EVENT, status: 'fail', message, context, extra: { error: normalizeError(error) } })
    // Thrown on, so the request itself fails instead of getting an answer.
    throw error
  }
}

async function route(request: Request, host: string, pathUrl: string): Promise<Response | Refusal> {
  // The URL parser adds no slash for a scheme it does not know, so an address of just a host has
  // an empty path.
  if (!pathUrl) return NOT_ALLOWED
  switch (host) {
    case CUSTOM_MEDIA_PROTOCOL_HOST:
      return serveMedia(request, normalizeMediaRequestPath(pathUrl))
    case CUSTOM_RESOURCE_PROTOCOL_HOST:
      return serveResource(request, pathUrl)
    case CUSTOM_ONNX_MODEL_PROTOCOL_HOST: {
      // Read at each request, so a newly chosen folder counts at once.
      const folder = configStore.getValue('onnxModelPath')
      return folder ? redirectToFile('Model', folder, pathUrl) : NO_MODEL_FOLDER
    }
    case CUSTOM_WEB_PROTOCOL_HOST:
      return redirectToFile('Web', join(CONFIG.dirs.staticResources, 'web'), pathUrl)
    case CUSTOM_FEEDBACK_PROTOCOL_HOST:
      // Drops the leading slash, which leaves the id.
      return servePicture(pathUrl.slice(1))
    default:
      return NOT_ALLOWED
  }
}

/** Fetched without the account's headers: the address is all that the picture needs. */
async function servePicture(id: string): Promise<Response | Refusal> {
  // The page can only name an id. What is fetched is the address found for it.
  const url = findFeedbackPicture(id)
  if (!url) return NOT_ALLOWED
  // The time limit runs on while the body is being read, not just until the headers arrive.
  const remote = await fetch(url, { signal: AbortSignal.timeout(PICTURE_TIMEOUT_MS) })
  return remote.ok ? passImage(remote) : new Response(null, { status: remote.status })
}

async function serveMedia(request: Request, filePath: string): Promise<Response | Refusal> {
  // Only a root folder is its own parent, so the first check catches "media/", which names no
  // file.
  if (dirname(filePath) === filePath || !(await isAnswering(filePath))) return notFound('Media', filePath)
  // Asked before the look at the file, so that a forbidden path is refused alike whether or not a
  // file is there.
  if (!pathAccess.canRead(filePath)) return NOT_ALLOWED
  if (!(await isRegularFile(filePath))) return notFound('Media', filePath)
  return sendMediaFile(request, filePath)
}

async function serveResource(request: Request, pathUrl: string): Promise<Response | Refusal> {
  const { appPath } = CONFIG.dirs
  // While pages come from the development server, "dist/development" holds none of their files.
  const sources = CONFIG.isDev ? [join(appPath, '..', '..', 'renderer', 'public')] : []
  // A folder that the path would leave drops out here, and the built pages come before the
  // sources.
  const candidates = [join(appPath, 'renderer'), ...sources].flatMap((folder) => fileBelow(folder, pathUrl) ?? [])
  for (const filePath of candidates) {
    if (await isRegularFile(filePath)) return sendFile(request, filePath, inferContentType(filePath))
  }
  // No candidate at all means that the path led out of each folder. Otherwise the file is just
  // missing.
  return candidates[0] ? notFound('Resource', candidates[0]) : NOT_ALLOWED
}

async function redirectToFile(kind: 'Model' | 'Web', folder: string, pathUrl: string): Promise<Response | Refusal> {
  const filePath = fileBelow(folder, pathUrl)
  if (!filePath) return NOT_ALLOWED
  if (!(await isRegularFile(filePath))) return notFound(kind, filePath)
  return new Response(null, { status: 302, headers: { location: buildLocalFilesRedirectUrl(filePath) } })
}

function buildLocalFilesRedirectUrl(filePath: string): string {
  // URLSearchParams encodes the path, so the "&" in "a&b.onnx" does not start a second parameter.
  return `http://localhost:${CONFIG.server.localServerPort}/files?${new URLSearchParams({ path: filePath })}`
}

/** Undefined when ".." or a link leads out of the folder. */
function fileBelow(folder: string, pathUrl: string): string | undefined {
  const filePath = join(folder, pathUrl)
  // join has resolved ".." by now, and this follows links, so either way out shows in the real
  // path. The folder is resolved as well, or one that is itself reached through a link would seem
  // not to contain its own files.
  const real = realLocation(filePath)
  return real && isInside(realLocation(folder) ?? folder, real) ? filePath : undefined
}

/** From the decoded path of a media address, where a Windows drive is written "/C:/", to a file path. */
export function normalizeMediaRequestPath(pathUrl: string, paths: PlatformPath = nodePath): string {
  // The slash goes only before a drive letter: "/C:/Users/me" loses it, "/home/me" keeps it.
  return paths.normalize(pathUrl.trim().replace(/^\/(?=[a-z]:\/)/i, ''))
}

function decode(pathname: string): string {
  try {
    return decodeURIComponent(pathname)
  } catch {
    // A stray "%" makes the decoding throw. The path is then used as it came.
    return pathname
  }
}
