/*
 * Colours the code blocks of rendered Markdown, fetching the highlighter and its grammars only
 * when a text asks for them. loadGrammars reads the language tags from the raw text and returns a
 * promise while something is missing; rehypeCode walks the parsed tree and colours what is
 * registered by then. Both rely on one shared highlighter, so a tree processed before its grammar
 * has arrived keeps plain code until it is processed again. Loads and coloured results are kept
 * for the whole module, across texts.
 */
import type { Element, ElementContent, Root } from 'hast'
import type { LanguageFn } from 'highlight.js'
import type { createLowlight } from 'lowlight'

type Grammar = () => Promise<{ default: LanguageFn }>

/** Names under which code blocks ask for a grammar. Each grammar is loaded with the first block that needs it. */
const GRAMMARS: [names: string, load: Grammar][] = [
  ['typescript ts tsx', () => import('highlight.js/lib/languages/typescript')],
  ['javascript js jsx jsdoc', () => import('highlight.js/lib/languages/javascript')],
  ['json json5', () => import('highlight.js/lib/languages/json')],
  ['bash shell sh zsh', () => import('highlight.js/lib/languages/bash')],
  ['python py', () => import('highlight.js/lib/languages/python')],
  ['yaml yml', () => import('highlight.js/lib/languages/yaml')],
  ['cpp c++ c', () => import('highlight.js/lib/languages/cpp')],
  ['csharp cs c#', () => import('highlight.js/lib/languages/csharp')],
  ['rust rs', () => import('highlight.js/lib/languages/rust')],
  ['go golang', () => import('highlight.js/lib/languages/go')],
  ['java', () => import('highlight.js/lib/languages/java')],
  ['ruby rb', () => import('highlight.js/lib/languages/ruby')],
  ['sql sqlite log', () => import('highlight.js/lib/languages/sql')],
  ['markdown md', () => import('highlight.js/lib/languages/markdown')],
  ['php', () => import('highlight.js/lib/languages/php')],
  ['scss sass', () => import('highlight.js/lib/languages/scss')],
  ['css', () => import('highlight.js/lib/languages/css')],
  ['less', () => import('highlight.js/lib/languages/less')],
  ['ini', () => import('highlight.js/lib/languages/ini')],
  ['docker dockerfile', () => import('highlight.js/lib/languages/dockerfile')],
  ['perl', () => import('highlight.js/lib/languages/perl')],
  ['clojure', () => import('highlight.js/lib/languages/clojure')],
  ['swift', () => import('highlight.js/lib/languages/swift')],
  ['kotlin kt', () => import('highlight.js/lib/languages/kotlin')],
  ['ml ocaml', () => import('highlight.js/lib/languages/ocaml')],
  ['graphql gql', () => import('highlight.js/lib/languages/graphql')],
  ['latex tex', () => import('highlight.js/lib/languages/latex')],
  ['haskell hs', () => import('highlight.js/lib/languages/haskell')],
  ['elixir ex exs', () => import('highlight.js/lib/languages/elixir')],
  ['lua', () => import('highlight.js/lib/languages/lua')],
  ['erlang', () => import('highlight.js/lib/languages/erlang')],
  ['powershell ps', () => import('highlight.js/lib/languages/powershell')],
  ['r', () => import('highlight.js/lib/languages/r')],
  ['matlab', () => import('highlight.js/lib/languages/matlab')],
]

/**
 * Compares whole names, so "c" finds the C++ entry and not "css". The names are in lower case, and
 * callers must lower theirs first.
 */
const grammarOf = (language: string) => GRAMMARS.find(([names]) => names.split(' ').includes(language))

let highlighter: ReturnType<typeof createLowlight> | undefined
/**
 * Keyed by the load function rather than by name, so that "ts" and "tsx" share one load.
 */
const loads = new Map<Grammar, Promise<void>>()

async function loadGrammar([names, load]: [string, Grammar]): Promise<void> {
  const [{ createLowlight }, { default: grammar }] = await Promise.all([import('./highlighter'), load()])
  // Checked only after the wait: of two grammars loading at once, the second finds the instance
  // made by the first instead of replacing it and losing its grammar.
  highlighter ??= createLowlight()
  // All names of the entry are registered, so after a "python" block a "py" block has nothing left
  // to load.
  for (const name of names.split(' ')) highlighter.register(name, grammar)
}

/** The languages of a text's code blocks, as far as there is a grammar for them. */
function languagesOf(markdown: string): string[] {
  // Fences inside quotes count too. A fence without a name, such as a closing one, gives no tag.
  const tags = [...markdown.matchAll(/^[ \t>]*(?:```+|~~~+)[ \t]*([\w+#-]+)/gm)]
  return tags.map(([, tag = '']) => tag.toLowerCase()).filter(grammarOf)
}

/** Loads what the text's code blocks still need. Answers nothing when there is nothing to wait for. */
export function loadGrammars(markdown: string): Promise<unknown> | undefined {
  // Before the first load there is no highlighter, and every language found counts as missing.
  const missing = languagesOf(markdown).filter((language) => !highlighter?.registered(language))
  const loading = missing.flatMap((language) => {
    const grammar = grammarOf(language)
    if (!grammar) return []
    // A load still under way is joined, not started again. It is stored at once, so a second tag
    // in the same text already finds it.
    const load = loads.get(grammar[1]) ?? loadGrammar(grammar)
    loads.set(grammar[1], load)
    return load
  })
  // One grammar that fails to load neither rejects the whole nor cuts short the wait for the
  // others.
  return loading.length > 0 ? Promise.allSettled(loading) : undefined
}

/** A text that grows is drawn again and again, and most of its code has not changed. */
const coloured = new Map<string, ElementContent[]>()
/**
 * Counted in blocks. At the limit the whole store is emptied, not just its oldest entry.
 */
const MOST_KEPT = 100

function colour(language: string, code: string): ElementContent[] | undefined {
  if (!highlighter?.registered(language)) return undefined
  // A language name holds no line break, so the first one parts it from the code without doubt.
  const key = `${language}\n${code}`
  const known = coloured.get(key)
  // The same array goes into each tree with this block, so a later stage that changed its nodes in
  // place would change the kept ones too.
  if (known) return known
  if (coloured.size >= MOST_KEPT) coloured.clear()
  const children = highlighter.highlight(language, code).children as ElementContent[]
  coloured.set(key, children)
  return children
}

/** Letters of one text. Colouring takes time that grows with the square of their number. */
const MOST_COLOURED = 10_000

/**
 * Goes down through all elements in document order. A block without text, such as an empty one, is
 * passed over.
 */
function codeBlocksIn(node: Root | Element): Element[] {
  return node.children.flatMap((child) => {
    if (child.type !== 'element') return []
    const [code] = child.children
    const isBlock = child.tagName === 'pre' && code?.type === 'element' && code.children[0]?.type === 'text'
    return isBlock ? [code] : codeBlocksIn(child)
  })
}

/** A stage that colours code blocks whose grammar has been loaded. */
export const rehypeCode = () => (tree: Root) => {
  let letters = 0
  for (const code of codeBlocksIn(tree)) {
    // A list of classes becomes one string joined by commas, which the pattern cannot run across.
    const [, language] = /language-([\w+#-]+)/i.exec(String(code.properties.className)) ?? []
    const text = code.children[0]
    if (!language || text?.type !== 'text') continue
    letters += text.value.length
    // With blocks of 6,000 and 5,000 letters the first is coloured; the second brings the sum to
    // 11,000, and it and all later ones stay plain.
    if (letters > MOST_COLOURED) return
    // Without a registered grammar the block keeps its plain text, though its letters have been
    // counted.
    code.children = colour(language.toLowerCase(), text.value) ?? code.children
  }
}
