import { setTimeout } from 'node:timers/promises'
import { findPlayableCopy } from '@main/converter/playable-copy'
import { findPlayerTrouble } from '@main/converter/player-trouble'
import { OBS_LOGGER } from '@main/core/logger'
import { tryGetErrorMessage } from '@shared/log/errors'
import { inferMediaContentType } from './content-types'
import { sendFile } from './send-file'

/**
 * An hour of sound takes a fraction of this. After it, as from a slow disk, the player gets the file itself, and the next
 * one the copy. A file whose format changes would stop halfway, so its copy is worth waiting for.
 */
const PATIENCE_MS = { times: 8000, changes: 20_000 }
const PARAMETER = 'as'
type Version = 'copy' | 'file'

/**
 * Sends a media file, or the copy that players play better. Which of the two is decided once for a player, by an address
 * of its own: pieces of both would not fit together.
 */
export async function sendMediaFile(request: Request, filePath: string): Promise<Response> {
  const url = new URL(request.url)
  const version = url.searchParams.get(PARAMETER) as Version | null
  const copy = version === 'copy' && (await findPlayableCopy(filePath))
  if (copy) return sendFile(request, copy, 'audio/x-matroska')
  const trouble = !version && isPlayerStarting(request) && (await findPlayerTrouble(filePath))
  if (!trouble) return sendFile(request, filePath, inferMediaContentType(filePath))
  const answer: Version = (await isCopyReady(filePath, PATIENCE_MS[trouble])) ? 'copy' : 'file'
  url.searchParams.set(PARAMETER, answer)
  return new Response(null, { status: 302, headers: { location: url.href } })
}

function isPlayerStarting({ headers }: Request): boolean {
  return /^(audio|video)$/.test(headers.get('sec-fetch-dest') ?? '') && /^bytes=0-/.test(headers.get('range') ?? '')
}

async function isCopyReady(filePath: string, patienceMs: number): Promise<boolean> {
  const copying = findPlayableCopy(filePath).then(Boolean, (error) => {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ event: 'media-file.copy-failed', context: { filePath }, extra })
    return false
  })
  return Promise.race([copying, setTimeout(patienceMs, false, { ref: false })])
}
