interface Wrapper {
  error?: Wrapper & { message?: unknown }
}

/** The message of anything that was thrown, also of the wrappers that HTTP clients put around a server's error. */
export function tryGetErrorMessage(thrown: unknown, defaultMessage?: string): string {
  if (typeof thrown === 'string') return thrown
  const inner = (thrown as Wrapper | null | undefined)?.error
  const wrapped = inner?.message || inner?.error?.message
  if (wrapped) return String(wrapped)
  return thrown instanceof Error ? thrown.message : defaultMessage || String(thrown)
}

export function serializeErrorForLog(thrown: unknown): Record<string, string | undefined> {
  if (!(thrown instanceof Error)) return { value: String(thrown) }
  return { type: thrown.name || 'Error', message: thrown.message, stack: thrown.stack }
}

export function normalizeError(thrown: unknown): { name?: string; message: string; stack?: string } {
  if (thrown instanceof Error) return { name: thrown.name, message: thrown.message, stack: thrown.stack }
  if (typeof thrown === 'string') return { message: thrown }
  if (typeof thrown === 'object' && thrown) return { message: String(Reflect.get(thrown, 'message') ?? thrown) }
  return { message: 'Unknown error' }
}

/** The `code` of a system error, such as "ENOENT". */
export function errorCode(thrown: unknown): string | undefined {
  const code = (thrown as { code?: unknown } | null | undefined)?.code
  return typeof code === 'string' ? code : undefined
}

/** Whether the file system or the database failed for want of room, also where another error wraps theirs. */
export function isDiskFull(thrown: unknown): boolean {
  const cause = thrown instanceof Error ? thrown.cause : undefined
  return [thrown, cause].some((error) => /^(ENOSPC|EDQUOT|SQLITE_FULL)$/.test(errorCode(error) ?? ''))
}

/** The same, as a program says it, which can only write text. */
export const tellsOfFullDisk = (text: string) => /\b(ENOSPC|EDQUOT)\b|no space left|disk quota exceeded/i.test(text)

/** Whether another program, such as a backup, has held the library for longer than a write waits. */
export const isLibraryHeld = (thrown: unknown): boolean => errorCode(thrown)?.startsWith('SQLITE_BUSY') ?? false
