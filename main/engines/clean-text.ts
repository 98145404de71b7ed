/*
 * Passes an engine's raw text through the shared sanitizer for that engine, logs a drop when a
 * rule has rejected it, and answers with a plain string. The two functions differ in the sanitizer
 * they call and in its hint, a language or a model architecture.
 */
import type { AsrStage } from '@shared/asr/drop-rules'
import { sanitizeMlEngineAsrTextDetailed, sanitizeWhisperAsrTextDetailed } from '@shared/asr/sanitize'
import type { MlEngineAsrModelArch } from '@shared/models/ml-engine-models'
import type { WhisperLanguage } from '@shared/types/enums'
import { logAsrSanitizationDrop } from './log-asr-drop'

// A recognised text without control tokens; empty when nothing is left or it is a known invention of the model.

export function cleanWhisperText(rawText: string, stage: AsrStage, language?: WhisperLanguage): string {
  const { text, dropRuleId, removedControlTokens } = sanitizeWhisperAsrTextDetailed(rawText, { language, stage })
  if (dropRuleId)
    logAsrSanitizationDrop({ engine: 'whisper', stage, rawText, dropRuleId, removedControlTokens, language })
  // Null or undefined from the sanitizer becomes an empty string, so callers need no null check.
  return text ?? ''
}

export function cleanMlEngineText(rawText: string, stage: AsrStage, modelArch?: MlEngineAsrModelArch): string {
  const { text, dropRuleId, removedControlTokens } = sanitizeMlEngineAsrTextDetailed(rawText, { modelArch, stage })
  if (dropRuleId)
    logAsrSanitizationDrop({ engine: 'ml-engine', stage, rawText, dropRuleId, removedControlTokens, modelArch })
  return text ?? ''
}
