/*
 * Checks the gate in front of the harness's imports, and the small rules that decide what the
 * settings offer for a model, a frame rate or a microphone.
 */
import { installBridge } from '@renderer/testing/bridge'
import { expect, test } from 'vitest'
import { registerE2EImporter } from '../windows/automation'
import { isAdviceToUseGpuModel, isAsrModel, isEnabledTryOutputSimplified, shouldDisabledLanguage } from './model-rules'
import { clampRealtimeAppVideoFrameRate, shouldShowDualAudioCaptureRiskNotice } from './recording'

// The flag is read when registering, so the first call must come before it is set.
test('a harness can load modules in automation mode only, and only those listed', async () => {
  installBridge()
  registerE2EImporter()
  expect(window.__E2E_IMPORT__).toBeUndefined()

  window.__QM_E2E__ = true
  registerE2EImporter()
  expect(await window.__E2E_IMPORT__!('@renderer/router-path')).toMatchObject({ ROUTER_PATH: { Media: '/media' } })
  await expect(window.__E2E_IMPORT__!('constructor')).rejects.toThrow('[E2E] 未注册模块: constructor')
})

test.each([
  // model, on the ML engine, language locked, wants a GPU, offers simplified Chinese
  [undefined, false, false, false, false],
  ['BaseEnglish', false, true, false, false],
  ['LargeV3Turbo', false, false, true, true],
  ['LargeV3TurboChinese', false, true, true, false],
  ['zh-zipformer-onnx', true, false, false, false],
  ['qwen3-asr', true, false, false, false],
  ['cohere-transcribe-multilingual', false, false, false, false],
])('the rules for %s', (model, ...expected) => {
  // The order must match the columns above. Only the last rule reads the language, and it is false
  // for any but `zh`.
  const rules = [isAsrModel, shouldDisabledLanguage, isAdviceToUseGpuModel, isEnabledTryOutputSimplified]
  expect(rules.map((rule) => rule(model, 'zh'))).toEqual(expected)
})

test('the frame rate of a live session is rounded down to one that is offered', () => {
  // 29 falls to 15, and 10, below every step, gets the default, which is also 15.
  expect([120, 30, 29, 10].map(clampRealtimeAppVideoFrameRate)).toEqual([30, 30, 15, 15])
})

// Each row after the first breaks one condition. The last holds the current notice version, so
// raising that constant means raising this number too.
test.each([
  ['mic', false, 0, true],
  ['', false, 0, false],
  ['mic', true, 0, false],
  ['mic', false, 1, false],
])('the echo notice for "%s", reduction %s, seen version %d: %s', (device, reduces, version, expected) => {
  expect(shouldShowDualAudioCaptureRiskNotice(device, reduces, version)).toBe(expected)
})
