/*
 * Builds one long recording from spoken prompts and pauses, has the staged runner and whisper-cli
 * transcribe it, and reports both against fixed limits. `record` notes when each sentence is
 * spoken, and `judge` later holds the transcribed rows against those notes, word by word and
 * second by second. Both programs hear the same file with the same model and parameters, one after
 * the other. The runner, the pauses and the recording share one temporary folder, which goes at
 * the end even if a step fails.
 */
import { mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { parseSegments } from '@main/engines/whisper/runner-output'
import { buildWhisperFileCliArgs } from '@shared/constants/transcribe/whisper-cli-args'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { WhisperModel } from '@shared/types/enums'
import type { Segment } from '@shared/types/segment'
import { execa } from 'execa'
import { ffmpeg, recordSpeech, type Sentence } from '../../tests/support/librivox'
import { stageTranscribe } from '../build/programs/transcribe'
import { whisperCli } from '../build/whisper/library'
import { cachedWhisperModel } from '../setup/cached-models'
import { inSeconds, millisecondsOf, report } from './measure'
import { promptsIn, wordsOf } from './prompts'

// What becomes of a long recording in which nobody speaks for a while, again and again.

const MINUTES = Number(process.env.QM_BENCH_MINUTES ?? 20)
const SENTENCES_BETWEEN_PAUSES = 12
/** In seconds. */
const SHORT_PAUSES = [0.3, 1.1, 0.6, 1.9, 0.4, 1.4, 0.8]
/**
 * The first long pause takes the second entry, 21 seconds, because `record` counts pauses from
 * one. Seven lengths against three backgrounds give 21 long pauses before a pairing comes back.
 */
const LONG_PAUSES = [34, 21, 58, 45, 27, 69, 39]
/** What is heard in the long ones. */
const BACKGROUNDS = [
  // A chord every two seconds, which fades.
  'aevalsrc=0.03*exp(-1.5*mod(t\\,2))*(sin(2*PI*t*ROOT)+sin(2.52*PI*t*ROOT)+sin(3*PI*t*ROOT)):s=16000'.replaceAll(
    'ROOT',
    '220*pow(2\\,mod(5*floor(t/2)\\,12)/12)',
  ),
  'anoisesrc=color=pink:amplitude=0.01:seed=2:r=16000',
  'anullsrc=r=16000:cl=mono',
]
/**
 * Lies under the whole recording, speech included, so that even the pauses made by `anullsrc` are
 * not digital silence.
 */
const ROOM = 'anoisesrc=color=pink:amplitude=0.002:seed=1:r=16000'
/** In percent: what faster-whisper, with the same weights and its own voice detection, got wrong of this recording. */
const WRONG_WORDS_AT_MOST = 3.3
/** So many words in a row of which none was heard, whatever stands there instead. */
const MISSING_PASSAGE = 6

/**
 * Turns a file's size into its length, which holds only while every prompt has this byte rate and
 * a header of 44 bytes.
 */
const PROMPT_BYTES_A_SECOND = 16_000
const WAV_HEADER_BYTES = 44

interface Said extends Sentence {
  /** In seconds. */
  start: number
  stop: number
}

const folder = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))

/**
 * Places sentences until the minutes are full, so the recording may run over by part of a sentence
 * and its pause. The prompts start again from the first when they run out.
 */
async function record(path: string): Promise<Said[]> {
  const prompts = promptsIn('en', Number.POSITIVE_INFINITY)
  const said: Said[] = []
  const parts: (Sentence | number)[] = []
  let now = 0
  while (now < 60 * MINUTES) {
    const count = said.length
    const prompt = prompts[count % prompts.length] as Sentence
    // A prompt of 48,044 bytes lasts (48,044 − 44) / 16,000 = 3 seconds. An error here would add
    // up in `now` and shift every later sentence.
    const stop = now + (statSync(prompt.path).size - WAV_HEADER_BYTES) / PROMPT_BYTES_A_SECOND
    said.push({ ...prompt, start: now, stop })
    // The new sentence is already counted: after the twelfth, `pauses` is 1 and `isLong` holds,
    // which gives 21 seconds of pink noise.
    const pauses = Math.floor(said.length / SENTENCES_BETWEEN_PAUSES)
    const isLong = said.length % SENTENCES_BETWEEN_PAUSES === 0
    const pause = (isLong ? LONG_PAUSES[pauses % LONG_PAUSES.length] : SHORT_PAUSES[count % SHORT_PAUSES.length]) ?? 0
    parts.push(prompt, isLong ? await recordPause(pauses, pause) : pause)
    now = stop + pause
  }
  const bare = await recordSpeech(join(folder, 'speech.wav'), parts, '-ar', '16000')
  // The noise has no end, so `duration=first` stops it with the speech. `normalize=0` keeps amix
  // from turning the speech down.
  await ffmpeg('-i', bare, '-f', 'lavfi', '-i', ROOM, '-filter_complex', 'amix=duration=first:normalize=0', path)
  return said
}

/**
 * A long pause has no entry in `said`, so words that a program hears in it count as wrong. The
 * index keeps the files of different pauses apart.
 */
async function recordPause(index: number, seconds: number): Promise<Sentence> {
  const path = join(folder, `pause-${index}.wav`)
  await ffmpeg('-f', 'lavfi', '-i', BACKGROUNDS[index % BACKGROUNDS.length] as string, '-t', `${seconds}`, path)
  return { path, text: '' }
}

async function transcribe(program: string, audioPath: string, ...flags: string[]) {
  const modelPath = await cachedWhisperModel(WhisperModel.Base)
  const args = buildWhisperFileCliArgs({ modelPath, audioPath, params: defaultWhisperParams })
  let rows: Segment[] = []
  // The model is fetched before the clock starts. The time covers the run of the program and the
  // parsing of its output.
  const time = await millisecondsOf(async () => {
    rows = parseSegments((await execa(program, [...args, ...flags])).stdout, undefined)
  })
  return { rows, time }
}

/** For each word of `said` that was heard, its place in `heard`. */
function align(said: string[], heard: string[]) {
  // Cell i, j holds the fewest changes that turn the first i said words into the first j heard
  // ones. Only the first column is filled here, and 16 bits limit both texts to 65,535 words.
  const costs = Array.from({ length: said.length + 1 }, (_, i) => new Uint16Array(heard.length + 1).fill(i, 0, 1))
  // Cells outside the table cost infinity, so the first row can only count up from its left
  // neighbour, and the way back never leaves the table.
  const cost = (i: number, j: number) => costs[i]?.[j] ?? Number.POSITIVE_INFINITY
  const differs = (i: number, j: number) => (said[i - 1] === heard[j - 1] ? 0 : 1)
  for (const [i, row] of costs.entries()) {
    for (let j = 1; j <= heard.length; j++) {
      row[j] = Math.min(cost(i - 1, j - 1) + differs(i, j), cost(i - 1, j) + 1, (row[j - 1] ?? 0) + 1)
    }
  }
  const places: (number | undefined)[] = said.map(() => undefined)
  let j = heard.length
  // Walks back from the last cell along one cheapest way. For "a b c" heard as "a x c" the places
  // are 0, undefined and 2, and `wrong` is 1.
  for (let i = said.length; i > 0; ) {
    if (cost(i, j) === cost(i - 1, j - 1) + differs(i, j)) {
      i--
      j--
      // A diagonal step may also be a replaced word, which gets no place. Both indexes have just
      // been lowered, so they now count from zero.
      if (said[i] === heard[j]) places[i] = j
    } else if (cost(i, j) === cost(i - 1, j) + 1) i--
    else j--
  }
  return { places, wrong: cost(said.length, heard.length) }
}

const wordsIn = <Part extends { text: string }>(parts: Part[]) =>
  parts.flatMap((part) => wordsOf(part.text).map((word, place) => ({ word, part, isFirst: place === 0 })))

function judge(rows: Segment[], said: Said[]) {
  const [wanted, heard] = [wordsIn(said), wordsIn(rows)]
  const textOf = (words: { word: string }[]) => words.map(({ word }) => word)
  const { places, wrong } = align(textOf(wanted), textOf(heard))
  let missing = 0
  let unheard = 0
  for (const place of places) {
    unheard = place === undefined ? unheard + 1 : 0
    // Counts at the sixth unheard word exactly, so a gap of twenty words is still one passage.
    if (unheard === MISSING_PASSAGE) missing++
  }
  // Compares times only where the first word of a sentence was heard as the first word of a row.
  // Rows count in hundredths of a second: a start of 1250 against a sentence at 12.1 is a delay of
  // 0.4.
  const delays = wanted.flatMap(({ part, isFirst }, index) => {
    const match = heard[places[index] ?? -1]
    return isFirst && match?.isFirst ? [match.part.start / 100 - part.start] : []
  })
  // Allows a second on either side. After a sentence that stops at 13, a row starting at 13.5
  // still belongs to it, but one starting at 14.5 does not.
  const isSpoken = (row: Segment) =>
    said.some(({ start, stop }) => start < row.stop / 100 + 1 && stop > row.start / 100 - 1)
  // Added words count as wrong too, so `wrong` can exceed 100. `untimely` is a share of the delays
  // that could be measured, not of all rows.
  return {
    wrong: (100 * wrong) / wanted.length,
    missing,
    invented: rows.filter((row) => wordsOf(row.text).length > 0 && !isSpoken(row)).length,
    untimely: (100 * delays.filter((delay) => Math.abs(delay) > 0.5).length) / delays.length,
  }
}

try {
  await stageTranscribe({ folder, flavour: 'release' })
  const path = join(folder, 'long.wav')
  const said = await record(path)
  const listen = async (program: string, ...flags: string[]) => {
    const { rows, time } = await transcribe(program, path, ...flags)
    return { ...judge(rows, said), time }
  }
  // Left alone, whisper-cli searches with five beams.
  const bare = await listen(await whisperCli(), '--beam-size', '1')
  const ours = await listen(join(folder, 'quillmere-transcribe'))
  const both = (figure: keyof typeof ours) => ({ ours: ours[figure], bare: bare[figure] })
  report(`wrong words in ${MINUTES} min`, { ...both('wrong'), unit: '%', atMost: WRONG_WORDS_AT_MOST })
  report('missing passages', { ...both('missing'), unit: 'passages', atMost: 0 })
  report('rows where nobody speaks', { ...both('invented'), unit: 'rows', atMost: 0 })
  report('rows that begin over half a second off', { ...both('untimely'), unit: '%', atMost: 5 })
  report('time', { ...inSeconds(both('time')), ratioAtMost: 0.8 })
} finally {
  rmSync(folder, { recursive: true })
}
