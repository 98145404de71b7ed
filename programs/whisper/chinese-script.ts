type Convert = (text: string) => string

const LANGUAGES = ['zh', 'yue']
const KANA = /[\p{sc=Hiragana}\p{sc=Katakana}]/u
/** Simplified characters that traditional texts have as well, with another meaning. */
const SHARED =
  '万丑丰么于云仆价伙余佣党准几凶划占厂厘台叶吁后咨咸夸尸岩岳帘干广征恒愿据斗朴杠杰柜涂涌淀游熏确种筑胜腊腌膻苧苹范荐虫虱蜡跖辟适郁采里霉'
/** About a third of the characters of a traditional text are written otherwise in a simplified one. */
const TRADITIONAL_SHARE = 1 / 6
/** Then a run keeps to its script for good: rows that are shown already stay as they are. */
const ENOUGH_CHARACTERS = 20

/**
 * The model hears each piece of sound by itself, and writes Chinese now in simplified characters, now in traditional
 * ones. This keeps a run to those that the system is set to, or else to what its first texts mostly have.
 */
export class ChineseScript {
  private converters?: { toSimplified: Convert; toTraditional: Convert }
  private first = ''

  /** Whoever types a prompt in traditional characters wants those. */
  constructor(private readonly wish: { simplified?: boolean; prompt?: string; locale?: string } = {}) {}

  /** Is told each text before it is written. Other languages cost nothing, and are never changed. */
  async learn(text: string, language: string): Promise<void> {
    if (!LANGUAGES.includes(language)) return
    this.converters ??= await loadConverters()
    if (this.first.length < ENOUGH_CHARACTERS) this.first += text
  }

  /** Takes and answers the parts of one line. */
  write(parts: string[], language: string): string[] {
    const text = parts.join('')
    if (!this.converters || !LANGUAGES.includes(language) || KANA.test(text)) return parts
    const { toSimplified, toTraditional } = this.converters
    if (!this.isTraditional(toSimplified)) return divide(toSimplified(text), parts)
    const isSimplified = (character: string) => !SHARED.includes(character) && toTraditional(character) !== character
    return [...text].some(isSimplified) ? divide(toTraditional(text), parts) : parts
  }

  private isTraditional(toSimplified: Convert): boolean {
    const { simplified, prompt = '', locale = Intl.DateTimeFormat().resolvedOptions().locale } = this.wish
    if (simplified) return false
    if (toSimplified(prompt) !== prompt) return true
    const { language, script } = new Intl.Locale(locale).maximize()
    if (LANGUAGES.includes(language)) return script === 'Hant'
    const characters = this.first.match(/\p{sc=Han}/gu) ?? []
    const traditional = characters.filter((character) => toSimplified(character) !== character)
    return traditional.length > characters.length * TRADITIONAL_SHARE
  }
}

/** Their tables take more than a megabyte. */
async function loadConverters() {
  const [simplified, traditional] = await Promise.all([import('opencc-js/t2cn'), import('opencc-js/cn2t')])
  let convert: Convert | undefined
  return {
    toSimplified: simplified.Converter({ from: 'tw', to: 'cn' }),
    toTraditional(text: string) {
      convert ??= traditional.Converter({ from: 'cn', to: 'tw' })
      return convert(text)
    },
  }
}

/** Hardly any phrase changes its length; the last part takes what is left. */
function divide(text: string, parts: readonly string[]): string[] {
  let at = 0
  const divided = parts.map((part) => {
    const begin = at
    at += part.length
    return text.slice(begin, at)
  })
  return at < text.length ? divided.with(-1, divided.at(-1) + text.slice(at)) : divided
}
