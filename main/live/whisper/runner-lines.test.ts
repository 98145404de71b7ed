/*
 * Covers the way from settings to shown text: the command line a runner gets, the life of its
 * process, and the reading of its lines. The transcript tests feed lines directly and need no
 * process. The process tests let small shell scripts play the runner, so that pipes, signals and
 * exit codes are real. The command line tests compare whole strings, which also fixes the order of
 * the options.
 */
import { WhisperLanguage, WhisperModel } from '@shared/types/enums'
import { describe, expect, test, vi } from 'vitest'
import { buildRealtimeArgs, buildWhisperRealtimeCliArgs } from './runner-args'
import { RunnerProcess } from './runner-process'
import { RunnerTranscript } from './runner-transcript'

/** What a session shows for one read of a runner: "?" marks a preview. */
function follow(lines: string[]): string[] {
  const shown: string[] = []
  // Collects everything in one list, so a test sees the order of ready, previews and commits as
  // well as their texts.
  const transcript = new RunnerTranscript({
    language: () => WhisperLanguage.English,
    onReady: () => shown.push('ready'),
    onData: ({ text, isNew }) => shown.push(`${text}${isNew ? '' : '?'}`),
  })
  transcript.read(lines)
  return shown
}

// Expected output is joined with "|". A lone "?" is an empty preview, which clears the one on
// show.
test.each([
  [
    'previews, then their final text',
    ['[RUN_START]', 'PREVIEW:hello', 'COMMIT:hello world'],
    'ready|hello?|hello world',
  ],
  ['only what is new of a longer text', ['COMMIT:hello', 'COMMIT:hello world', 'NEW_LINE'], 'hello|world'],
  ['an utterance that ended as a preview', ['PREVIEW:how are you', 'NEW_LINE'], 'how are you?|how are you'],
  [
    'the last line once, also after a known invention',
    ['COMMIT:yes', 'NEW_LINE', 'COMMIT:<|nospeech|>', 'NEW_LINE'],
    'yes',
  ],
  ['no preview of a text that was dropped', ['PREVIEW:well', 'COMMIT:<|nospeech|>', 'NEW_LINE'], 'well?|?'],
  ['no preview of the runner before it, either', ['COMMIT:', 'NEW_LINE'], '?'],
  ['a prefixed pair by the rules of its lines', ['COMMIT:good night', 'NEW_LINE'], 'good night'],
  ['a plain pair as new text', ['good night', 'NEW_LINE'], 'good night'],
  ['no answer that nobody waits for', ['COMMIT_DONE:all', 'PREVIEW:a'], 'a?'],
])('shows %s', (_rule, lines, expected) => {
  expect(follow(lines).join('|')).toBe(expected)
})

test('a line lies where it was heard', () => {
  const onData = vi.fn()
  const transcript = new RunnerTranscript({ language: () => WhisperLanguage.English, onReady() {}, onData })
  // The places are samples at 16 kHz: 8000 / 16 gives 500 ms and 32000 / 16 gives 2000 ms.
  transcript.read(['SPOKEN:8000-32000', 'COMMIT:one', 'NEW_LINE', 'HEARD:32000'])
  expect(onData.mock.calls).toMatchObject([[{ text: 'one', span: { startMs: 500, endMs: 2000 } }]])
})

describe('a runner', () => {
  // Runs a shell script as the runner, lets the test act on it while it is alive, and waits for
  // its end.
  async function run(script: string, act?: (runner: RunnerProcess) => void) {
    const read = { lines: [] as string[], log: '' }
    const runner = await RunnerProcess.start({
      logName: 'Test',
      program: 'sh',
      args: ['-c', script],
      folder: '/',
      onLines: (lines) => read.lines.push(...lines),
      onDiagnostics: (text) => {
        read.log += text
      },
    })
    act?.(runner)
    // The output is complete only once this has settled. Spreading it earlier would copy a log
    // that is still growing.
    const failure = (await runner.ended)?.message
    return { ...read, failure }
  }

  test('is heard and told line by line, however its output is cut', async () => {
    // The two bytes of "é" arrive in separate reads, and so do the halves of NEW_LINE. On the
    // error pipe, the notice about short input has to vanish while "loaded" stays.
    const script = `printf 'COMMIT:caf\\303'; sleep 0.2; printf '\\251\\nNEW'; sleep 0.2; printf '_LINE\\n'
      echo 'whisper_full_with_state: input is too short - 90 ms' >&2; echo loaded >&2; read command <&3; cat; echo "$command"`
    // The script first waits for the command on the fourth pipe, then copies its input. Without
    // end(), cat would wait for more and the runner would not finish.
    const { lines, log, failure } = await run(script, (runner) => {
      expect(runner.sendCommand('PAUSE')).toBe(true)
      runner.input.end('sound\n')
    })
    expect([lines, log, failure]).toEqual([['COMMIT:café', 'NEW_LINE', 'sound', 'PAUSE'], 'loaded\n', undefined])
  })

  // The last script kills itself with the same signal that kill() sends. It still counts as a
  // failure, because kill() was not called.
  test.each([
    ['exit 3', 'exit code 3'],
    ['kill -SEGV $$', 'signal SIGSEGV'],
    ['kill -KILL $$', 'signal SIGKILL'],
  ])('that ends by "%s" has failed', async (script, reason) => {
    expect((await run(script)).failure).toBe(`whisper process terminated abnormally: ${reason}`)
  })

  test('that we end has not failed; one that cannot be started has', async () => {
    // With exec the shell becomes sleep itself, so the signal hits the process that holds the
    // pipes and the end comes at once.
    expect((await run('exec sleep 60', (runner) => runner.kill())).failure).toBeUndefined()
    const start = {
      logName: 'Test',
      program: '/nowhere/runner',
      args: [],
      folder: '/',
      onLines() {},
      onDiagnostics() {},
    }
    // Starting does not throw for a missing program. The error arrives through ended, as there is
    // neither an exit code nor a signal to judge.
    expect((await (await RunnerProcess.start(start)).ended)?.message).toContain('ENOENT')
  })
})

describe('the command line', () => {
  // Goes past the checks of model and language, so short made-up paths keep the expected strings
  // readable.
  const lineOf = (advances: object) =>
    buildWhisperRealtimeCliArgs({
      modelPath: 'm',
      vadModelPath: 'v',
      params: { model: WhisperModel.Tiny, language: WhisperLanguage.Auto, isTranslateToEnglish: false, advances },
    }).join(' ')
  const HEAD = '--model m --language auto'

  // The rows cover the defaults, a fixed window with its limits, loudness, and silero. In the last
  // one "--model" as a threshold is no number, so 0.5 takes its place.
  test.each([
    [
      { useVad: false },
      '--step 1500 --length 5000 --segmentation-mode off --keep 200 --ingress-lookahead 200 --no-gpu',
    ],
    [
      { step: 300, length: 400, keep: 2000, ingressLookahead: 0.5, startupWarmup: 250, useGPU: true, threads: 3 },
      '--step 500 --length 500 --segmentation-mode off --keep 500 --startup-warmup 250',
    ],
    [
      { segmentationMode: 'rms', useVad: true, vadMinSilenceDurationMs: 20, minDecodeSeconds: 0, threads: 2 },
      '--step 1500 --length 5000 --segmentation-mode rms --min-decode-seconds 0.1 --rms-frame-ms 100 --vad-energy-threshold 0.02 --vad-min-silence-duration-ms 50 --no-gpu --threads 2',
    ],
    [
      {
        useVad: true,
        vadMinSilenceDurationMs: 20,
        vadThreshold: '--model',
        vadUseGpu: true,
        flashAttn: false,
        autoPunct: true,
      },
      '--step 1500 --length 5000 --segmentation-mode silero --min-decode-seconds 1 --vad-model v --vad-threshold 0.5 --vad-min-speech-duration-ms 250 --vad-min-silence-duration-ms 20 --vad-max-speech-duration-s 30 --vad-speech-pad-ms 30 --vad-samples-overlap 0.1 --vad-frame-ms 200 --vad-use-gpu --auto-punct --no-flash-attn --no-gpu',
    ],
  ])('of %j', (advances, expected) => {
    expect(lineOf(advances)).toBe(`${HEAD} ${expected} --suppress-nst`)
  })

  test('names only models and languages that exist', () => {
    const params = {
      model: WhisperModel.Tiny,
      language: WhisperLanguage.English,
      isTranslateToEnglish: false,
      advances: {},
    }
    // Index 1 is the value that follows --model.
    expect(buildRealtimeArgs(params)[1]).toMatch(/tiny.*\.bin$/)
    // The casts get wrong names past the type checker, as a page could send them, so that the
    // checks at run time have to stop them.
    expect(() => buildRealtimeArgs({ ...params, model: '../../etc/passwd' as WhisperModel })).toThrow('Unknown whisper')
    expect(() => buildRealtimeArgs({ ...params, language: '--no-gpu' as WhisperLanguage })).toThrow('Unknown language')
  })
})
