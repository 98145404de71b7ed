import { existsSync } from 'node:fs'
import { type Pointer, whisper } from './bindings'
import { hasLoadedEmptyModel } from './log'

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
    const params = { ...whisper().contextDefaults(), use_gpu: useGpu, flash_attn: flashAttention }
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

export function isWhisperLanguage(code: string): boolean {
  return whisper().languageId(code) >= 0
}
