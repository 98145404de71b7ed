/*
 * Turns a model's folder into the settings that sherpa-onnx takes for its architecture, and throws
 * if a file is absent or damaged. Every architecture has an encoder and a decoder, so these are
 * checked first; each branch then adds its own files and returns. The plain transducer comes last,
 * and its encoder's metadata decides whether it streams.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { readOnnxFile } from './native/onnx-file'

export const ARCHITECTURES = ['transducer', 'parakeet', 'qwen3-asr', 'cohere'] as const
export type Architecture = (typeof ARCHITECTURES)[number]

const QWEN_TOKENIZER_FILES = ['vocab.json', 'merges.txt', 'tokenizer_config.json']
const COHERE_LANGUAGES = 'ar de el en es fr it ja ko nl pl pt vi zh'.split(' ')

export interface ModelConfig {
  /** A streaming encoder needs the library's other recogniser class; the wrong one ends the process. */
  isStreaming: boolean
  /** The model's keys in sherpa-onnx's `modelConfig`. */
  keys: object
}

/** Finds and checks the files of a model. */
export function describeModel(architecture: Architecture, folder: string, language?: string): ModelConfig {
  // Answers the first name that exists, file or folder. The error mentions just the first: if both
  // encoders are absent, it speaks of `encoder.onnx`.
  const file = (...names: string[]) => {
    const found = names.map((name) => join(folder, name)).find(existsSync)
    if (!found) throw new Error(`Model file not found: ${join(folder, names[0] ?? '')}`)
    return found
  }
  // Prefers the full network to the int8 one. The outline is read only for its errors, so that a
  // file cut short is refused before the library sees its path.
  const network = (name: string) => {
    const path = file(`${name}.onnx`, `${name}.int8.onnx`)
    readOnnxFile(path)
    return path
  }
  const encoder = network('encoder')
  const decoder = network('decoder')

  if (architecture === 'qwen3-asr') {
    // The library gets just the folder's path, so its contents are checked here.
    for (const name of QWEN_TOKENIZER_FILES) file(join('tokenizer', name))
    const files = { convFrontend: network('conv_frontend'), encoder, decoder, tokenizer: file('tokenizer') }
    // The library's own limits (128 new tokens of 512) would cut off 25 seconds of quick speech.
    return { isStreaming: false, keys: { qwen3Asr: { ...files, maxNewTokens: 512, maxTotalLen: 1024 }, tokens: '' } }
  }

  const tokens = file('tokens.txt')
  if (architecture === 'cohere') {
    if (language && !COHERE_LANGUAGES.includes(language)) throw new Error(`This model does not know "${language}"`)
    const cohereTranscribe = { encoder, decoder, language: language ?? 'en', usePunct: 1, useItn: 1 }
    return { isStreaming: false, keys: { cohereTranscribe, tokens } }
  }

  const keys = { transducer: { encoder, decoder, joiner: network('joiner') }, tokens }
  if (architecture === 'parakeet') return { isStreaming: false, keys: { ...keys, modelType: 'nemo_transducer' } }
  // The presence of this key counts, not its value.
  const isStreaming = readOnnxFile(encoder).metadata.has('decode_chunk_len')
  return { isStreaming, keys: isStreaming ? keys : { ...keys, modelType: 'transducer' } }
}
