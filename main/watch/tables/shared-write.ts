import { inTransaction } from '@main/core/database/db'

const WRITES_AT_ONCE = 50

interface Write {
  work(): unknown
  resolve(result: unknown): void
  reject(error: unknown): void
}

const waiting: Write[] = []

/**
 * Runs `work` in a transaction that it shares with others of this moment: each transaction waits for the disk, and
 * files come by the hundred. Work that fails takes back its own changes only.
 */
export function inSharedWrite<Result>(work: () => Result): Promise<Result> {
  return new Promise<unknown>((resolve, reject) => {
    if (waiting.push({ work, resolve, reject }) === 1) setImmediate(writeNext)
  }) as Promise<Result>
}

function writeNext(): void {
  const batch = waiting.slice(0, WRITES_AT_ONCE)
  const settle: (() => void)[] = []
  try {
    inTransaction(() => {
      for (const { work, resolve, reject } of batch) {
        try {
          const result = inTransaction(work)
          settle.push(() => resolve(result))
        } catch (error) {
          settle.push(() => reject(error))
        }
      }
    })
    for (const tell of settle) tell()
  } catch (error) {
    for (const { reject } of batch) reject(error)
  }
  waiting.splice(0, batch.length)
  if (waiting.length > 0) setImmediate(writeNext)
}
