/*
 * Runs the built live program as a real process, with a tiny model and recorded speech, and checks
 * what it prints. `beforeAll` stages the programs and records the sound that the tests share, so
 * it has to come first. `start` collects the printed lines and the log, and the tests then write
 * samples to the input, send commands and wait for the output to follow. Recognition is judged by
 * word error rate, because a tiny model does not get each word right.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { buildWhisperRealtimeCliArgs } from '@main/live/whisper/runner-args'
import { RunnerProcess } from '@main/live/whisper/runner-process'
import { createPresetWhisperParams } from '@shared/constants/live/engine-params'
import { execa } from 'execa'
import { beforeAll, expect, test } from 'vitest'
import { stageLive } from '../../scripts/build/programs/live'
import { stageTranscribe } from '../../scripts/build/programs/transcribe'
import { ffmpeg, recordSpeech, SENTENCES, wordErrorRate } from '../../tests/support/librivox'
import { tinyModel } from '../../tests/support/models'
import { listProcesses } from '../../tests/support/processes'

const file = (name: string) => join(CONFIG.dirs.appDir, name)
const RUNNER = file('quillmere-realtime-app-v3')
const [, SHORT, LONG, , LAST] = SENTENCES
let model: string

/**
 * Which preset stands for each way of cutting, so that the tests run with arguments that the
 * application itself would build.
 */
const SCENES = { off: 'general', rms: 'speech', silero: 'meeting' } as const

function argsOf(mode: keyof typeof SCENES, advances: object = {}): string[] {
  const params = createPresetWhisperParams(SCENES[mode])
  return buildWhisperRealtimeCliArgs({
    modelPath: model,
    vadModelPath: file('statics/silero-v6.2.0.bin'),
    params: { ...params, advances: { ...params.advances, ...advances } },
  })
}

/**
 * Drops the 44 bytes of WAV header, as the program expects bare samples. The recordings are made
 * with `-bitexact`, which keeps ffmpeg from adding a chunk of its own that would make the header
 * longer.
 */
const pcmOf = (name: string) => readFileSync(file(name)).subarray(44)

async function start(args: string[]) {
  const heard = { lines: [] as string[], log: '' }
  const runner = await RunnerProcess.start({
    logName: 'Test',
    program: RUNNER,
    args,
    folder: CONFIG.dirs.appDir,
    onLines: (lines) => heard.lines.push(...lines),
    onDiagnostics: (text) => {
      heard.log += text
    },
  })
  /** The finished lines of text. */
  const texts = () => heard.lines.flatMap((line) => (line.startsWith('COMMIT:') ? [{ text: line.slice(7) }] : []))
  return { runner, heard, texts }
}

beforeAll(async () => {
  model = await tinyModel()
  await stageTranscribe({ folder: CONFIG.dirs.appDir, flavour: 'release' })
  await stageLive({ folder: CONFIG.dirs.appDir, flavour: 'release' })
  await recordSpeech(file('two.wav'), [1, LONG, 1, SHORT], '-bitexact')
  await recordSpeech(file('last.wav'), [LAST], '-bitexact')
  // The fixed seed makes the same noise in every run.
  const noise = 'anoisesrc=r=16000:d=12:a=0.05:c=pink:seed=1,volume=1'
  await ffmpeg('-f', 'lavfi', '-i', noise, '-ac', '1', '-bitexact', file('noise.wav'))
})

test.each(['off', 'rms', 'silero'] as const)('mode %s: each word comes once, noise brings none', async (mode) => {
  const { runner, heard, texts } = await start(argsOf(mode))
  for (const name of ['noise.wav', 'two.wav', 'noise.wav']) runner.input.write(pcmOf(name))
  // Eight seconds of silence, at 32000 bytes a second for 16-bit mono, so that the last sound is
  // followed by a clear pause before the input ends.
  runner.input.end(Buffer.alloc(32_000 * 8))
  expect(await runner.ended).toBeUndefined()
  expect(heard.lines[0]).toBe('[RUN_START]')
  // Words invented from the noise before and after the speech would count as errors here too.
  expect(wordErrorRate(texts(), [LONG, SHORT])).toBeLessThan(0.25)
  const kinds = heard.lines.slice(1).filter((line) => !/^(PREVIEW|HEARD):/.test(line))
  // Cut down to their names, the lines must be exactly these three for each finished text, in this
  // order. A line like `SPOKEN:0-16000` becomes `SPOKEN`.
  expect(kinds.map((line) => line.replace(/:.*/, ''))).toEqual(texts().flatMap(() => ['SPOKEN', 'COMMIT', 'NEW_LINE']))
  expect(heard.log).not.toContain('warning')
})

test('previews follow the speaker; a pause completes the line, with sound that the command overtook', async () => {
  const { runner, heard, texts } = await start(argsOf('silero'))
  const speech = pcmOf('two.wav')
  // Up to the middle of the first sentence, so that only a preview can come.
  const middle = 2 * 3.5 * 16_000
  runner.input.write(speech.subarray(0, middle))
  // The preview must hold some text; an empty one does not count.
  await expect.poll(() => heard.lines.at(-1)).toMatch(/^PREVIEW:\S/)
  expect(texts()).toEqual([])
  runner.input.write(speech.subarray(middle))
  // What our end of the pipe still held would come after the pause.
  await new Promise((resolve) => runner.input.write(pcmOf('last.wav'), resolve))
  runner.sendCommand('PAUSE 1')
  // This comes only after the lines that the pause completed, so `texts` is full once it is seen.
  await expect.poll(() => heard.lines.at(-1)).toBe('COMMIT_DONE:')
  expect(wordErrorRate(texts(), [LONG, SHORT, LAST])).toBeLessThan(0.25)
  // Remembered so that only lines from after the pause are compared below.
  const count = texts().length
  runner.sendCommand('RESUME')
  runner.input.end(pcmOf('last.wav'))
  expect(await runner.ended).toBeUndefined()
  expect(wordErrorRate(texts().slice(count), [LAST])).toBeLessThan(0.3)
  // The language must not be detected anew for each decode. At least one detection has to be in
  // the log, as a missing match fails too.
  expect(heard.log.match(/auto-detected language/g)?.length).toBeLessThan(heard.lines.length / 2)
})

test('says what cannot take effect, and why it cannot start', async () => {
  // An option without effect only brings a warning, and the program still ends normally; a model
  // that cannot be opened ends it with exit code 1.
  const { runner, heard } = await start(argsOf('silero', { vadUseGpu: true }))
  runner.input.end()
  expect(await runner.ended).toBeUndefined()
  expect(heard.log).toContain('warning: --vad-use-gpu')
  const missing = await start(['--model', '/nowhere.bin'])
  expect((await missing.runner.ended)?.message).toContain('exit code 1')
  expect(missing.heard.log).toContain("error: failed to open model '/nowhere.bin'")
})

test('dies with its parent, also in the middle of a decode', async () => {
  // The sound goes on for longer than is waited below: only the parent's end can be the reason.
  const script = '(cat "$1"; sleep 60) | "$0" --model "$2" --threads 1 >"$3" & wait'
  // After the script, `sh -c` takes its arguments from `$0` on: the runner, the sound, the model
  // and the output file. The runner is in the background and the shell waits, which keeps the
  // shell alive as its parent.
  const parent = execa('sh', ['-c', script, RUNNER, file('two.wav'), model, file('out')], { reject: false })
  await expect.poll(() => readFileSync(file('out'), 'utf8')).toContain('PREVIEW:')
  // SIGKILL reaches the shell alone and cannot be passed on, so the runner has to notice by itself
  // that its parent has gone.
  parent.kill('SIGKILL')
  await expect.poll(() => listProcesses().filter(({ command }) => command.includes(RUNNER))).toEqual([])
})
