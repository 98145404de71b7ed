const URL_REGEX = /^https?:\/\/(?:www\.)?[-a-zA-Z0-9@:%._+~#=]{1,256}\.[a-zA-Z0-9()]{1,6}\b[-a-zA-Z0-9()@:%_.~#?&/=]*$/

export const isValidUrl = (text: unknown): boolean => typeof text === 'string' && URL_REGEX.test(text.trim())

export function normalizeUrl(text: string): string {
  const link = text.trim()
  if (!link) return ''
  return (/^https?:\/\//i.test(link) ? link : `https://${link}`).replace(/\s/g, '')
}

export const nonEmptyLinesOf = (text: string): string[] =>
  text
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .filter(Boolean)

/** Without what belongs to the sentence around it. */
function trimLink(link: string): string {
  const trimmed = link.replace(/[.,;!?]+$/, '')
  const isUnopened = trimmed.endsWith(')') && trimmed.split(')').length > trimmed.split('(').length
  return isUnopened ? trimLink(trimmed.slice(0, -1)) : trimmed
}

/** "Dr. Who" and "3.5 hours" have a dot as well. */
function beginsWithAddress(line: string): boolean {
  const [first = '', ...others] = line.split(/\s+/)
  return others.length === 0 || (isValidUrl(normalizeUrl(first)) && /^[^/?#]+\.[a-z]{2,}(?:[:/?#]|$)/i.test(first))
}

/** The links among the words of a line; else the line itself, if it reads like an address without its scheme. */
export function linksOfLine(line: string): string[] {
  // The signs that cannot be part of a link stand around it in mails and pages.
  const found = line.match(/https?:\/\/[^\s<>"]+/g)?.map(trimLink)
  if (found) return found
  const whole = normalizeUrl(line)
  return beginsWithAddress(line) && isValidUrl(whole) ? [whole] : []
}

/** In the order of their first appearance. */
export const extractUrlsFromText = (text: string): string[] => [...new Set(nonEmptyLinesOf(text).flatMap(linksOfLine))]
