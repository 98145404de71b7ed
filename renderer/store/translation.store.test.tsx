/*
 * Checks how languages, the local model, the time limit and jobs behave when the translation store
 * changes. All tests share one store, whose data is reset before each. What the actions remember
 * outside that data, such as the chosen target and the ended jobs, lasts from test to test.
 */
import { languagesAfterChange } from '@shared/translation/change-service'
import type { ManualTranslationJobSnapshot } from '@shared/translation/jobs'
import { OpusMTType } from '@shared/translation/opus-mt'
import { TranslateService } from '@shared/translation/services'
import { beforeEach, expect, test } from 'vitest'
import { useTranslationStore } from './translation.store'

const { OpusMT, Google, DeepL, Bing, Microsoft, Yandex } = TranslateService
/**
 * Actions are split off so that the reset merges in data alone and leaves them in place.
 */
const { actions, ...fresh } = useTranslationStore.getState()
const data = () => useTranslationStore.getState()

beforeEach(() => useTranslationStore.setState(fresh))

// Each row gives the old service, the new one, the source and target before, and the pair expected
// after. Going from Google to Bing, for example, "uk" as source falls back to "auto" and as target
// to "af".
test.each([
  [Google, Microsoft, ['zh-cn', 'zh-tw'], ['zh-Hans', 'zh-Hant']],
  [Google, DeepL, ['en', 'pt'], ['en-us', 'pt-pt']],
  [DeepL, Google, ['en-us', 'zh-hans'], ['en', 'zh-CN']],
  [Google, DeepL, ['auto', 'de'], ['auto', 'de']],
  [Google, Yandex, ['', 'pt-BR'], ['', 'pt-BR']],
  [Google, Microsoft, ['mn', 'sr'], ['mn-Cyrl', 'sr-Cyrl']],
  [Google, Bing, ['uk', 'uk'], ['auto', 'af']],
  [Google, OpusMT, ['de', 'en'], ['auto', '']],
  [OpusMT, Google, ['de', 'en'], ['auto', 'en']],
])('from %s to %s, %j becomes %j', (from, to, [sourceLang = '', targetLang = ''], [source, target]) => {
  expect(languagesAfterChange({ sourceLang, targetLang }, from, to)).toEqual({ sourceLang: source, targetLang: target })
})

test('the chosen language is there again after a service that lacks it, or a local model that brings its own', () => {
  const after = (service: TranslateService) => {
    actions.setTranslateService(service)
    return data().targetLang
  }
  actions.setTargetLang('hi')
  // Google is in use, so the model is only stored and "hi" remains the target.
  actions.setOpusMTModel({ model: 'Xenova/opus-mt-zh-en', type: OpusMTType.Q8 })
  expect([after(DeepL), after(OpusMT), after(Google)]).toEqual(['ar', 'en', 'hi'])
  after(DeepL)
  actions.setTargetLang('ar')
  expect(after(Google)).toBe('ar')
})

test('a local model brings its languages, and leaves none behind', () => {
  actions.setOpusMTModel({ model: 'Xenova/opus-mt-zh-en', type: OpusMTType.Q8 })
  expect(data()).toMatchObject({ sourceLang: 'auto', targetLang: 'en' })
  actions.setTranslateService(OpusMT)
  expect(data()).toMatchObject({ sourceLang: 'zh-CN', targetLang: 'en' })
  // The local model was translating, so switching it off also moves the service on to Google. With
  // DeepL in use, below, the service stays.
  actions.setEnabledOpusMTModel(false)
  expect(data()).toMatchObject({ translateService: Google, sourceLang: 'auto', opusMTModel: null })
  actions.setTranslateService(DeepL)
  actions.setEnabledOpusMTModel(false)
  expect(data().translateService).toBe(DeepL)
})

test('the time limit keeps to its bounds', () => {
  const limits = [4.4, 7.5, 60.5].map((seconds) => {
    actions.setTranslationTimeoutSec(seconds)
    return data().translationTimeoutSec
  })
  // Rounding comes before the bounds: 4.4 becomes 4 and is raised to 5, 7.5 becomes 8, and 60.5
  // becomes 61 and is cut to 60.
  expect(limits).toEqual([5, 8, 60])
})

test('a job that has ended stays ended, whatever arrives late', () => {
  const running: ManualTranslationJobSnapshot = {
    id: 'job',
    scope: 'note',
    status: 'running',
    progress: 10,
    totalSegments: 2,
    completedSegments: 0,
    mode: 'restart',
    mediaId: 7,
  }
  actions.applyManualJobUpdate(running)
  actions.applyManualJobUpdate({ ...running, status: 'failed', errorMessage: 'translation.errors.timeout' })
  actions.applyManualJobUpdate(running)
  expect(data().activeJobs.job).toMatchObject({ status: 'failed', acknowledged: false })
  actions.acknowledgeJob('job')
  expect(data().activeJobs.job?.acknowledged).toBe(true)
  actions.clearJob('job')
  // The job's id is still remembered as ended after clearJob, so this late update does not bring
  // it back.
  actions.applyManualJobUpdate(running)
  expect([data().activeJobs, data().jobIdByMediaId]).toEqual([{}, {}])
})
