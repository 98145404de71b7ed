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

/** The links among the words of a line; else the line itself, if it reads like an address without its scheme. */
export function linksOfLine(line: string): string[] {
  const found = line.match(/https?:\/\/\S+/g)?.map((link) => link.replace(/[.,;!?]+$/, ''))
  if (found) return found
  const whole = normalizeUrl(line)
  return isValidUrl(whole) ? [whole] : []
}

/** In the order of their first appearance. */
export const extractUrlsFromText = (text: string): string[] => [...new Set(nonEmptyLinesOf(text).flatMap(linksOfLine))]
