/*
 * Pins down which parameters may enter an analytics event, and how transcription parameters of
 * different shapes are reduced to an engine, a model and a version.
 */
import { expect, test } from 'vitest'
import { resolveAnalyticsParams, resolveTranscribeAnalyticsMeta } from './analytics'

test('only plain values go into an event', () => {
  const params = () => ({ file_count: 3, source: null, files: ['/private.wav'] })
  expect(resolveAnalyticsParams(params)).toEqual({ file_count: 3, source: null })
})

// toEqual ignores keys whose value is undefined, so the expected objects can leave out an absent
// model or version.
test.each([
  [undefined, { engine: 'whisper' }],
  [{ sherpaModel: 'zh-en-zipformer' }, { engine: 'sherpa-onnx', model: 'zh-en-zipformer' }],
  [{ realtime: { engine: 'sherpa-onnx' } }, { engine: 'sherpa-onnx' }],
  [
    { version: 1, engine: 'ml-engine-asr', model: 'qwen3-asr' },
    { engine: 'whisper', model: 'qwen3-asr', paramsVersion: 1 },
  ],
])('the parameters %o are told as %o', (params, meta) => {
  expect(resolveTranscribeAnalyticsMeta(params)).toEqual(meta)
})
