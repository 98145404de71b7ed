import { createHash } from 'node:crypto'
import { TranslateService } from '@shared/translation/services'
import type { TranslationChoice, TranslationMeta } from '@shared/types/records'

/** JSON of these texts is the same everywhere, so one digest names one transcript. */
export const computeTranslationSourceFingerprint = (sourceTexts: string[]) =>
  createHash('sha1').update(JSON.stringify(sourceTexts)).digest('hex')

/** What is kept beside the lines that were made of these texts. */
export function describeTranslation(
  { service, sourceLang, targetLang, modelKey }: TranslationChoice,
  sourceTexts: string[],
  status: TranslationMeta['status'],
  updatedAt: string,
): TranslationMeta {
  return {
    schema: 'quillmere-translation-v1',
    service,
    sourceLang,
    targetLang,
    providerMode: service === TranslateService.OpusMT ? 'local' : 'remote',
    modelKey,
    sourceFingerprint: computeTranslationSourceFingerprint(sourceTexts),
    status,
    writtenLines: [],
    updatedAt,
  }
}
