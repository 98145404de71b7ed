/*
 * Pins the command line that whisper options lead to, and the number of decoders chosen for a
 * machine. The cases change a few defaults and name a fragment that must appear and a pattern that
 * must not. The same arguments then go through the runner's own parser, so that builder and runner
 * cannot drift apart unnoticed.
 */
import { CONFIG } from '@main/core/config'
import { TRY_OUTPUT_SIMPLIFY_PROMPT } from '@shared/constants/transcribe/whisper-cli-args'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { WhisperLanguage } from '@shared/types/enums'
import { type WhisperOptions, WhisperStrategy } from '@shared/types/whisper'
import { expect, test } from 'vitest'
import { parseOptions } from '../../../programs/transcribe/options'
import { buildArgs, resolveParallelDecodingProcessors } from './run-args'

/**
 * The merge is shallow: a nested object replaces the default one whole, which is why the cases
 * below spread fallback before changing a part of it.
 */
const params = (changes: Partial<WhisperOptions>) => ({ ...defaultWhisperParams, ...changes })
const { fallback } = defaultWhisperParams

test('the default command line', () => {
  // Comparing the whole line also fixes the order of the arguments and catches any that is added.
  expect(buildArgs(params({}), 'a.wav', 'out').join(' ')).toBe(
    `--model ${CONFIG.dirs.modelLocation}/tiny.bin --language auto --file a.wav --print-progress --entropy-thold 2.4 ` +
      '--logprob-thold -1 --no-gpu --threads 2 --no-flash-attn --max-context 160 --no-speech-thold 0.6 --best-of 3 ' +
      '--output-json-full --output-file out',
  )
})

// Several cases show one option overruling another. An offset drops the four processors, a VAD
// mode drops the segment length limit, and beam search drops best-of although a value is given.
// Offsets turn from seconds into milliseconds: 1.5 becomes 1500, and the second number is passed
// as a duration, 20 becoming 20000.
test.each<[Partial<WhisperOptions>, string, RegExp]>([
  [{ language: WhisperLanguage.Chinese }, '--suppress-nst', /--prompt/],
  [{ prompts: ['a', 'b'], tryOutputSimplified: true }, `--prompt a b ${TRY_OUTPUT_SIMPLIFY_PROMPT} --no-gpu`, /-nst/],
  [{ isUseGPU: true, parallelDecoding: '4' }, '--processors 4', /--no-gpu|--threads/],
  [{ parallelDecoding: '4', isOffset: true, offsetRange: [1.5, 20] }, '--offset-t 1500 --duration 20000', /--proc/],
  [
    { vadMode: 'silero', isLimitSegment: true },
    '--vad-min-speech 0.25 --vad-min-silence 0.1 --vad-max-speech 30 --vad-padding-ms 150 --vad-merge-gap-ms 0',
    /--max-len|--split-on-word|--energy/,
  ],
  [{ vadMode: 'energy', vadPerSegment: true }, '--vad-mode energy --energy-threshold 0.02', /--vad-model/],
  [{ useVad: true, isLimitSegment: true }, '--max-len 60 --split-on-word', /--vad/],
  [{ strategy: { type: WhisperStrategy.BeamSearch, bestOf: 3, beamSize: 5 } }, '--beam-size 5', /--best-of/],
  [{ fallback: { ...fallback, isUseTemperature: true, temperature: 0.4 } }, '0.4 --temperature-inc 0.2', /--output/],
  [
    { fallback: { ...fallback, isUseTemperature: true, entropyThreshold: Number.NaN } },
    '--logprob',
    /--temp|--entropy/,
  ],
])('%j gives %s, and the runner uses all of it', (changes, present, absent) => {
  // No output path is given here, so the output arguments have to be missing as well.
  const args = buildArgs(params(changes), 'a.wav')
  expect(args.join(' ')).toContain(present)
  expect(args.join(' ')).not.toMatch(absent)
  parseOptions(args, expect.unreachable, 8)
})

// Both memory and cores bound the count: 16 GiB gives 3 and 15 GiB gives 2 on eight cores, while
// three cores allow 1 even with 64 GiB. Without VAD, or with VAD per segment, no count is chosen.
test.each<[Partial<WhisperOptions>, number, number, number | undefined]>([
  [{}, 8, 16, 3],
  [{}, 8, 15, 2],
  [{}, 3, 64, 1],
  [{ vadMode: 'off' }, 8, 16, undefined],
  [{ vadPerSegment: true }, 8, 16, undefined],
])('decoders on a GPU with %j, %i cores and %i GiB: %s', (changes, cores, memoryGiB, count) => {
  // The changes come last, so that a case can switch off the VAD mode set here.
  const chosen = params({ isUseGPU: true, vadMode: 'silero', ...changes })
  expect(resolveParallelDecodingProcessors(chosen, { cores, memoryGiB })).toBe(count)
})
