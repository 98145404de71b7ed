/** The page tries again every few seconds. After an older failure it has succeeded, or is gone. */
const FRESH_MS = 15_000

let failedAt = Number.NEGATIVE_INFINITY

/** Stores what the user has typed, or was answered, and remembers when there was no room for it. */
export async function storeTyped<Result>(store: () => Promise<Result>): Promise<Result> {
  try {
    const result = await store()
    failedAt = Number.NEGATIVE_INFINITY
    return result
  } catch (error) {
    failedAt = performance.now()
    throw error
  }
}

/** Some of what the user has typed is only in the page. */
export const hasUnstoredEdits = () => performance.now() - failedAt < FRESH_MS
