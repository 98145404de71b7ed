/*
 * Runs a live session from loading the models to freeing them. Sound goes from standard input to
 * the listener, which uses the cutter and the decoder and hands finished lines to the owner, while
 * commands reach the owner on a path of their own. The decoder borrows the weights loaded here,
 * which therefore have to outlive it.
 */
import type { Warn } from '../../common/number-flags'
import { forwardLibraryLog } from '../library/log'
import { fitToModel, type ModelOptions, WhisperModel } from '../library/model'
import { SileroDetector } from '../voice/detectors'
import { withFullStop } from './full-stop'
import { readCommands, SoundInput } from './input'
import type { LineCutter } from './line-cutters'
import { type LiveDecodeParams, LiveDecoder } from './live-decoder'
import { LiveListener, type LiveRules, type LiveText } from './live-listener'

/** What every live runner is told on its command line. */
export interface LiveOptions {
  model: ModelOptions
  decode: LiveDecodeParams
  live: LiveRules
  endsWithFullStop: boolean
  voiceModelPath: string
}

export interface LiveSetup extends LiveOptions {
  createCutter(detector: SileroDetector): LineCutter
}

export interface LiveParts {
  input: SoundInput
  listener: LiveListener
  decoder: LiveDecoder
}

export interface LiveOwner extends LiveText {
  onReady(): void
  /**
   * Nobody waits for what this starts; `onEnd` is the place for that.
   */
  onCommand(command: string, parts: LiveParts): void
  /** Resolves when every command was obeyed. */
  onEnd?(): Promise<void>
}

/** Listens to standard input until it ends, and tells each line of text as soon as it is complete. */
export async function listenLive(setup: LiveSetup, owner: LiveOwner, warn: Warn): Promise<void> {
  const stopLog = forwardLibraryLog()
  const model = new WhisperModel(setup.model)
  const detector = new SileroDetector(setup.voiceModelPath)
  const decoder = new LiveDecoder(model.pointer, fitToModel(setup.decode, model, warn))
  // The spread copies only the owner's own properties, so methods inherited from a class would be
  // lost.
  const listener = new LiveListener(setup.createCutter(detector), decoder, setup.live, {
    ...owner,
    // A line cut in the middle of speech stays open, since its sentence continues in the next.
    onLine: (text, line) => owner.onLine(setup.endsWithFullStop && !line.span.goesOn ? withFullStop(text) : text, line),
  })
  const input = new SoundInput(process.stdin)
  readCommands((command) => owner.onCommand(command, { input, listener, decoder }))
  // Comes after `readCommands`, so that a command sent in answer already finds its reader.
  owner.onReady()
  await Promise.race([input.readAll((samples) => listener.hear(samples)), listener.failure])
  await Promise.race([listener.finish(), listener.failure])
  await owner.onEnd?.()
  // Waits until the worker has ended, as its decoder uses the weights that `model.free` releases.
  await decoder.close()
  detector.free()
  model.free()
  stopLog()
}
