import { attention } from 'micromark-core-commonmark'
import type { Code, Construct, Extension, State, TokenizeContext } from 'micromark-util-types'
import type { Processor } from 'unified'

const ASTERISK = 42
/** With the wide forms and the punctuation that stands between such characters. */
const CJK =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Bopomofo}\u3000-\u303f\uff00-\uffef]/u

/** Line ends, tabs and the ends of the text are negative, or nothing. */
const isBlank = (code: Code) => code === null || code < 0 || /\s/.test(String.fromCharCode(code))
const isCjk = (code: Code) => code !== null && code > 0 && CJK.test(String.fromCharCode(code))

/**
 * Markdown tells the beginning of bold words from their end by the blanks around them. These languages have none, so
 * that in "**大事。**次" the second pair would close nothing.
 */
const cjkAttention: Construct = {
  name: 'attention',
  resolveAll: attention.resolveAll,
  tokenize(this: TokenizeContext, effects, ok, nok): State {
    const { previous } = this
    const end: State = (next) => {
      const [, sequence] = this.events.at(-1) ?? []
      if (sequence && (isCjk(previous) || isCjk(next))) {
        sequence._open ||= !isBlank(next)
        sequence._close ||= !isBlank(previous)
      }
      return ok(next)
    }
    return attention.tokenize.call(this, effects, end, nok)
  },
}

const extension: Extension = { text: { [ASTERISK]: cjkAttention } }

/** Has bold and slanted words found in Chinese, Japanese and Korean too. */
export function remarkCjkEmphasis(this: Processor): void {
  const data = this.data() as { micromarkExtensions?: Extension[] }
  data.micromarkExtensions ??= []
  data.micromarkExtensions.push(extension)
}
