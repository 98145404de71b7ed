import symbols from 'x11/lib/keysyms.js'

const UNICODE = 0x1000000
const LAST_UNICODE = UNICODE + 0x10ffff
/** From here on symbols are dead keys, the number pad and other keys that are no character. */
const FUNCTION_KEYS = 0xfe00

/** Many alphabets have symbols that are older than Unicode. */
const OLD_CHARACTERS = new Map(
  Object.values(symbols).flatMap(({ code, description }) => {
    const character = /^\((.)\)/u.exec(description ?? '')?.[1]
    return character && code > 0xff && code < FUNCTION_KEYS ? [[code, character] as const] : []
  }),
)

/** The character of a key's symbol; undefined for keys that type none. */
export function characterOf(symbol: number): string | undefined {
  // Above them are the keys of makers, such as those for the volume.
  if (symbol >= UNICODE) return symbol <= LAST_UNICODE ? String.fromCodePoint(symbol - UNICODE) : undefined
  if ((symbol >= 0x20 && symbol < 0x7f) || (symbol >= 0xa0 && symbol < 0x100)) return String.fromCodePoint(symbol)
  return OLD_CHARACTERS.get(symbol)
}

export function symbolOf(character: string): number {
  const code = character.codePointAt(0) ?? 0
  return code < 0x100 ? code : UNICODE + code
}
