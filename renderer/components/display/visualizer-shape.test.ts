/*
 * Pins the bar heights for voices that hold, rise, fall or stop, and the way the base weights
 * stretch over different bar counts.
 */
import { expect, test } from 'vitest'
import { buildEnvelopeDrivenBarRatios, buildVoiceBarWeights, type VisualizerShape } from './visualizer-shape'

const COMPACT: VisualizerShape = {
  profile: 'voiceCenter',
  barCount: 9,
  minScale: 0.1,
  spreadThreshold: 0.28,
  silenceThreshold: 10,
}
const CLASSIC: VisualizerShape = {
  profile: 'classic',
  barCount: 5,
  minScale: 0.15,
  spreadThreshold: 0.2,
  silenceThreshold: 20,
}

// After the shape come the level now and the level before. Rising from 10 to 55 goes from loudness
// 0 to 0.5, and the envelope covers 0.55 of that, 0.275. A level of 20 equals the classic silence
// threshold, so those bars rest at once despite the 90 before.
test.each([
  ['steady', COMPACT, 55, 55, [0.3667, 0.4173, 0.4698, 0.51, 0.5507, 0.5033, 0.4568, 0.4155, 0.375]],
  ['rising', COMPACT, 55, 10, [0.2286, 0.2939, 0.3656, 0.4272, 0.4921, 0.4194, 0.3512, 0.2925, 0.2375]],
  ['falling', COMPACT, 30, 55, [0.3136, 0.3658, 0.4201, 0.4626, 0.5057, 0.4561, 0.4075, 0.3641, 0.3215]],
  ['silent', CLASSIC, 20, 90, [0.15, 0.15, 0.15, 0.15, 0.15]],
  ['classic', CLASSIC, 60, 40, [0.3554, 0.4703, 0.5438, 0.4597, 0.3607]],
])('the bars of a %s voice', (_case, shape, volume, before, ratios) => {
  const bars = buildEnvelopeDrivenBarRatios(shape, volume, before)
  expect(bars.map((ratio) => Math.round(ratio * 10_000) / 10_000)).toEqual(ratios)
})

test('bars keep their shape however many there are', () => {
  expect(buildVoiceBarWeights(3)).toEqual([0.5, 1, 0.55])
  expect(buildVoiceBarWeights(11)).toEqual([0.5, 0.62, 0.74, 0.84, 0.92, 1, 0.9, 0.8, 0.71, 0.63, 0.55])
})
