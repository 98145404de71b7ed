/** Short enough to be "NASA" or "OK". */
const MAX_ACRONYM_LENGTH = 5

/** Some models write in capitals only. */
export function toSentenceCase(text: string): string {
  const isShouted = text.length > 1 && text === text.toUpperCase() && text !== text.toLowerCase()
  if (!isShouted || (text.length <= MAX_ACRONYM_LENGTH && /[A-Z]/.test(text))) return text
  return text.toLowerCase().replace(/^\w|[.!?]\s+\w/g, (start) => start.toUpperCase())
}
