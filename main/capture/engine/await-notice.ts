import { sizeOfFile } from '@main/core/files'
import { onStandstill, onTimeout } from '@main/core/standstill'
import { withTimeout } from '@shared/utils/with-timeout'
import type { CaptureNotice, CaptureSession } from './capture-session'

/**
 * Resolves with the first value that `judge` makes of a notice, and rejects with what it throws. After `limitMs` it
 * resolves with nothing. With `explain`, for a start, it waits as long as the process works, and rejects with that error
 * once it has stood still for so long: a busy computer may take its time.
 */
export function awaitNotice<Value>(
  session: CaptureSession,
  limitMs: number,
  judge: (notice: CaptureNotice) => Value | undefined,
  explain?: () => Error,
): Promise<Value | undefined> {
  return new Promise((resolve, reject) => {
    const settle = (finish: () => void) => {
      stopWaiting()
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
    const stopWaiting = explain
      ? onStandstill(
          () => session.pid,
          limitMs,
          () => settle(() => reject(explain())),
        )
      : onTimeout(limitMs, () => settle(() => resolve(undefined)))
    session.on('sessionEvent', listen)
  })
}

const readFilmSize = async ({ filmPath }: CaptureSession) => (filmPath ? sizeOfFile(filmPath).catch(() => 0) : 0)

/**
 * Resolves with true when the process has gone, also if it had before, and with false when it takes longer. A slow disk
 * has its time for the end of a film, as long as that grows.
 */
export async function awaitEnd(session: CaptureSession, timeoutMs: number): Promise<boolean> {
  if (session.isEnded) return true
  const sizeBefore = readFilmSize(session)
  const hasEnded = await awaitNotice(session, timeoutMs, ({ type }) => type === 'exited' || undefined)
  if (hasEnded ?? session.isEnded) return true
  // A disk that hangs does not even tell the size.
  const { result } = await withTimeout(Promise.all([sizeBefore, readFilmSize(session)]), timeoutMs)
  return result !== undefined && result[1] > result[0] && awaitEnd(session, timeoutMs)
}
