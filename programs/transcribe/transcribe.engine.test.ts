/*
 * Runs the built program as a child process on recordings put together from spoken sentences,
 * silence and noise, and judges it by its exit code, printed segments, warnings and JSON file. The
 * model, the program and the shared recordings are prepared once; single tests add their own audio
 * to the same folder. Text is compared by word error rate, since a tiny model seldom hears each
 * word right.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { parseLanguages, parseSegments } from '@main/engines/whisper/runner-output'
import { PROMPT_VARIABLE } from '@shared/constants/transcribe/whisper-cli-args'
import { execa } from 'execa'
import { beforeAll, expect, test, vi } from 'vitest'
import { stageTranscribe } from '../../scripts/build/programs/transcribe'
import { ffmpeg, recordSpeech, SENTENCES, type Sentence, wordErrorRate } from '../../tests/support/librivox'
import { tinyModel } from '../../tests/support/models'
import { listProcesses } from '../../tests/support/processes'

// What the journey through the application does not reach.

const file = (name: string) => join(CONFIG.dirs.appDir, name)
const RUNNER = file('quillmere-transcribe')
const [, SHORT, LONG, , LAST] = SENTENCES
let model: string

/**
 * Flags of a test come after the common ones, so a second --language or --model has to win over
 * the first. A failing exit does not throw, which lets tests look at the code and the messages.
 */
async function transcribe(audio: string, ...args: string[]) {
  const common = ['--model', model, '--file', file(audio), '--language', 'en', '--no-gpu']
  const result = await execa(RUNNER, [...common, ...args], { reject: false })
  return { ...result, segments: parseSegments(result.stdout, undefined) }
}

beforeAll(async () => {
  model = await tinyModel()
  await stageTranscribe({ folder: CONFIG.dirs.appDir, flavour: 'release' })
  await recordSpeech(file('short.wav'), [SHORT])
  // A number among the sentences is a silence of that many seconds.
  await recordSpeech(file('two.wav'), [LONG, 2, SHORT])
  // Kept at a sample rate that the program refuses, for the table of failures below.
  await recordSpeech(file('44k.wav'), [SHORT], '-ar', '44100')
})

test('segments of a limited length, and the same in the JSON file with the times of their tokens', async () => {
  const output = ['--output-json-full', '--output-file', file('out')]
  const { segments } = await transcribe('two.wav', '--max-len', '20', '--split-on-word', '--beam-size', '2', ...output)
  expect(wordErrorRate(segments, [LONG, SHORT])).toBeLessThan(0.2)
  expect(segments.length).toBeGreaterThan(4)

  const json = JSON.parse(readFileSync(file('out.json'), 'utf8'))
  // Arrays must match in length here, so the file may hold neither more nor fewer segments than
  // were printed. Printed times are in hundredths of a second and those of the file in
  // thousandths, hence the factor of 10.
  expect(json).toMatchObject({
    model: { type: expect.stringMatching(/^(tiny|base)$/) },
    params: { language: 'en', translate: false },
    result: { language: 'en' },
    transcription: segments.map(({ start, stop }) => ({ offsets: { from: start * 10, to: stop * 10 } })),
  })
  const { tokens, offsets } = json.transcription.at(-1)
  expect(tokens[0].offsets.from).toBeGreaterThanOrEqual(offsets.from)
})

test('a long file is cut in a pause, and its times run on', async () => {
  // The limit of a piece, 200 s, falls into the sentence.
  await recordSpeech(file('long.wav'), [198, LONG, 120])
  const { segments } = await transcribe('long.wav')
  expect(wordErrorRate(segments, [LONG])).toBeLessThan(0.25)
  // 195 s, a little before the sentence begins at 198 s. Times that started again with the second
  // piece would be far below it.
  expect(segments[0]?.start).toBeGreaterThan(19_500)
})

test('empty audio before, between and after speech neither hides words nor adds any', async () => {
  await recordSpeech(file('gaps.wav'), [40, LONG, 50, LAST, 70])
  const { segments } = await transcribe('gaps.wav', '--language', 'auto')
  expect(wordErrorRate(segments, [LONG, LAST])).toBeLessThan(0.2)
  expect(segments[0]?.start).toBeGreaterThan(3900)
  expect(segments.at(-1)?.start).toBeGreaterThan(9400)
})

test('where nobody speaks for a while nothing is invented, and what is said after it is there', async () => {
  // Faint pink noise for 45 s, with a fixed seed so that each run hears the same, and a tone of
  // about 220 Hz that swells and fades every two seconds for 30 s.
  const sounds = ['anoisesrc=r=16000:d=45:a=0.01:c=pink:seed=2', 'aevalsrc=0.05*sin(1382*t)*(1+sin(3*t)):s=16000:d=30']
  // With an empty text they add nothing to the expected words, so whatever is heard in them counts
  // as an error.
  const [room, music] = ['room.wav', 'music.wav'].map((name) => ({ path: file(name), text: '' })) as [
    Sentence,
    Sentence,
  ]
  for (const [index, { path }] of [room, music].entries()) await ffmpeg('-f', 'lavfi', '-i', `${sounds[index]}`, path)
  const [first, second, third, fourth, fifth] = SENTENCES
  const said = [first, second, third, music, fourth, fifth, first, second, room, third, fifth]
  await recordSpeech(file('pauses.wav'), said)
  const { segments } = await transcribe('pauses.wav', '--language', 'auto')
  expect(wordErrorRate(segments, said)).toBeLessThan(0.15)
  // Lists segments without two neighbouring words in small letters. A lone "you" or "[Music]"
  // would show up here, even where the error rate is still low enough.
  expect(segments.filter(({ text }) => !/[a-z]{2} [a-z]/.test(text))).toEqual([])
})

test('the language is taken from the speech, not from the hum of the room before it', async () => {
  await ffmpeg('-f', 'lavfi', '-i', 'anoisesrc=r=16000:d=40:a=0.004:c=pink:seed=1', file('hum.wav'))
  await recordSpeech(file('late.wav'), [{ path: file('hum.wav'), text: '' }, LONG])
  const { segments, stderr } = await transcribe('late.wav', '--language', 'auto')
  // Exactly one language is logged, with a probability within 0.05 of 1.
  expect(parseLanguages(stderr)).toEqual([{ language: 'en', probability: expect.closeTo(1, 1) }])
  expect(segments.map(({ text }) => text).join(' ')).toMatch(/rather cold.hearted and rather selfish/)
})

test('a recording that broke off before its length was written is heard whole', async () => {
  const bytes = readFileSync(file('short.wav'))
  // In a WAV file the four bytes after the "data" mark hold the length of the sound; a recorder
  // that is cut off can leave them at 0.
  bytes.writeUInt32LE(0, bytes.indexOf('data') + 4)
  writeFileSync(file('unclosed.wav'), bytes)
  expect(wordErrorRate((await transcribe('unclosed.wav')).segments, [SHORT])).toBeLessThan(0.3)
})

test('numbers on which the library would never end are brought into range', async () => {
  const endless = ['--temperature', '5', '--temperature-inc', '1e-10', '--best-of', '1']
  const { exitCode, stderr } = await transcribe('short.wav', ...endless)
  // The temperature of 5 becomes 1, and the step of 1e-10 becomes 0.01.
  expect([exitCode, stderr.match(/(?<=out of range, using )\S+/g)]).toEqual([0, ['1', '0.01']])
})

test('two decoders keep the order of the file and detect its language once', async () => {
  const parallel = ['--vad-mode', 'energy', '--vad-per-segment', '--processors', '2', '--language', 'auto']
  const { segments, stderr } = await transcribe('two.wav', ...parallel)
  expect(wordErrorRate(segments, [LONG, SHORT])).toBeLessThan(0.25)
  // Counts the log lines: a second decoder that detected for itself would add another.
  expect(stderr.match(/auto-detected language: en/g)).toHaveLength(1)
})

test('a very long Chinese prompt is survived, and no character comes out in halves', async () => {
  // As the application hands it over.
  vi.stubEnv(PROMPT_VARIABLE, '以下是普通话的句子。'.repeat(500))
  // The child inherits the stubbed variable, a prompt of 5000 characters.
  const { exitCode, stdout } = await transcribe('short.wav', '--language', 'zh', '--temperature-inc', '0')
  // Taken back before the checks, so that a failed one does not leave the prompt to later tests.
  vi.unstubAllEnvs()
  expect(exitCode).toBe(0)
  expect(stdout).toMatch(/\p{sc=Han}/u)
  // This character stands in for bytes that are not valid UTF-8, as when a character is split
  // between two tokens.
  expect(stdout).not.toContain('\uFFFD')
})

test('says which flags cannot take effect', async () => {
  await recordSpeech(file('silent.wav'), [1])
  const { stderr, exitCode } = await transcribe(
    'silent.wav',
    '--beam-size',
    '9',
    '--vad-threshold',
    '0.3',
    '--split-on-word',
    '--language',
    'yue',
  )
  // Picks the first word of each warning, so the order of the warnings counts too. They do not
  // stop the run.
  expect([exitCode, stderr.match(/(?<=^warning: )\S+/gm)]).toEqual([
    0,
    ['--beam-size', '--vad-threshold', '--split-on-word', '--language'],
  ])
})

test.each([
  ['missing.wav', [], 'input file not found'],
  ['44k.wav', [], 'failed to read audio file'],
  ['short.wav', ['--language', 'xx'], 'unknown language'],
  ['short.wav', ['--offset-t', '60000'], 'after the end of the audio'],
  ['short.wav', ['--vad-mode', 'silero', '--vad-model', 'missing.bin'], 'failed to load the voice detector'],
])('%s with %j fails and writes no result: %s', async (audio, args, message) => {
  const { exitCode, stderr } = await transcribe(audio, ...args, '--output-json-full', '--output-file', file('failed'))
  expect([exitCode, existsSync(file('failed.json'))]).toEqual([1, false])
  // The reason must be the last line, below whatever the library logged before it.
  expect(stderr.split('\n').at(-1)).toContain(message)
})

test('a model that ends before its weights is refused, not taken for silence', async () => {
  // Those are five numbers of four bytes, so going back 20 bytes from the name ends the file just
  // before that tensor's header.
  const bytes = readFileSync(model)
  // A tensor's name follows three numbers and its two dimensions.
  writeFileSync(file('hollow.bin'), bytes.subarray(0, bytes.indexOf('decoder.positional_embedding') - 20))
  const { exitCode, stderr } = await transcribe('short.wav', '--model', file('hollow.bin'))
  expect([exitCode, stderr.split('\n').at(-1)]).toEqual([1, expect.stringContaining('failed to load model')])
})

test('dies with its parent, also in the middle of a decode', async () => {
  // Twenty repeats on a single thread keep the decoder busy long enough to be killed at work.
  await recordSpeech(file('endless.wav'), Array(20).fill(LONG))
  // The shell starts the program in the background and waits, which makes it the parent; "$0" is
  // the first argument after the script.
  const script = '"$0" --model "$1" --file "$2" --print-progress --threads 1 >"$3" 2>&1 & wait'
  const parent = execa('sh', ['-c', script, RUNNER, model, file('endless.wav'), file('log')], { reject: false })
  const log = () => (existsSync(file('log')) ? readFileSync(file('log'), 'utf8') : '')
  // This line in the log shows that the model is loaded and decoding is being set up.
  await expect.poll(log).toContain('compute buffer (decode)')
  // SIGKILL cannot be caught, so the shell has no chance to stop its child.
  parent.kill('SIGKILL')
  await expect.poll(() => listProcesses().filter(({ command }) => command.includes(RUNNER))).toEqual([])
  // Without this, a program that had simply finished would pass as well.
  expect(log()).not.toContain('100%')
})
