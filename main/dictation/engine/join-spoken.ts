import { joinTexts } from '@shared/utils/join-texts'

/** Whisper ends each line with a full stop, also where the speaker only took a breath. */
const MISTAKEN_END = /(?<=[\p{L}\p{N}])(\.{3}|[.…])$/u

/** Joins two lines of one dictation. */
export function joinSpoken(text: string, next: string): string {
  return joinTexts(/^\p{Ll}/u.test(next) ? text.replace(MISTAKEN_END, '') : text, next)
}
