import { join } from 'node:path'
import { OpusMTType, type OpusMtModelInfo } from '@shared/translation/opus-mt'
import { ROOT } from '../../scripts/setup/folders.mjs'

export const TEST_TRANSLATOR: OpusMtModelInfo = { model: 'Xenova/opus-mt-en-de', type: OpusMTType.Fp32 }

/** The dictionary among the test models, in the layout of a model folder. */
export const TEST_TRANSLATION_MODELS = join(ROOT, 'tests/fixtures/models/onnx')
export const TEST_TRANSLATOR_FOLDER = join(TEST_TRANSLATION_MODELS, TEST_TRANSLATOR.model)
