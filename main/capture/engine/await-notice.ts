import type { CaptureNotice, CaptureSession } from './capture-session'

/**
 * Resolves with the first value that `judge` makes of a notice, and rejects with what it throws.
 * After `timeoutMs` it rejects with what `onTimeout` answers, or resolves with nothing without one.
 */
export function awaitNotice<Value>(
  session: CaptureSession,
  timeoutMs: number,
  judge: (notice: CaptureNotice) => Value | undefined,
  onTimeout?: () => Error,
): Promise<Value | undefined> {
  return new Promise((resolve, reject) => {
    const settle = (finish: () => void) => {
      clearTimeout(timer)
      session.off('sessionEvent', listen)
      finish()
    }
    const listen = (notice: CaptureNotice) => {
      try {
        const value = judge(notice)
        if (value !== undefined) settle(() => resolve(value))
      } catch (error) {
        settle(() => reject(error))
      }
    }
    const timer = setTimeout(() => settle(() => (onTimeout ? reject(onTimeout()) : resolve(undefined))), timeoutMs)
    session.on('sessionEvent', listen)
  })
}

/** Resolves with true when the process has gone, also if it had before, and with false when it takes longer. */
export async function awaitEnd(session: CaptureSession, timeoutMs: number): Promise<boolean> {
  if (session.isEnded) return true
  const hasEnded = await awaitNotice(session, timeoutMs, ({ type }) => type === 'exited' || undefined)
  return hasEnded ?? session.isEnded
}
