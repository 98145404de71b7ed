/*
 * Checks the cleaning of recognized text through its two entry points: first control tokens and
 * white space, then the rules that drop whole phrases, chosen by language for one and by model for
 * the other.
 */
import { MlEngineAsrModelArch } from '@shared/models/ml-engine-models'
import { WhisperLanguage } from '@shared/types/enums'
import { expect, test } from 'vitest'
import { sanitizeMlEngineAsrTextDetailed, sanitizeWhisperAsrTextDetailed } from './sanitize'

const CALL_TO_ACTION = '请不吝点赞，订阅，转发，打赏支持明镜与点点栏目！'
/**
 * One character more than a token may have, so it stays in the text.
 */
const OVERLONG = `<|${'x'.repeat(81)}|>`

test.each([
  ['<|en|><|transcribe|>', null, true],
  ['one<｜end｜>two', 'one two', true],
  [' one \t two\n', 'one two', false],
  [OVERLONG, OVERLONG, false],
  ['<|a\nb|>', '<|a b|>', false],
])('control tokens and white space in %j', (raw, text, removedControlTokens) => {
  expect(sanitizeWhisperAsrTextDetailed(raw)).toMatchObject({ text, removedControlTokens, dropRuleId: null })
})

// Punctuation does not hinder a match, but the two characters added in the last row do, since
// these rules are exact.
test.each([
  [CALL_TO_ACTION, WhisperLanguage.Yue, 'whisper.zh.mingjing.call-to-action'],
  ['字幕由Amara.org社区提供', WhisperLanguage.Chinese, 'whisper.zh.subtitle-credit.florquin'],
  ['字幕由Amara.org社區提供', WhisperLanguage.Chinese, 'whisper.zh.subtitle-credit.florquin'],
  [CALL_TO_ACTION, WhisperLanguage.Auto, null],
  [CALL_TO_ACTION, undefined, null],
  [`${CALL_TO_ACTION}他说`, WhisperLanguage.Chinese, null],
])('whisper text %s in language %s is dropped by %s', (raw, language, dropRuleId) => {
  expect(sanitizeWhisperAsrTextDetailed(raw, { language })).toMatchObject({ dropRuleId, text: dropRuleId ? null : raw })
})

test.each([
  ['<|im_start|>', MlEngineAsrModelArch.Qwen3Asr, true],
  ['', MlEngineAsrModelArch.Qwen3Asr, false],
  ['<|im_start|>', MlEngineAsrModelArch.Parakeet, false],
  ['<|im_start|>', undefined, false],
])('the invented sentence after %j from %s is dropped: %s', (token, modelArch, isDropped) => {
  // The sentence goes on after the known phrase, which a prefix rule allows. It still needs the
  // right model and a removed token.
  const raw = `${token}Human Rights Watch（人权观察）是全球最大的人权组织之一`
  expect(sanitizeMlEngineAsrTextDetailed(raw, { modelArch }).text === null).toBe(isDropped)
})
