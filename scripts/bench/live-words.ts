/*
 * Counts the words that live transcription and dictation get wrong, beside a plain run on the same
 * recordings. For each language the prompts are spoken into one file with pauses between them, a
 * `Listen` turns that file into text, and the text is compared with the prompts. The plain run
 * reads the file itself, while the live runners get its samples through their input and answer in
 * lines. The folder must hold the finished runners and also receives the recordings.
 */
import { createReadStream } from 'node:fs'
import { availableParallelism } from 'node:os'
import { dirname, join } from 'node:path'
import { createInterface } from 'node:readline'
import { buildDictationArgs } from '@main/dictation/engine/dictation-args'
import { realtimeOf } from '@main/dictation/engine/engine-settings'
import { cleanWhisperText } from '@main/engines/clean-text'
import { parseSegments } from '@main/engines/whisper/runner-output'
import { buildWhisperRealtimeCliArgs } from '@main/live/whisper/runner-args'
import { RunnerTranscript } from '@main/live/whisper/runner-transcript'
import { createPresetWhisperParams } from '@shared/constants/live/engine-params'
import { buildWhisperFileCliArgs } from '@shared/constants/transcribe/whisper-cli-args'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { WhisperLanguage, WhisperModel } from '@shared/types/enums'
import { execa } from 'execa'
import { recordSpeech } from '../../tests/support/librivox'
import { cachedWhisperModel } from '../setup/cached-models'
import { report } from './measure'
import { PROMPT_LANGUAGES, type PromptLanguage, promptsIn, wrongWords } from './prompts'

/** In each language. */
const WORDS = Number(process.env.QM_BENCH_WORDS ?? 300)
/** After each sentence, in seconds. The recordings themselves begin and end with a short silence. */
const PAUSES = [0.2, 0.6, 0.1, 0.4]
const WAV_HEADER_BYTES = 44
/**
 * The languages run side by side and share the processors: 8 processors and 3 languages would give
 * 2 threads each. It never falls below 1.
 */
const THREADS = Math.max(1, Math.floor(availableParallelism() / PROMPT_LANGUAGES.length))

type Listen = (audioPath: string) => Promise<string>

/** Sets live text beside a run on the same file. `folder` holds the runners. */
export async function measureLiveWords(folder: string): Promise<void> {
  const modelPath = await cachedWhisperModel(WhisperModel.Base)
  const advances = { threads: THREADS, useGPU: false }

  const listenToFile: Listen = async (audioPath) => {
    const params = { ...defaultWhisperParams, threads: THREADS }
    const args = buildWhisperFileCliArgs({ modelPath, audioPath, params })
    const { stdout } = await execa(join(folder, 'quillmere-transcribe'), args)
    return parseSegments(stdout, undefined)
      .map(({ text }) => text)
      .join(' ')
  }
  const listenIn = (scene: 'general' | 'meeting' | 'speech'): Listen => {
    const preset = createPresetWhisperParams(scene)
    // Only the settings in `advances` replace those of the preset; the rest of the scene stays as
    // it is.
    const params = { ...preset, advances: { ...preset.advances, ...advances } }
    const vadModelPath = join(folder, 'statics', 'silero-v6.2.0.bin')
    const args = buildWhisperRealtimeCliArgs({ modelPath, vadModelPath, params })
    return async (audioPath) => {
      const texts: string[] = []
      // Each recording gets a transcript of its own, because several are heard at once and their
      // lines must not mix.
      const transcript = new RunnerTranscript({
        language: () => WhisperLanguage.Auto,
        onReady() {},
        onData: ({ text, isNew }) => isNew && texts.push(text),
      })
      await listen(join(folder, 'quillmere-realtime-app-v3'), args, audioPath, (line) => transcript.read([line]))
      return texts.join(' ')
    }
  }
  const dictate: Listen = async (audioPath) => {
    const texts: string[] = []
    const args = buildDictationArgs({ model: WhisperModel.Base, advances }, dirname(modelPath), realtimeOf({}))
    await listen(join(folder, 'quillmere-dictation-app-v4'), args, audioPath, (line) => {
      // The prefix is seven characters long. Lines that begin otherwise are passed over.
      if (line.startsWith('COMMIT:')) texts.push(cleanWhisperText(line.slice(7), 'commit'))
    })
    return texts.join(' ')
  }

  // Counted once and used as the yardstick for each scene and for dictation: 50 wrong words here
  // allow them 60.
  const bare = await countWrong(folder, listenToFile)
  for (const scene of ['general', 'meeting', 'speech'] as const) {
    const ours = await countWrong(folder, listenIn(scene))
    report(`wrong words in the scene "${scene}"`, { ours, bare, unit: 'words', ratioAtMost: 1.2 })
  }
  report('wrong words in dictation', {
    ours: await countWrong(folder, dictate),
    bare,
    unit: 'words',
    ratioAtMost: 1.2,
  })
}

/**
 * Sends the samples as fast as the runner takes them, not at the pace of speech. The end of the
 * file closes the runner's input, and the wait lasts until the runner exits; a failing exit
 * throws. With `buffer` off, execa doesn't also collect the output that is read line by line.
 */
async function listen(program: string, args: string[], audioPath: string, onLine: (line: string) => void) {
  const runner = execa(program, [...args, '--lines-only'], { buffer: false })
  createInterface({ input: runner.stdout }).on('line', onLine)
  createReadStream(audioPath, { start: WAV_HEADER_BYTES }).pipe(runner.stdin)
  await runner
}

/** Of all languages, which are heard at the same time. */
async function countWrong(folder: string, listenTo: Listen): Promise<number> {
  const countIn = async (language: PromptLanguage) => {
    const said = promptsIn(language, WORDS)
    const parts = said.flatMap((sentence, index) => [sentence, PAUSES[index % PAUSES.length] as number])
    // Without `-bitexact` ffmpeg writes a chunk about itself ahead of the samples, and the header
    // would be longer than the 44 bytes that `listen` skips.
    const audioPath = await recordSpeech(join(folder, `${language}.wav`), parts, '-ar', '16000', '-bitexact')
    return wrongWords(await listenTo(audioPath), said)
  }
  const counts = await Promise.all(PROMPT_LANGUAGES.map(countIn))
  return counts.reduce((sum, count) => sum + count, 0)
}
