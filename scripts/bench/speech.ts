import { rmSync } from 'node:fs'
import { WHISPER_TRANSCRIBE_FFMPEG } from '@main/converter/presets'
import { execa } from 'execa'
import { ffmpeg, SENTENCES, type Sentence } from '../../tests/support/librivox'
import { inSeconds, millisecondsOf, report, sideBySide } from './measure'

/** Each round takes the sentences in another order: whisper treats plain repetition as a fault of its own. */
export function fiveMinutesOfSpeech(): (Sentence | number)[] {
  return Array.from({ length: 55 }, (_, index) => {
    const round = Math.floor(index / 5)
    return [SENTENCES[(index * (1 + (round % 4)) + round) % 5] as Sentence, 0.5]
  }).flat()
}

interface BareRun {
  source: string
  wavPath: string
  /** That of the engine, as the application started it. */
  commandLine: string
}

/** Sets the application's runs of a file beside the bare work: its conversion, and then the engine alone. */
export async function compareWithBareRun(
  name: string,
  rounds: number,
  ours: () => Promise<number>,
  { source, wavPath, commandLine }: BareRun,
): Promise<void> {
  const [program = '', ...args] = commandLine.split(' ').map((word) => (word.endsWith('.wav') ? wavPath : word))
  const bare = () =>
    millisecondsOf(async () => {
      await ffmpeg('-i', source, ...WHISPER_TRANSCRIBE_FFMPEG, wavPath)
      await execa(program, args)
      rmSync(wavPath)
    })
  const times = await sideBySide(rounds, ours, bare)
  report(name, { ...inSeconds(times), ratioAtMost: 1.1 })
  // On a shared machine the engine's own time varies by more than the target allows.
  for (const [side, figures] of Object.entries(times.rounds)) {
    console.log(`    ${side}, by round: ${figures.map((time) => (time / 1000).toFixed(1)).join(', ')} s`)
  }
}
