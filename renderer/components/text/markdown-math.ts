import { createCachedLoader } from '@renderer/utils/cached-loader'
import type { Element, Root } from 'hast'
import type { Pluggable } from 'unified'
import type { VFile } from 'vfile'

/** Fenced and inline code, where a dollar sign is only that. */
const CODE = /(^[ \t>]*(`{3,}|~{3,})[\s\S]*?(?:^[ \t>]*\2|(?![\s\S]))|(`+)[^`]+?\3)/m

/** Up to the next sign of its kind: a formula holds none. */
const IN_DOLLARS = String.raw`((?:(?!\$\$)[\s\S])+)`
const IN_SQUARE = String.raw`((?:(?!\\[[\]])[\s\S])+)`
const IN_ROUND = String.raw`((?:(?!\\[()])[\s\S])+)`

/** Alone on its lines: set apart from the text. */
const DISPLAY = new RegExp(String.raw`^([ \t>]*)(?:\$\$${IN_DOLLARS}\$\$|\\\[${IN_SQUARE}\\\])[ \t]*$`, 'gm')
const BRACKETS = new RegExp(String.raw`\\\(${IN_ROUND}\\\)|\\\[${IN_SQUARE}\\\]`, 'g')
/** No blank inside the signs and no digit after them, so that "$5 and $6" stays a price, and "($)" a currency. */
const DOLLARS = /(?<![\\$\w])\$(?![\s$)])([^$\n]*?[^\s$\\(])\$(?![\d$])/g

function markFormulas(text: string): string {
  return text
    .replace(DISPLAY, (_all, indent: string, dollars?: string, brackets?: string) => {
      const formula = (dollars ?? brackets ?? '').trim().replace(/\n[ \t>]*/g, `\n${indent}`)
      return `${indent}$$\n${indent}${formula}\n${indent}$$`
    })
    .replace(BRACKETS, (_all, round?: string, square?: string) => `$$${(round ?? square ?? '').trim()}$$`)
    .replace(DOLLARS, (_all, formula: string) => `$$${formula}$$`)
}

/** Gives every formula the one form that the parser reads: two dollar signs. */
export function normalizeMath(markdown: string): string {
  if (!/[$\\]/.test(markdown)) return markdown
  let rest = markdown
  let result = ''
  for (let code = CODE.exec(rest); code; code = CODE.exec(rest)) {
    result += markFormulas(rest.slice(0, code.index)) + code[0]
    rest = rest.slice(code.index + code[0].length)
  }
  return result + markFormulas(rest)
}

export interface MathStages {
  remark: Pluggable
  rehype: Pluggable
}

/** Letters of one text, where each formula counts for a few more. Above that the window would stand still for seconds. */
const MOST_DRAWN = 10_000
const LETTERS_PER_FORMULA = 4

function costOf(node: Root | Element): number {
  return node.children.reduce((sum, child) => {
    if (child.type !== 'element') return sum
    if (!/math/.test(String(child.properties.className))) return sum + costOf(child)
    const [formula] = child.children
    return sum + LETTERS_PER_FORMULA + (formula?.type === 'text' ? formula.value.length : 0)
  }, 0)
}

/** Once in a window, with the first text that holds a formula. */
export const loadMathMarkdownRuntime = createCachedLoader(async (): Promise<MathStages> => {
  const [{ default: math }, { default: katex }] = await Promise.all([
    import('remark-math'),
    import('rehype-katex'),
    import('katex/dist/katex.min.css'),
  ])
  const draw = katex()
  const rehype = () => (tree: Root, file: VFile) => (costOf(tree) > MOST_DRAWN ? undefined : draw(tree, file))
  return { remark: [math, { singleDollarTextMath: false }], rehype }
})
