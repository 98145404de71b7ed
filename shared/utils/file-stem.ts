import { MEDIA_EXTENSIONS } from '@shared/constants/media-extensions'

// biome-ignore lint/suspicious/noControlCharactersInRegex: a control character is just what a name must not hold
export const UNSAFE_IN_FILE_NAMES = /[<>:"/\\|?*\x00-\x1f]/g

const MEDIA_EXTENSION = new RegExp(`\\.(?:${Object.values(MEDIA_EXTENSIONS).flat().join('|')})$`, 'i')
/** File systems allow 255. The rest is for a number and an extension. */
const MAX_BYTES = 220

/** Never splits a character. */
export function cutToFit(text: string, maxLength: number, maxBytes: number): string {
  const encoder = new TextEncoder()
  let kept = ''
  let bytes = 0
  for (const character of text) {
    bytes += encoder.encode(character).length
    if (kept.length + character.length > maxLength || bytes > maxBytes) break
    kept += character
  }
  return kept
}

/**
 * A file's name, without an extension, for something that a user has named. A title is no path, and its last dot begins
 * no extension unless it is that of a recording. Without leading dots: they would hide the file, or name one in which a
 * program keeps its settings.
 */
export function toFileStem(title: string): string {
  const words = title.replace(MEDIA_EXTENSION, '').replace(UNSAFE_IN_FILE_NAMES, ' ').replace(/\s+/g, ' ')
  return cutToFit(words.replace(/^[\s.]+/, ''), Number.POSITIVE_INFINITY, MAX_BYTES).replace(/[\s.]+$/, '')
}
