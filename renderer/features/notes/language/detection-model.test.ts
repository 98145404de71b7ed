/*
 * Pins down how sizes are parsed and which model is chosen to detect a language. The model names
 * are real ones, while the check for a file is replaced by a function, so nothing touches the
 * disk.
 */
import { AllWhisperModels } from '@shared/models/whisper-models'
import type { WhisperModel } from '@shared/types/enums'
import { expect, test } from 'vitest'
import { parseWhisperModelSizeToMB, resolveLanguageDetectModel } from './detection-model'

test('sizes are read in any unit and case, and nothing else is', () => {
  const sizes = ['1.5 gb', ' 547MB ', '512KB', '2TB', 'about 5MB'].map(parseWhisperModelSizeToMB)
  // 1.5 × 1024 is 1536, and 512 / 1024 is 0.5. `toEqual` treats NaN as equal to NaN.
  expect(sizes).toEqual([1536, 547, 0.5, Number.NaN, Number.NaN])
})

// Columns: requested model, models on disk, expected model, expected reason. An undefined reason
// means that the request itself was served.
test.each([
  ['Tiny', 'Tiny LargeV3', 'Tiny', undefined],
  ['TinyEnglish', 'TinyEnglish LargeV3', 'LargeV3', 'requested-unsupported'],
  ['LargeV3', 'Small LargeV3Turbo MediumEnglish', 'LargeV3Turbo', 'requested-missing'],
  ['some-streaming-model', 'Base', 'Base', 'requested-unsupported'],
  ['Tiny', 'BaseEnglish', null, 'no-eligible-model'],
])('a run of %s, with %s on disk, is served by %s', async (requestedModel, onDisk, resolvedModel, fallbackReason) => {
  const downloadedModels = onDisk.split(' ') as WhisperModel[]
  const modelExists = async (model: WhisperModel) => downloadedModels.includes(model)
  const choice = await resolveLanguageDetectModel({ requestedModel, downloadedModels, modelExists })
  expect([choice.resolvedModel, choice.fallbackReason]).toEqual([resolvedModel, fallbackReason])
})

test('each model that knows more than English is tried once, the largest first', async () => {
  const tried: string[] = []
  await resolveLanguageDetectModel({
    downloadedModels: [...AllWhisperModels, ...AllWhisperModels],
    // `push` returns the new length, which is at least 1, so this notes the model and always
    // answers false. The search therefore has to go through the whole list, and the doubled input
    // shows that repeats are dropped.
    modelExists: async (model) => tried.push(model) < 0,
  })
  expect(tried.join(' ')).toBe(
    'LargeV3 LargeV2 LargeV3Chinese LargeV3Turbo DistilLargeV3 BelleLargeV3TurboChinese LargeV3TurboChinese Medium ' +
      'MediumChinese BelleLargeV3TurboChineseQ5 LargeV3TurboQ5 Small SmallChinese Base BaseChinese Tiny TinyChinese',
  )
})
