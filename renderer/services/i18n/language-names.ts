/**
 * Names languages by their codes, in the given one, as they stand in lists and fields: French, Spanish and Russian write
 * these names small, except at the start of a line. Answers nothing for a code that has no name.
 */
export function languageNamesIn(shownLanguage: string): (code: string) => string | undefined {
  const names = new Intl.DisplayNames(shownLanguage, { type: 'language', fallback: 'none' })
  return (code) => names.of(code)?.replace(/^./u, (first) => first.toLocaleUpperCase(shownLanguage))
}
