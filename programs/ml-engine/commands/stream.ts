/*
 * Runs a live session over packets. Two loops share a backlog: receive files sound and commands in
 * order of arrival, and recognizeBacklog takes them out one by one, passing sound through the
 * optional Dtln to the recognition and commands to obey. So a flush covers just the sound that
 * came before it. When input ends or quit arrives, the backlog is closed, the rest of it is still
 * worked off, and then both loops end.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import { MSG_TYPE_AUDIO, MSG_TYPE_CONTROL, type Packet, samplesOfBytes } from '@shared/ml-engine/packets'
import { parseRecord } from '@shared/utils/parse-record'
import type { Flags } from '../../common/flags'
import { Backlog, type Command } from '../live/backlog'
import { Dtln } from '../live/dtln'
import { LiveRecognition } from '../live/live-recognition'
import { createPauseDetector, readLiveOptions } from '../live/options'
import { openSession } from '../live/session-input'
import { loadSherpa } from '../native/sherpa'
import { log, reportUnread, send } from '../output'
import { loadRecognizer, type Recognize, readRecognizerOptions } from '../recognizer'

/** Live transcription and dictation: the same session, told apart only by their options. */
export async function serveStream(flags: Flags): Promise<void> {
  const recognizerOptions = readRecognizerOptions(flags)
  const options = readLiveOptions(flags)
  const limits = {
    maxSeconds: flags.number('--max-backlog-sec') ?? 0,
    warningSeconds: flags.number('--overload-warning-sec') ?? 0,
  }
  const sendsCommitDone = flags.has('--enable-commit-done')
  // Nothing uses the value; reading it keeps the option out of the report of unread ones.
  flags.oneOf('--commit-done-mode', ['segments'])

  const packets = await openSession()
  const startedAt = performance.now()
  send({ type: 'stage', stage: 'loading-model' })
  // On Windows both runtimes are named onnxruntime.dll and the first one loaded serves both: it must be the newer.
  const sherpa = loadSherpa(flags)
  const detector = createPauseDetector(sherpa, options.mode, flags)
  const dtln = flags.has('--voice-enhance')
    ? new Dtln(flags.required('--dtln-model1'), flags.required('--dtln-model2'))
    : undefined
  // Callers send the options of all modes together, so this is no cause for a warning.
  reportUnread(flags, 'INFO')
  const recognize = await loadRecognizer(sherpa, recognizerOptions)
  const backlog = new Backlog(limits, send)
  const decode: Recognize = (samples) => {
    // Checked here and not on arrival, because the backlog judges the model's pace from one decode
    // to the next.
    backlog.keepWithinLimits()
    return recognize(samples)
  }
  const live = new LiveRecognition(options, detector, decode, send)
  send({ type: 'ready', provider: recognizerOptions.provider, load_ms: Math.round(performance.now() - startedAt) })

  // A command's own emit_commit_done outranks the switch, which fills in only when the field is
  // missing.
  async function obey({ cmd, emit_commit_done = sendsCommitDone }: Command): Promise<void> {
    if (cmd === 'flush') {
      // The sound that Dtln still holds has to be heard before the flush, or the end of the text
      // would lack it.
      if (dtln) await live.hear(dtln.drain(), true)
      const text = await live.flush()
      if (emit_commit_done) send({ type: 'commit_done', text })
      send({ type: 'flushed' })
    } else if (cmd === 'reset') {
      dtln?.drain()
      live.reset()
      send({ type: 'reset_done' })
    } else {
      log('WARN', `Unknown command: ${cmd}`)
    }
  }

  async function recognizeBacklog(): Promise<void> {
    for (let work = await backlog.next(); work !== undefined; work = await backlog.next()) {
      if (typeof work === 'number') live.skip(work)
      else if (work instanceof Float32Array)
        await live.hear(dtln?.process(work) ?? work, backlog.samples > options.step)
      else await obey(work)
      // With work waiting, the awaits above may never leave the microtask queue; this lets new
      // packets in between.
      await nextTurn()
    }
  }
  await Promise.all([receive(packets, backlog), recognizeBacklog()])
}

async function receive(packets: AsyncIterable<Packet>, backlog: Backlog): Promise<void> {
  for await (const { type, payload } of packets) {
    const command = type === MSG_TYPE_CONTROL ? parseRecord(payload) : undefined
    if (command?.cmd === 'quit') break
    // Dropped on arrival, so that old sound doesn't delay the reset; commands already waiting keep
    // their place ahead of it.
    if (command?.cmd === 'reset') backlog.dropSound()
    if (command) backlog.add(command)
    else if (type === MSG_TYPE_AUDIO) backlog.add(samplesOfBytes(payload))
    else log('WARN', `Unknown packet of type ${type}`)
    await backlog.hasRoom()
  }
  backlog.close()
}
