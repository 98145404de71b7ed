export const PLYR_MEDIA_ERROR_NAME_MAP: Record<number, string> = {
  1: 'MEDIA_ERR_ABORTED',
  2: 'MEDIA_ERR_NETWORK',
  3: 'MEDIA_ERR_DECODE',
  4: 'MEDIA_ERR_SRC_NOT_SUPPORTED',
}

export type PlyrErrorHandlingResult =
  | { kind: 'ignore'; reason: 'missing-media-error'; eventType: string }
  | { kind: 'ignore'; reason: 'aborted'; code: 1; name: string }
  | { kind: 'media-error'; code: number; name: string }

interface PlayerErrorEvent {
  type: string
  stopPropagation?(): void
  detail?: unknown
}

type Detail = { plyr?: { media?: { error?: { code?: unknown } | null } | null } } | null | undefined

/** Also stops the event: at the window it would pass for an uncaught error. */
export function getPlyrErrorHandlingResult(event: PlayerErrorEvent): PlyrErrorHandlingResult {
  event.stopPropagation?.()
  const code = (event.detail as Detail)?.plyr?.media?.error?.code
  if (typeof code !== 'number' || code === 0) {
    return { kind: 'ignore', reason: 'missing-media-error', eventType: event.type }
  }
  const name = PLYR_MEDIA_ERROR_NAME_MAP[code] ?? 'UNKNOWN'
  // Switching the source aborts the running load, which is no failure.
  return code === 1 ? { kind: 'ignore', reason: 'aborted', code, name } : { kind: 'media-error', code, name }
}
