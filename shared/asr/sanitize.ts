/*
 * Cleans what a speech model wrote and decides whether any of it is kept. Each entry point narrows
 * its own rule list, by language or by model, and hands it to the same cleaning, which removes
 * control tokens, evens out white space and compares a bare form of the text with known phrases.
 */
import type { MlEngineAsrModelArch } from '@shared/models/ml-engine-models'
import type { WhisperLanguage } from '@shared/types/enums'
import { type AsrDropRule, type AsrStage, QWEN_HALLUCINATION_RULES, WHISPER_HALLUCINATION_RULES } from './drop-rules'

/**
 * Longer runs, or ones with a line break, stay as ordinary text.
 */
const CONTROL_TOKEN_PATTERNS = [/<\|[^|>\r\n]{1,80}\|>/g, /<｜[^｜>\r\n]{1,80}｜>/g]

export interface AsrSanitizeResult {
  /** Null when nothing is left, or a rule dropped the text. */
  text: string | null
  /**
   * Filled in even when a rule drops the text.
   */
  normalizedText: string
  removedControlTokens: boolean
  dropRuleId: string | null
}

/** Without a language no rule applies: "auto" must not lose words that were really said. */
export function sanitizeWhisperAsrTextDetailed(
  text: string,
  { language, stage = 'final' }: { language?: WhisperLanguage; stage?: AsrStage } = {},
): AsrSanitizeResult {
  const rules = WHISPER_HALLUCINATION_RULES.filter((rule) => language && (rule.languages?.has(language) ?? true))
  return sanitize(text, rules, stage)
}

export function sanitizeMlEngineAsrTextDetailed(
  text: string,
  { modelArch, stage = 'final' }: { modelArch?: MlEngineAsrModelArch; stage?: AsrStage } = {},
): AsrSanitizeResult {
  // Without a model no rule is left, as with the language above.
  const rules = QWEN_HALLUCINATION_RULES.filter((rule) => modelArch && (rule.modelArchs?.has(modelArch) ?? true))
  return sanitize(text, rules, stage)
}

function sanitize(text: string, rules: readonly AsrDropRule[], stage: AsrStage): AsrSanitizeResult {
  // A space keeps neighbours apart: "one<｜end｜>two" becomes "one two".
  const stripped = CONTROL_TOKEN_PATTERNS.reduce((rest, pattern) => rest.replace(pattern, ' '), text)
  // Compared before white space is evened out, which alone must not count as a leak.
  const removedControlTokens = stripped !== text
  const normalizedText = stripped.replace(/\s+/g, ' ').trim()
  const fingerprint = normalizeFingerprint(normalizedText)
  const dropRule = rules.find(
    ({ stages, requireControlTokenLeak, matchMode, fingerprints }) =>
      (stages?.includes(stage) ?? true) &&
      (removedControlTokens || !requireControlTokenLeak) &&
      fingerprints.some((known) => (matchMode === 'prefix' ? fingerprint.startsWith(known) : fingerprint === known)),
  )
  const dropRuleId = dropRule?.id ?? null
  return { text: (!dropRule && normalizedText) || null, normalizedText, removedControlTokens, dropRuleId }
}

function normalizeFingerprint(text: string): string {
  // "字幕由Amara.org社区提供" becomes "字幕由amaraorg社区提供", the form in which the rules are written.
  return text.toLocaleLowerCase().replace(/[^\p{L}\p{N}]/gu, '')
}
