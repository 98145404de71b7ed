/** Letters. Above that nobody reads tables. */
const LONGEST = 100_000

/** Where only the end of the block matters to the parser. */
const CODE_BLOCKS = /^[ \t>]*(```|~~~)[\s\S]*?(?:^[ \t>]*\1|(?![\s\S]))/gm

/** The parser's time grows with the square of their number, or faster: thousands of the first hold it up for minutes. */
const COSTLY_SIGNS: [sign: RegExp, most: number][] = [
  [/[*~]+|(?<!\w)_+|_+(?!\w)/g, 1500],
  [/\]/g, 5000],
  [/\n/g, 5000],
  [/`+/g, 5000],
  // Nobody means code by them, and each length is looked for in all the rest.
  [/`{30}/g, 0],
]

/** Quotes and lists that begin in each other on one line. */
const DEEP = /^(?:[ \t]*(?:>|[-+*]|\d+[.)])){100}/m

/** Each row of a table gets as many cells as its head, so that a few letters make millions. */
const MOST_CELLS = 20_000
const BELOW_HEAD = /^[|:> \t-]+$/

/** At most so many: a table ends with an empty line, if not before. */
function cellsIn(prose: string): number {
  return prose.split(/\n[ \t]*\n/).reduce((sum, block) => {
    const lines = block.split('\n')
    const widths = lines.map((line) => (BELOW_HEAD.test(line) ? line.split('|').length - 1 : 0))
    return sum + lines.length * widths.reduce((widest, width) => Math.max(widest, width), 0)
  }, 0)
}

/** Whether a text can be drawn as Markdown in about a second. An AI service may send anything. */
export function isDrawable(text: string): boolean {
  if (text.length > LONGEST) return false
  const prose = text.replace(CODE_BLOCKS, '')
  if (DEEP.test(prose) || cellsIn(prose) > MOST_CELLS) return false
  return COSTLY_SIGNS.every(([sign, most]) => (prose.match(sign)?.length ?? 0) <= most)
}
