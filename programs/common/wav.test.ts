/*
 * Writes two channels with WavWriter, reads them back as one with WavReader, and compares the
 * loudness with that of the voice alone.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { WavReader, WavWriter } from './wav'

const FRAMES = 40_000
const tone = (hertz: number, level: number) =>
  Float32Array.from({ length: FRAMES }, (_, frame) => level * Math.sin((2 * Math.PI * hertz * frame) / 16_000))
const loudness = (samples: Float32Array) => Math.sqrt(samples.reduce((sum, sample) => sum + sample ** 2, 0) / FRAMES)
const voice = tone(300, 0.5)

// The last number is the expected share. Silence halves the voice, the reversed copy is turned
// back to give (1 + 0.95) / 2 = 0.975, and two equally loud tones of different pitch add in power,
// which leaves the square root of a half.
test.each([
  ['the same', voice, 1],
  ['the same upside down', voice.map((sample) => -0.95 * sample), 0.975],
  ['silence', new Float32Array(FRAMES), 0.5],
  ['another voice', tone(450, 0.5), Math.SQRT1_2],
])('a voice is heard beside %s', (_what, other, share) => {
  const folder = mkdtempSync(join(tmpdir(), 'wav-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const path = join(folder, 'talk.wav')
  const writer = new WavWriter(path, { sampleRate: 16_000, channels: 2, frames: FRAMES })
  writer.write([voice, other])
  writer.close()
  const reader = new WavReader(path)
  expect(loudness(reader.readMono(0, FRAMES)) / loudness(voice)).toBeCloseTo(share, 2)
  reader.close()
})
