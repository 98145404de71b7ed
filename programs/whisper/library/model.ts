import { existsSync } from 'node:fs'
import type { Warn } from '../../common/number-flags'
import { type Pointer, whisper } from './bindings'
import { hasLoadedEmptyModel } from './log'
import type { DecodeParams } from './structs'

/** Large-v3 added one token, for Cantonese. In an older model its number means "translate". */
const VOCABULARY_WITH_CANTONESE = 51_866

export interface ModelOptions {
  path: string
  useGpu: boolean
  flashAttention: boolean
}

/** The weights, which any number of decoders share. Call `forwardLibraryLog` first: it notices a hollow file. */
export class WhisperModel {
  readonly pointer: Pointer

  constructor({ path, useGpu, flashAttention }: ModelOptions) {
    if (!existsSync(path)) throw new Error(`failed to open model '${path}'`)
    // Without a GPU the choice is made: the encoder always takes flash attention, and the decoder is faster without it.
    const params = { ...whisper().contextDefaults(), use_gpu: useGpu, flash_attn: useGpu && flashAttention }
    const pointer = whisper().loadModel(path, params)
    if (!pointer || hasLoadedEmptyModel()) throw new Error(`failed to load model '${path}'`)
    this.pointer = pointer
  }

  get isMultilingual(): boolean {
    return whisper().isMultilingual(this.pointer) !== 0
  }

  get knowsCantonese(): boolean {
    return whisper().vocabularySize(this.pointer) >= VOCABULARY_WITH_CANTONESE
  }

  /** "tiny", "base", "large" and so on. */
  get type(): string {
    return whisper().modelType(this.pointer)
  }

  free(): void {
    whisper().freeModel(this.pointer)
  }
}

function isWhisperLanguage(code: string): boolean {
  return whisper().languageId(code) >= 0
}

/** The parameters that the model can follow. */
export function fitToModel<Asked extends DecodeParams & { language: string }>(
  decode: Asked,
  model: WhisperModel,
  warn: Warn,
): Asked {
  const { language, translate, detect_language } = decode
  if (language !== 'auto' && !isWhisperLanguage(language)) throw new Error(`unknown language '${language}'`)
  if (model.isMultilingual) {
    if (language !== 'yue' || model.knowsCantonese) return decode
    warn('--language yue needs Large-v3 or a later model, using zh')
    return { ...decode, language: 'zh' }
  }
  if (detect_language) throw new Error('an English-only model cannot detect languages')
  if (translate || !['auto', 'en'].includes(language)) {
    warn('--language and --translate have no effect with an English-only model')
  }
  return { ...decode, language: 'en', translate: false }
}
