/**
 * Turns a features text into an object with typed values, splitting it before decoding, so that an
 * encoded separator or equals sign stays inside its value.
 */
const JSON_PREFIX = 'json:'
const WORDS = new Map<string, unknown>([
  ['null', null],
  ['true', true],
  ['false', false],
])

/** Reads the features text of `window.open`. Throws when its percent-encoding is malformed. */
export function strToObj(text: string, separator = ','): Record<string, unknown> {
  const pairs = text.split(separator).flatMap((piece) => {
    const [key, value = ''] = piece.split('=')
    return key ? [[decodeURIComponent(key), parseValue(value)]] : []
  })
  return Object.fromEntries(pairs)
}

function parseValue(encoded: string): unknown {
  if (encoded.startsWith(JSON_PREFIX)) {
    const json = decodeURIComponent(encoded.slice(JSON_PREFIX.length))
    try {
      return JSON.parse(json)
    } catch {
      return json
    }
  }
  const value = decodeURIComponent(encoded)
  if (WORDS.has(value)) return WORDS.get(value)
  // Number('') and Number(' ') are 0, so blank text has to be kept out of the conversion.
  return value.trim() !== '' && !Number.isNaN(Number(value)) ? Number(value) : value
}
