import { logAsrSanitizationDrop } from '@main/engines/log-asr-drop'
import type { AsrStage } from '@shared/asr/drop-rules'
import { sanitizeMlEngineAsrTextDetailed } from '@shared/asr/sanitize'
import type { MlEngineAsrModelArch } from '@shared/models/ml-engine-models'

/** A recognised text without control tokens; empty when nothing is left or it is a known invention of the model. */
export function cleanText(rawText: string, stage: AsrStage, modelArch?: MlEngineAsrModelArch): string {
  const { text, dropRuleId, removedControlTokens } = sanitizeMlEngineAsrTextDetailed(rawText, { modelArch, stage })
  if (dropRuleId) {
    logAsrSanitizationDrop({ engine: 'ml-engine', stage, rawText, dropRuleId, removedControlTokens, modelArch })
  }
  return text ?? ''
}
