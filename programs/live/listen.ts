/*
 * Listens to live sound and prints previews and finished lines as they come. The options choose
 * how the sound is cut into lines, and the callbacks turn what `listenLive` reports into the
 * printed protocol. `isPaused` is shared between commands, so that a wait begun by one can see a
 * later one.
 */
import type { Warn } from '../common/number-flags'
import { type LineCutter, loudnessEar, PauseCutter, voiceEar, WindowCutter } from '../whisper/live/line-cutters'
import { listenLive } from '../whisper/live/listen-live'
import type { Print } from '../whisper/live/live-program'
import { Voices } from '../whisper/live/voices'
import type { SileroDetector } from '../whisper/voice/detectors'
import type { Options } from './options'

export async function listen(options: Options, print: Print, warn: Warn): Promise<void> {
  let isPaused = false
  await listenLive(
    { ...options, createCutter: (detector) => createCutter(options, detector) },
    {
      onReady: () => print('[RUN_START]'),
      onPreview: (text) => print(`PREVIEW:${text}`),
      // In one write, so that whoever reads it never has a line without knowing how far it reaches.
      onLine: (text, { begun, heard }) => print(`SPOKEN:${begun}-${heard}\nCOMMIT:${text}\nNEW_LINE\nHEARD:${heard}`),
      async onCommand(command, { input, listener }) {
        // Each command sets this anew, so anything but a pause also ends the pause.
        isPaused = command === 'PAUSE' || command === 'PAUSE 1'
        if (isPaused) {
          // The sound is drained before the listener finishes; otherwise the last words before the
          // pause would be missing from its lines.
          await input.drained(() => !isPaused)
          await listener.finish()
          // The lines have told the text already.
          if (command === 'PAUSE 1') print('COMMIT_DONE:')
        } else if (command !== 'RESUME' && command !== 'SHUTDOWN') warn(`unknown command ${command}`)
      },
    },
    warn,
  )
}

function createCutter({ cutting }: Options, detector: SileroDetector): LineCutter {
  // Only the last way of cutting hears pauses through the voice detector itself; the other two get
  // it wrapped in `Voices`.
  if (cutting.mode === 'off') return new WindowCutter(cutting, new Voices(detector))
  if (cutting.mode === 'rms') {
    return new PauseCutter(cutting.rules, loudnessEar(cutting.frameLength), new Voices(detector))
  }
  return new PauseCutter(cutting.rules, voiceEar(detector, cutting.blockLength))
}
