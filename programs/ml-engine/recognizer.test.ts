/*
 * Checks what `loadRecognizer` tells the sherpa library and how it treats the answers, without
 * running a model. `model` builds a folder with the files that an architecture needs, a fake
 * library whose decoding hands out prepared results, and a `load` function that joins the two.
 */
import { copyFileSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import type { Architecture } from './model-config'
import type { Sherpa } from './native/sherpa'
import { loadRecognizer } from './recognizer'

// The large models are not at hand, so these tests stop at what the library is told.

const FILES: Record<string, string> = {
  parakeet: 'joiner.int8.onnx tokens.txt',
  cohere: 'tokens.txt',
  'qwen3-asr': 'conv_frontend.onnx tokenizer/vocab.json tokenizer/merges.txt tokenizer/tokenizer_config.json',
}

/**
 * Each decoding takes the next of `results`, so a test must give as many as it expects decodings,
 * a second attempt included.
 */
function model(architecture: Architecture, ...results: object[]) {
  const folder = mkdtempSync(join(process.env.QM_APP_USER_DATA_DIR!, 'model-'))
  // One small ONNX file is copied under every name, even "tokens.txt", because nothing here parses
  // the contents as a vocabulary. Names such as "tokenizer/vocab.json" need their subfolder first.
  for (const name of `encoder.int8.onnx decoder.int8.onnx ${FILES[architecture]}`.split(' ')) {
    mkdirSync(dirname(join(folder, name)), { recursive: true })
    copyFileSync('tests/fixtures/models/en-zipformer-onnx/joiner.onnx', join(folder, name))
  }
  const sherpa = {
    createOfflineRecognizerAsync: vi.fn(),
    createOfflineStream: vi.fn(),
    offlineStreamSetOption: vi.fn(),
    acceptWaveformOffline: vi.fn(),
    decodeOfflineStreamAsync: async () => JSON.stringify(results.shift()),
  }
  const load = (language?: string) =>
    loadRecognizer(sherpa as unknown as Sherpa, { architecture, folder, language, provider: 'cpu', numThreads: 1 })
  return { folder, sherpa, load }
}

test.each([
  ['parakeet', { modelType: 'nemo_transducer', transducer: { joiner: expect.stringMatching(/joiner.int8.onnx$/) } }],
  ['cohere', { cohereTranscribe: { language: 'de' }, tokens: expect.stringMatching(/tokens.txt$/) }],
  ['qwen3-asr', { qwen3Asr: { tokenizer: expect.stringMatching(/tokenizer$/) }, tokens: '' }],
] as const)('%s is loaded from its own files, and a missing one is named', async (architecture, modelConfig) => {
  const { folder, sherpa, load } = model(architecture)
  await load('de')
  // The nested arrays demand exactly one call with one argument, while further keys in the
  // configuration are ignored.
  expect(sherpa.createOfflineRecognizerAsync.mock.calls).toMatchObject([[{ modelConfig }]])

  // This is "tokens.txt" for the first two models and "tokenizer/tokenizer_config.json" for Qwen.
  const last = FILES[architecture]!.split(' ').at(-1)!
  rmSync(join(folder, last))
  await expect(load('de')).rejects.toThrow(`Model file not found: ${join(folder, last)}`)
})

test('when the chosen language gives nothing, Qwen is asked again to choose its own', async () => {
  // The blank is trimmed to an empty text, which counts as no answer and leads to the second
  // result.
  const { sherpa, load } = model('qwen3-asr', { text: ' ' }, { text: 'Guten Tag', lang: 'German' })
  const onRelaxed = vi.fn()
  const recognize = await load('yue')
  expect(await recognize(new Float32Array(16_000), onRelaxed)).toEqual({ text: 'Guten Tag', lang: 'de' })
  // The stream is undefined because the fake creates none. A single call proves that the second
  // attempt was given no language.
  expect(sherpa.offlineStreamSetOption.mock.calls).toEqual([[undefined, 'language', 'Cantonese']])
  expect(onRelaxed).toHaveBeenCalledOnce()
})
