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
const ADDRESS = /^[^/?#]+\.[a-z]{2,}(?:[:/?#]|$)/i

/** The signs that cannot be part of a link stand around it in mails and pages, and in languages without spaces. */
const LINK = /https?:\/\/[^\s<>"“”\u3001-\u303f！（），．：；？]+/g

/** The links among the words of a line; else its first word, if that reads like an address without its scheme. */
export function linksOfLine(line: string): string[] {
  const found = line.match(LINK)?.map(trimLink)
  if (found) return found
  const [first = '', ...others] = line.split(/\s+/)
  const link = normalizeUrl(first)
  return (others.length === 0 || ADDRESS.test(first)) && isValidUrl(link) ? [link] : []
}

/** In the order of their first appearance. @public */
export const extractUrlsFromText = (text: string): string[] => [...new Set(nonEmptyLinesOf(text).flatMap(linksOfLine))]
