/*
 * Checks two rule sets of the translation jobs without any service. The table of the first test
 * runs a stored translation through resolveManualTranslationStartState and compares the mode, the
 * segments still to send and the lines kept. The second test looks at how texts are cut and packed
 * into batches.
 */
import { computeTranslationSourceFingerprint } from '@main/library/translation-meta'
import { splitLongText } from '@shared/translation/cut-text'
import { TranslateService } from '@shared/translation/services'
import type { TranslationMeta } from '@shared/types/records'
import { expect, test } from 'vitest'
import { buildBatchPolicy, buildManualTranslationBatches } from './batches'
import { resolveManualTranslationStartState } from './start-state'

const sourceTexts = ['one', 'two', 'three']
const nextConfig = { service: 'DeepL', sourceLang: 'auto', targetLang: 'de', modelKey: null }
/**
 * The fingerprint comes from the same three texts, so a row that overrides nothing matches
 * nextConfig and can resume.
 */
const meta = {
  ...nextConfig,
  sourceFingerprint: computeTranslationSourceFingerprint(sourceTexts),
  status: 'failed',
} as TranslationMeta

// Each row overrides fields of meta. In the first, the blank second line counts as missing, so 1
// and 2 are sent while ' eins' stays with its space.
test.each<[string, Partial<TranslationMeta>, (string | null)[], string, number[]]>([
  ['the rest of the same translation', {}, [' eins', '  '], 'resume', [1, 2]],
  ['a stale one', { status: 'stale' }, ['eins'], 'restart', [0, 1, 2]],
  [
    'one in which a row was corrected',
    { status: 'stale', staleLines: [1], writtenLines: [0] },
    ['eins', 'zwei', 'drei'],
    'resume',
    [1],
  ],
  ['one whose corrected lines may be the user’s', { staleLines: [1] }, ['eins', 'zwei', ''], 'resume', [2]],
  ['another language', { targetLang: 'fr' }, ['eins'], 'restart', [0, 1, 2]],
  ['another transcript', { sourceFingerprint: '0' }, ['eins'], 'restart', [0, 1, 2]],
  ['one that is whole', {}, ['eins', 'zwei', 'drei'], 'restart', [0, 1, 2]],
])('%s: %s', (_case, fields, existingTranslation, mode, pendingIndexes) => {
  const existingMeta = { ...meta, ...fields }
  const state = resolveManualTranslationStartState({ sourceTexts, existingTranslation, existingMeta, nextConfig })
  expect(state).toMatchObject({ mode, pendingIndexes })
  const kept = existingTranslation.map((line, index) => (pendingIndexes.includes(index) ? null : line))
  // Padded to three entries: ['eins'] with 0, 1 and 2 pending becomes three nulls.
  expect(state.translation).toEqual([...kept, null, null].slice(0, 3))
})

test('batches keep to the limits of their service, and long segments are cut between characters', () => {
  const sizesOf = (lengths: number[]) => {
    const texts = lengths.map((length) => 'x'.repeat(length))
    const policy = buildBatchPolicy(TranslateService.Google)
    const batches = buildManualTranslationBatches({
      sourceTexts: texts,
      pendingIndexes: texts.map((_, index) => index),
      policy,
    })
    return batches.map((batch) => batch.texts.map((text) => text.length))
  }
  expect(sizesOf(Array(25).fill(1)).map((sizes) => sizes.length)).toEqual([20, 5])
  // 7000 is cut into 3000, 3000 and 1000. The last piece shares a batch with the 2000, which fills
  // it to 3000, so the single character starts another.
  expect(sizesOf([7000, 2000, 1])).toEqual([[3000], [3000], [1000, 2000], [1]])
  // The emoji takes two UTF-16 units. A cut after three would halve it, so the first piece ends
  // after two.
  expect(splitLongText(`ab😀c`, 3)).toEqual(['ab', '😀c'])
})
