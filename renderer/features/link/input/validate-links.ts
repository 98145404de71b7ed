import type { Translate } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { linksOfLine, nonEmptyLinesOf } from './extract-urls'

const { validation } = I18nKey.linkTranscription

/** The complaints about a list of links, each with its place in the list. */
export function validateLinks(links: string[], t: Translate): string[] {
  if (links.length === 0) return [t(validation.noUrlsProvided)]
  const given = links.filter((link) => link.trim())
  if (given.length === 0) return [t(validation.noValidUrlsProvided)]
  return given.flatMap((url, position) => {
    const scheme = URL.parse(url)?.protocol
    if (scheme === 'http:' || scheme === 'https:') return []
    return t(scheme ? validation.invalidProtocol : validation.invalidUrlFormat, { index: position + 1, url })
  })
}

/** What a pasted text comes to. Nothing starts while any of its lines makes no sense. */
export function readPastedLinks(text: string, t: Translate) {
  const lines = nonEmptyLinesOf(text)
  const found = lines.flatMap(linksOfLine)
  const links = [...new Set(found)]
  const unreadable = lines.flatMap((url, position) =>
    linksOfLine(url).length > 0 ? [] : t(validation.invalidUrlFormat, { index: position + 1, url }),
  )
  const errors = lines.length > 0 ? [...validateLinks(links, t), ...unreadable] : []
  return { links, errors, duplicates: found.length - links.length, isReady: links.length > 0 && errors.length === 0 }
}
