/** A cancelled request or stream is a stop, not a failure. */
export function isAbortErrorMessage(message?: string | null): boolean {
  const text = message?.trim().toLowerCase() ?? ''
  return text === 'aborterror' || text.includes('aborted')
}
