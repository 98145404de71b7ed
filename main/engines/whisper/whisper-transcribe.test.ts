/*
 * Tests the background and the awaited transcription against a scripted runner. Each test writes a
 * shell script to the place of the runner binary, starts a run and compares the events, which a
 * mocked dispatch collects in `events`. The background runs share the id 1, so beforeEach clears
 * it, and with it any process left over, before it empties the list.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { modelUse } from '@main/models/model-use'
import { PROMPT_VARIABLE } from '@shared/constants/transcribe/whisper-cli-args'
import { defaultWhisperParams as params } from '@shared/constants/transcribe/whisper-params'
import { WhisperLanguage, WhisperModel } from '@shared/types/enums'
import { beforeEach, expect, test, vi } from 'vitest'
import { whisperTranscribeAction as whisper } from './whisper-transcribe.action'

// A shell script plays the runner here, to put exact bytes into exact reads. The real one runs in the journey.

const runner = CONFIG.whisperCpp.mainBinPath.Vulkan
const model = join(CONFIG.dirs.modelLocation, 'tiny.bin')
/**
 * Just a name to pass on: none of the scripts opens it.
 */
const audio = join(CONFIG.dirs.cacheDir, 'talk.wav')
/**
 * The scripts write `pid` relative to their working directory, so this relies on the runner being
 * started in the directory of its binary.
 */
const pidFile = join(dirname(runner), 'pid')
/**
 * `exec` lets `sleep` take over the shell's process, so the written pid belongs to the process
 * that waits and the stop signal reaches it directly. Otherwise a leftover `sleep` could hold the
 * output pipes open.
 */
const WAIT = 'echo $$ > pid; exec sleep 60'
/**
 * The doubled backslash leaves a literal \n in the script, which `printf` turns into a line break.
 */
const progress = (percent: number) => `whisper_print_progress_callback: progress = ${percent}%\\n`
const language = (code: string, p: number) => `whisper_full_with_state: auto-detected language: ${code} (p = ${p})\\n`

let events: [string, Record<string, unknown>][] = []
const sent = (name: string) => events.filter(([channel]) => channel === `whisper.run.${name}`).map(([, body]) => body)
/**
 * Counts both kinds of ending, so a run that sent a close and an error would fail the checks for
 * exactly one.
 */
const ends = () => [...sent('close'), ...sent('error')]
const playRunner = (script: string) => writeFileSync(runner, `#!/bin/sh\n${script}\n`, { mode: 0o755 })
/**
 * Waits for the line break and not just for the file, which exists for a moment before the pid is
 * in it.
 */
const runnerIsWaiting = () => expect.poll(() => existsSync(pidFile) && readFileSync(pidFile, 'utf8')).toMatch(/\n/)

async function runToEnd(script: string, changes = {}) {
  playRunner(script)
  await whisper.runWithParams(1, { ...params, ...changes }, audio)
  await expect.poll(ends).toHaveLength(1)
}

beforeEach(async () => {
  // Comes first and is awaited, so a runner left by the previous test has gone before its files
  // are replaced.
  await whisper.clearRunningInfo(1)
  for (const path of [runner, model]) mkdirSync(dirname(path), { recursive: true })
  rmSync(pidFile, { force: true })
  writeFileSync(model, '')
  // Exactly the minimum of the executor, which refuses only smaller files. Extending the file
  // avoids writing 50 MiB of content.
  truncateSync(model, 50 * 2 ** 20)
  events = []
  vi.spyOn(syncDispatchAction, 'dispatch').mockImplementation(
    (...[channel, body]) => events.push([channel, body as never]) > 0,
  )
})

test('joins a line and a character that were split between reads, and drops known inventions', async () => {
  // The first character is the three bytes 344 275 240 in octal, and the pause falls before the
  // third. The blank line and the subtitle credit must disappear, and the last line has no line
  // break, so it arrives only through the final flush.
  const script = String.raw`printf '[25:00:00.000 --> 25:00:01.245]  \344\275'; sleep 0.2
    printf '\240\345\245\275\n[00:00:02.000 --> 00:00:03.000]   \n[00:00:03.000 --> 00:00:04.000] 中文字幕:YK\n'
    printf '[00:00:04.000 --> 00:00:05.000] last'`
  await runToEnd(script, { language: WhisperLanguage.Chinese })
  // 25 hours are 90000 seconds, so 9000000 hundredths; the extra 1.245 seconds add 124.5.
  expect(sent('data').flat()).toEqual([
    { text: '你好', start: 9_000_000, stop: 9_000_124.5, runningId: 1 },
    { text: 'last', start: 400, stop: 500, runningId: 1 },
  ])
  expect(events.at(-1)).toEqual(['whisper.run.close', { runId: 1, code: 0, signal: null }])
})

test('a prompt stands on no command line, which every account could read', async () => {
  // The script writes its arguments and the prompt variable to a file, split by a bar: the name
  // must be absent from the first part and whole in the second.
  await runToEnd(`echo "$* | $${PROMPT_VARIABLE}" > seen`, { prompts: ['Ada Byron'] })
  const [line, prompt] = readFileSync(join(dirname(runner), 'seen'), 'utf8').split(' | ')
  expect([line?.includes('Byron'), prompt]).toEqual([false, 'Ada Byron\n'])
})

test('no line of a read hides another, and a burst of progress is one event', async () => {
  const meta = 'quillmere_runtime_meta: segmentation_finalization_mode=vad-merge effective_processors=2\\n'
  // All four lines leave in one `printf`, so they are likely to share a read, and the handler must
  // still report each kind.
  await runToEnd(`printf %b '${meta}${language('de', 0.5)}${progress(10)}${progress(20)}' >&2`)
  // The last event, the close, is cut off. The first metadata comes from the arguments and the
  // second from the runner; 10% and 20% merge into one event, which also brings the new stage.
  expect(events.map(([, body]) => body).slice(0, -1)).toEqual([
    { runningId: 1, progress: 0, stage: 'model_loading' },
    { runningId: 1, segmentationFinalizationMode: 'stable', effectiveProcessors: 1 },
    { runningId: 1, segmentationFinalizationMode: 'vad-merge', effectiveProcessors: 2 },
    { runningId: 1, language: 'de', probability: 0.5 },
    { runningId: 1, progress: 20, stage: 'transcribing' },
  ])
})

test('a failure names its last meaningful line, and keeps its log until it is cleared', async () => {
  await runToEnd(`printf %b 'error: no good\\n${progress(5)}' >&2; exit 3`)
  expect(ends()).toMatchObject([{ runId: 1, isManualStop: false, message: 'error: no good', exitCode: 3 }])
  // Asks with '1' for a run started as 1, since ids are compared as text.
  expect(whisper.getLog('1').failedLog).toContain('no good')
  await whisper.clearRunningInfo(1)
  expect(whisper.getLog(1)).toEqual({ runLog: null, failedLog: null })
})

test.each([
  [`echo "error: failed to load model 'tiny.bin'" >&2; exit 1`, 'error.invalidModel'],
  ['echo "error: ENOSPC: no space left on device, write" >&2; exit 1', 'error.diskFull'],
  ['echo "error: Disk quota exceeded" >&2; exit 1', 'error.diskFull'],
  ['kill -KILL $$', undefined],
  ['printf "failed to allocate buffer\\nerror: failed to load model" >&2; exit 1', 'error.memoryFull'],
  ['echo "error: failed to process audio (code -6)" >&2; exit 1', undefined],
])('a runner that ends with %s is told as %s', async (script, messageKey) => {
  // The memory row shows that an earlier line can decide the key: "failed to allocate" counts
  // although a model error follows it.
  await runToEnd(script)
  expect(ends()[0]?.messageKey).toBe(messageKey)
})

test('words in the name of a file tell nothing about its failure', async () => {
  // `$*` puts the path of the audio file into the error line, so words that would normally reveal
  // a cause appear there merely as a name.
  playRunner('echo "error: failed to read audio file: $*" >&2; exit 1')
  for (const name of ['out of memory', 'no space left on device', 'the model file']) {
    // Emptied for each name, or the ending of the run before would satisfy the poll.
    events = []
    await whisper.runWithParams(1, params, join(CONFIG.dirs.cacheDir, `${name}.wav`))
    await expect.poll(ends).toMatchObject([{ message: expect.stringContaining(name), messageKey: undefined }])
  }
})

test('a run from bare arguments needs the model that they name, and hands them on as they are', async () => {
  playRunner('echo "[00:00:00.000 --> 00:00:01.000] $1 $3"')
  // The flag has no value here. The refused run must leave neither an active entry nor an event
  // behind.
  await expect(whisper.run(1, ['--model'])).rejects.toThrow('Model file not found')
  expect([whisper.running, events]).toEqual([false, []])
  expect(await whisper.run(1, ['--model', model, '--translate'])).toBe(true)
  await expect.poll(ends).toHaveLength(1)
  // `$1` and `$3` are the two flags around the model path, which shows that the list arrived
  // unchanged and in order.
  expect(sent('data').flat()).toMatchObject([{ text: '--model --translate' }])
})

test('a missing runner is one error', async () => {
  // The launch itself fails, so there is no exit code and the message comes from the system error.
  rmSync(runner, { force: true })
  await whisper.runWithParams(1, params, audio)
  await expect.poll(ends).toMatchObject([{ isManualStop: false, message: expect.stringContaining('ENOENT') }])
})

test('a stop counts from the first moment, and one for an idle id does not touch the next run', async () => {
  playRunner(WAIT)
  const started = whisper.runWithParams(1, params, audio)
  // runWithParams claims the id before its first await, so the stop finds the run although nothing
  // has been launched.
  expect(await whisper.stop(1)).toBe(true)
  await started
  await expect.poll(ends).toMatchObject([{ isManualStop: true }])
  // No pid file means that the script was never started.
  expect(existsSync(pidFile)).toBe(false)

  events = []
  // The run is over, so the stop is refused and leaves no mark that could end the next run under
  // the same id.
  expect(await whisper.stop(1)).toBe(false)
  await runToEnd('exit 0')
  expect(sent('close')).toHaveLength(1)
})

test('a running id is refused, holds its model, and clearing it ends its process without an event', async () => {
  playRunner(WAIT)
  await whisper.runWithParams(1, params, audio)
  await runnerIsWaiting()
  // The same id as text has to be refused as well.
  expect(await whisper.runWithParams('1', params, audio)).toBe(false)
  expect([whisper.running, modelUse.isInUse(WhisperModel.Tiny)]).toEqual([true, true])
  await whisper.clearRunningInfo(1)
  // Signal 0 only asks whether the process exists. ESRCH right after the clear shows that clearing
  // waits until the process has gone.
  expect(() => process.kill(Number(readFileSync(pidFile, 'utf8')), 0)).toThrow('ESRCH')
  expect([whisper.running, modelUse.isInUse(WhisperModel.Tiny), ends()]).toEqual([false, false, []])
})

test('a waiting caller gets segments, progress and the language, and no event is sent', async () => {
  // Two languages tie at 0.8, which separates the two ways to choose: transcribing takes the last
  // of them, `de`, and detection the first, `fr`.
  const diagnostics = language('fr', 0.8) + language('en', 0.6) + language('de', 0.8) + progress(10) + progress(20)
  playRunner(`printf %b '${diagnostics}' >&2; echo '[00:00:00.000 --> 00:00:01.000] Hallo'`)
  const onProgress = vi.fn()
  expect(await whisper.transcribeWithMeta(params, audio, onProgress)).toEqual({
    segments: [{ text: 'Hallo', start: 0, stop: 100 }],
    detectedLanguage: 'de',
  })
  // Both percentages came in one piece, so the callback is called once, with the larger.
  expect([onProgress.mock.calls, events]).toEqual([[[20]], []])
  expect(await whisper.detectLanguage(1, audio, WhisperModel.Tiny)).toEqual({ language: 'fr', probability: 0.8 })
  // The same script would report `fr` for this file too, so null shows that the path was refused
  // before the runner was asked.
  expect(await whisper.detectLanguage(1, '/etc/passwd', WhisperModel.Tiny)).toBeNull()
})

test.each([
  [
    'echo "x: failed to load model" >&2; exit 1',
    'Model file may be corrupted or incompatible: x: failed to load model',
  ],
  ['echo "error: input file not found" >&2; exit 1', 'Audio file not found'],
  ['echo "CUBLAS broke" >&2; echo bye >&2; exit 1', 'GPU error: CUBLAS broke'],
  [`echo '[00:00:00.000 --> 00:00:01.000] I failed to'; printf %b '${progress(5)}' >&2; exit 1`, 'Unknown error'],
  ['kill -KILL $$', 'The whisper runner was ended by SIGKILL'],
])('a waiting caller of `%s` fails with %s', async (script, message) => {
  // Two rows need a closer look: "bye" fits no rule, so the older CUBLAS line is used, and the
  // spoken "failed to" is ignored because the cause is sought in the diagnostics alone, where just
  // a progress line stands.
  playRunner(script)
  await expect(whisper.transcribe(params, audio)).rejects.toMatchObject({ message })
})

test('a waiting caller stops through its signal, and needs a model of a plausible size', async () => {
  playRunner(WAIT)
  const controller = new AbortController()
  const result = whisper.transcribe(params, audio, undefined, controller.signal)
  // The abort has to meet a live process; before the launch it would take another path.
  await runnerIsWaiting()
  controller.abort()
  await expect(result).rejects.toThrow('manual-stop')
  // 40 MiB is below the minimum of 50 MiB. The file can be read, yet the error is the one for a
  // model that was not found.
  truncateSync(model, 40 * 2 ** 20)
  await expect(whisper.transcribe(params, audio)).rejects.toThrow(`Model file not found: ${model}`)
})
