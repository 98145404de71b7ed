/*
 * Splits the lines still to be translated into batches that a service takes at once, and sorts a
 * batch's answers back to their lines. The limits come from buildBatchPolicy by service;
 * buildManualTranslationBatches cuts each line to size and then fills one batch after another in
 * the order of pendingIndexes. Each text takes a fragment along, and buildFragmentMap pairs
 * answers with fragments by position alone, so results must keep the order of texts.
 */
import { cutAtBlanks } from '@shared/translation/cut-text'
import { TranslateService } from '@shared/translation/services'

// Lengths are in UTF-16 code units, as the services count them.

export interface ManualTranslationBatchPolicy {
  maxSegmentsPerBatch: number
  maxCharsPerBatch: number
  /** A longer segment is cut. */
  maxCharsPerSegment: number
}

/** Which part of which segment a text is. */
export interface Fragment {
  index: number
  partIndex: number
  partCount: number
}

/** What goes to a service at once; the lists are aligned. */
export interface ManualTranslationBatch {
  indexes: number[]
  texts: string[]
  fragments: Fragment[]
}

const policy = (maxSegmentsPerBatch: number, maxChars: number): ManualTranslationBatchPolicy => ({
  maxSegmentsPerBatch,
  maxCharsPerBatch: maxChars,
  maxCharsPerSegment: maxChars,
})

const POLICIES: Partial<Record<string, ManualTranslationBatchPolicy>> = {
  [TranslateService.OpusMT]: policy(10, 2000),
  [TranslateService.GoogleCloud]: policy(50, 5000),
  [TranslateService.MicrosoftAzure]: policy(100, 10_000),
  [TranslateService.DeepL]: policy(50, 12_000),
  [TranslateService.Yandex]: policy(50, 8000),
}
const WEB_POLICY = policy(20, 3000)

export const buildBatchPolicy = (service: string) => POLICIES[service] ?? WEB_POLICY

export function buildManualTranslationBatches(input: {
  sourceTexts: string[]
  pendingIndexes: number[]
  policy: ManualTranslationBatchPolicy
}): ManualTranslationBatch[] {
  const { maxSegmentsPerBatch, maxCharsPerBatch, maxCharsPerSegment } = input.policy
  const batches: ManualTranslationBatch[] = []
  let length = 0
  for (const index of input.pendingIndexes) {
    const parts = cutAtBlanks(input.sourceTexts[index] ?? '', maxCharsPerSegment)
    for (const [partIndex, text] of parts.entries()) {
      const last = batches.at(-1)
      // Both limits count parts, not whole lines, so the parts of one line may end up in two
      // batches. With 2000 characters allowed, texts of 1500 and 400 share a batch; one of 200
      // more would make 2100 and opens the next.
      const isFull = !last || last.texts.length >= maxSegmentsPerBatch || length + text.length > maxCharsPerBatch
      const batch = isFull ? { indexes: [], texts: [], fragments: [] } : last
      if (isFull) {
        batches.push(batch)
        length = 0
      }
      batch.indexes.push(index)
      batch.texts.push(text)
      batch.fragments.push({ index, partIndex, partCount: parts.length })
      length += text.length
    }
  }
  return batches
}

/** A batch's answers by segment. A missing answer counts as empty. */
export function buildFragmentMap({ fragments }: ManualTranslationBatch, results: string[]) {
  const map = new Map<number, { fragments: Fragment[]; texts: string[] }>()
  for (const [position, fragment] of fragments.entries()) {
    const entry = map.get(fragment.index) ?? { fragments: [], texts: [] }
    entry.fragments.push(fragment)
    entry.texts.push(results[position] ?? '')
    map.set(fragment.index, entry)
  }
  return map
}

export const getTextWeight = (text: string) => Math.max(1, text.length)

/**
 * Weights of 6 done out of 11 are 54.5 percent and give 55. With nothing to do the answer is 100,
 * which also avoids a division by zero.
 */
export const roundProgress = (completed: number, total: number) =>
  total <= 0 ? 100 : Math.min(100, Math.max(0, Math.round((completed / total) * 100)))
