import type { Warn } from '../common/number-flags'
import { PauseCutter, voiceEar } from '../whisper/live/line-cutters'
import { listenLive } from '../whisper/live/listen-live'
import type { Print } from '../whisper/live/live-program'
import { FRAME_SAMPLES } from '../whisper/voice/detectors'
import { Dictation } from './dictation'
import type { Options } from './options'

/** How much the voice detector hears at a time. */
const BLOCK = 6 * FRAME_SAMPLES

/** Listens to standard input until it ends, and tells the text line by line and, when asked, as a whole. */
export async function dictate(options: Options, print: Print, warn: Warn): Promise<void> {
  const dictation = new Dictation(options.keepsSound, print, warn)
  await listenLive(
    { ...options, createCutter: (detector) => new PauseCutter(options.pauses, voiceEar(detector, BLOCK)) },
    {
      onReady: () => print('[RUN_START]'),
      onPreview: (text) => print(`PREVIEW:${text}`),
      onLine: (text, line) => dictation.addLine(text, line),
      onCommand: (command, parts) => dictation.obey(command, parts),
      onEnd: () => dictation.settled,
    },
    warn,
  )
}
