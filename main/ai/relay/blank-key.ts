const BLANK = Buffer.from('***')

/**
 * Servers on the user's own computer often ask for a key and take any. Such a key may be a word, or a single letter, that
 * stands in every answer. In a refusal, where a key is quoted, less is needed to take it for a real one.
 */
export const isWorthBlanking = (key: string, isRefusal: boolean) => key.length >= (isRefusal ? 8 : 16)

/** How many bytes at the end of `bytes` could be the beginning of `key`. */
function heldBack(bytes: Buffer, key: Buffer): number {
  for (let size = Math.min(bytes.length, key.length - 1); size > 0; size--) {
    if (bytes.subarray(-size).equals(key.subarray(0, size))) return size
  }
  return 0
}

/**
 * Some services repeat the key that they refuse. Answers a function that takes the pieces of a response and gives them
 * back with every key blanked, also one that is cut in two. A call without a piece gives what was held back.
 */
export function keyBlanker(key: string | undefined): (piece?: Uint8Array) => Uint8Array {
  if (!key) return (piece = new Uint8Array()) => piece
  const secret = Buffer.from(key)
  let rest = Buffer.alloc(0)
  return (piece) => {
    let bytes = piece ? Buffer.concat([rest, piece]) : rest
    for (let at = bytes.indexOf(secret); at >= 0; at = bytes.indexOf(secret, at + BLANK.length)) {
      bytes = Buffer.concat([bytes.subarray(0, at), BLANK, bytes.subarray(at + secret.length)])
    }
    const kept = piece ? heldBack(bytes, secret) : 0
    rest = bytes.subarray(bytes.length - kept)
    return bytes.subarray(0, bytes.length - kept)
  }
}
