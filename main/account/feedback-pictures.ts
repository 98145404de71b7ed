import { randomUUID } from 'node:crypto'
import { CUSTOM_FEEDBACK_PROTOCOL_HOST, CUSTOM_FILE_PROTOCOL } from '@shared/constants/custom-scheme'

/** Longer than a page keeps an address. */
const LIFETIME_MS = 60 * 60 * 1000

const pictures = new Map<string, { url: string; expiresAt: number }>()

/**
 * A page reaches no foreign address. It gets one of ours for each picture, which says nothing about where it lies.
 */
export function shareFeedbackPicture(url: string): string {
  if (!/^https?:/i.test(url)) throw new Error(`Not a picture's address: ${url.split(':')[0]}`)
  const now = Date.now()
  for (const [id, { expiresAt }] of pictures) if (expiresAt < now) pictures.delete(id)
  const id = randomUUID()
  pictures.set(id, { url, expiresAt: now + LIFETIME_MS })
  return `${CUSTOM_FILE_PROTOCOL}://${CUSTOM_FEEDBACK_PROTOCOL_HOST}/${id}`
}

export const findFeedbackPicture = (id: string) => pictures.get(id)?.url
