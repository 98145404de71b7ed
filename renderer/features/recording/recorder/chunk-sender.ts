/**
 * Sends the pieces of an encoded stream one after the other. They only make sense whole and in order, so after one
 * that failed none is sent any more.
 */
export function sendChunksInOrder(
  send: (bytes: Uint8Array) => Promise<unknown>,
  onFailed: (error: unknown) => void,
): (chunk: Blob) => Promise<void> {
  let hasFailed = false
  let last: Promise<void> = Promise.resolve()
  return (chunk) => {
    last = last.then(async () => {
      if (hasFailed) return
      try {
        await send(new Uint8Array(await chunk.arrayBuffer()))
      } catch (error) {
        hasFailed = true
        onFailed(error)
      }
    })
    return last
  }
}
