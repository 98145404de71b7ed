/*
 * Runs one capture from its flags to the exit of the process. Mixed sound goes to standard output,
 * an optional film takes pictures and the same sound, and commands arrive line by line on standard
 * input. `runCapture` listens for commands before it calls `start`, so an end may come while the
 * start still waits; the start looks at `ending` after its long waits for that reason. `end` and
 * `fail` share `ending`, which is set once, so the first reason wins. The exit code is 0 after an
 * end in good order and 1 after a failure.
 */
import { randomUUID } from 'node:crypto'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { descendsFrom, isInSandboxOf, isOwnProcess, isSandboxed } from '@platform/linux/process-tree'
import type { CaptureCommandName, CaptureError, CaptureEvents } from '@shared/capture-engine/protocol'
import { tryGetErrorMessage } from '@shared/log/errors'
import { parseRecord } from '@shared/utils/parse-record'
import { type Flags, UsageError } from '../common/flags'
import { sendEvent, warn } from './output'
import { DesktopCast } from './picture/desktop-cast'
import { Film } from './picture/film'
import { Grabber } from './picture/grabber'
import type { Pictures } from './picture/pictures'
import { Surface } from './picture/surface'
import { Microphone } from './sound/microphone'
import { Mixer } from './sound/mixer'
import { mixFormatFor, PcmOutput } from './sound/pcm-output'
import { type Playback, ProcessPlayback, SystemPlayback } from './sound/playback'
import { type ServerPart, watchServer } from './sound/sound-server'

const FRAME_RATE = 30
/**
 * The longest that the start waits for a first picture; after that it goes on without one.
 */
const FIRST_PICTURE_MS = 2000
const FIRST_SOUND_MS = 3000
const PROGRAM_LOOK_MS = 1000

type EndReason = CaptureEvents['capture.ended']['reason']

/**
 * Refuses what cannot be captured with a `UsageError`. Where several sources are given, --mic-only
 * wins over --global, and --global over --source.
 */
function readOptions(flags: Flags) {
  const micOnly = flags.has('--mic-only')
  const sourceId = flags.text('--source')
  const isGlobal = flags.has('--global')
  if (!micOnly && !isGlobal && !sourceId) throw new UsageError('Say what to capture: --source, --global or --mic-only')
  const [rate, channels] = [flags.number('--sample-rate') ?? 16_000, flags.number('--channels') ?? 1]
  if (!Number.isInteger(rate) || rate < 8000 || rate > 48_000) throw new UsageError('--sample-rate is 8000 to 48000')
  if (channels !== 1 && channels !== 2) throw new UsageError('--channels is 1 or 2')
  const frameRate = flags.number('--frame-rate') ?? FRAME_RATE
  if (!Number.isInteger(frameRate) || frameRate < 1) throw new UsageError('--frame-rate is a whole number')
  return {
    micOnly,
    /** The whole system is what a screen shows and plays. */
    sourceId: micOnly ? undefined : isGlobal ? 'screen:0' : sourceId,
    allowFallback: flags.has('--allow-fallback'),
    output: { rate, channels },
    sampleFormat: flags.oneOf('--format', ['s16le', 'f32le']) ?? 's16le',
    microphone: flags.text('--mic-uid'),
    pictureNode: flags.number('--picture-node'),
    filmPath: flags.text('--record-output'),
    frameRate,
  }
}
type Options = ReturnType<typeof readOptions>

/** One capture, from its first sample to the last word of its film. */
class Capture {
  private readonly sessionId = randomUUID()
  private readonly mixer: Mixer
  private readonly microphone: Microphone
  private playback?: Playback
  private surface?: Surface
  private grabber?: Pictures
  private film?: Film
  private watch?: { stop(): void }
  private isPaused = false
  /**
   * Set by the first `end` or `fail` and not cleared again. Once it is there, the capture is over
   * for `start` and `resume`.
   */
  private ending?: Promise<void>
  private readonly commands: Record<CaptureCommandName, (uid?: string) => void> = {
    stop: () => void this.end('stopped'),
    'picture.end': () => void this.end('source-closed'),
    pause: () => this.pause(),
    resume: () => this.resume(),
    'mic.start': (uid) => this.microphone.open(uid),
    'mic.switch': (uid) => this.microphone.open(uid),
    'mic.unmute': () => this.microphone.unmute(),
    'mic.stop': () => this.microphone.close('stopped'),
    'mic.mute': () => this.microphone.close('muted'),
  }

  constructor(private readonly options: Options) {
    const { output, sampleFormat } = options
    const format = mixFormatFor(output)
    const pcm = new PcmOutput(format, output, sampleFormat)
    // The film takes the samples as they were mixed; standard output gets them in the rate,
    // channels and format that were asked for.
    this.mixer = new Mixer(format, (samples, ageMs) => {
      this.film?.addSound(samples, ageMs)
      process.stdout.write(pcm.convert(samples))
    })
    this.microphone = new Microphone(this.mixer, this.sessionId)
  }

  async start(): Promise<void> {
    const { sourceId, filmPath, pictureNode, frameRate, micOnly, microphone } = this.options
    // The X server draws the picture only for a film that has no picture node and whose source is
    // no program. A window needs its surface even without a film, because `openPlayback` asks it
    // for the window's process.
    const isDrawnByX = filmPath && pictureNode === undefined && !sourceId?.startsWith('app:')
    // A screen without a film needs no X server, and nor does the sound of a program.
    const surface = sourceId && (isDrawnByX || sourceId.startsWith('window:')) ? Surface.open(sourceId) : undefined
    ;[this.surface] = await Promise.all([surface, this.watchSoundServer()])
    // An end that came during the wait has already begun to clean up, so nothing more is opened.
    if (this.ending) return
    if (this.surface) {
      // A closed window is an end in good order, with exit code 0; a lost display is a failure,
      // with exit code 1.
      this.surface.on('closed', () => void this.end('source-closed'))
      this.surface.on('lost', () => void this.fail('display_lost', 'The display has gone'))
    }
    const hearsVoice = micOnly || microphone !== undefined
    // Not waited for here, so that it can get going while playback and picture are set up.
    if (hearsVoice) this.microphone.open(microphone)
    if (sourceId) this.playback = await this.openPlayback()
    if (filmPath && pictureNode !== undefined) this.grabber = await this.openCast(pictureNode, frameRate)
    else if (this.surface && filmPath) this.grabber = await Grabber.create(this.surface, frameRate)
    if (this.grabber) await Promise.race([this.grabber.hasBegun, sleep(FIRST_PICTURE_MS)])
    if (filmPath) {
      // Has to exist before the mixer starts: the mixer's callback skips a missing film, and the
      // first sound would not be in it.
      this.film = new Film(filmPath, this.mixer.format, this.grabber)
      this.film.done.catch((error) => this.fail('recording_write_failed', error))
    }
    // Whoever is told that the capture runs speaks at once.
    if (hearsVoice) await Promise.race([this.microphone.hasBegun, sleep(FIRST_SOUND_MS)])
    if (this.ending) return
    this.mixer.start()
    sendEvent('capture.ready', { sessionId: this.sessionId, hasFilm: Boolean(filmPath), size: this.grabber?.size })
  }

  /**
   * `Object.hasOwn` keeps inherited names such as "toString" from passing for commands. Unknown
   * ones are ignored.
   */
  obey(command: string, uid?: string): void {
    if (Object.hasOwn(this.commands, command)) this.commands[command as CaptureCommandName](uid)
  }

  /** Ends in good order: the film is whole before anybody hears that the capture has ended. */
  end(reason: EndReason): Promise<void> {
    // A second caller gets the same promise, and its reason is dropped: when "stop" is followed by
    // the end of standard input, one "stopped" is reported. A film that cannot be finished turns
    // the end into a failure.
    this.ending ??= this.finish().then(
      () => exitWith(0, () => sendEvent('capture.ended', { sessionId: this.sessionId, reason })),
      (error) => this.report('recording_write_failed', error),
    )
    return this.ending
  }

  /** What was recorded until now is kept. */
  fail(type: string, reason: unknown): void {
    // An error while finishing is swallowed, so that what is reported is the reason that came
    // first.
    this.ending ??= this.finish()
      .catch(() => {})
      .then(() => this.report(type, reason))
  }

  private pause(): void {
    this.isPaused = true
    this.mixer.pause()
    // The callback of the empty write runs after the samples written before it, so the event does
    // not overtake the sound.
    process.stdout.write('', () => sendEvent('capture.paused', { sessionId: this.sessionId }))
  }

  private resume(): void {
    // Without the look at `isPaused`, a stray "resume" would start the mixer a second time.
    if (this.isPaused && !this.ending) this.mixer.start()
    this.isPaused = false
  }

  private report(type: string, reason: unknown): void {
    const details = { reason: tryGetErrorMessage(reason) }
    const error: CaptureError = { type, retryable: true, fallbackAvailable: true, details }
    exitWith(1, () => sendEvent('capture.error', error))
  }

  private async finish(): Promise<void> {
    // The mixer goes first, so that the film gets no more sound while it is finished. Pictures and
    // surface stay until the film is done with them, and are closed even if it fails.
    this.mixer.pause()
    this.watch?.stop()
    this.playback?.stop()
    this.microphone.stop()
    try {
      await this.film?.finish()
    } finally {
      this.grabber?.stop()
      this.surface?.close()
    }
    // Not reached when the film failed, so whoever hears this event can count on the file.
    if (this.film) {
      sendEvent('capture.recordingFinished', { sessionId: this.sessionId, outputPath: this.film.path })
    }
  }

  private async watchSoundServer(): Promise<void> {
    const onChange = (part: ServerPart, isRemoved: boolean) => {
      this.playback?.follow(part, isRemoved)
      void this.microphone.follow(part).catch(() => {})
    }
    this.watch = await watchServer(onChange, () => this.fail('sound_server_lost', 'The sound server has gone'))
  }

  private async openCast(node: number, frameRate: number): Promise<DesktopCast> {
    const cast = await DesktopCast.create(node, frameRate)
    void cast.ended.then(() => this.end('source-closed'))
    return cast
  }

  /** One that runs in a sandbox may tell a number that is another's here, or nobody's. */
  private watchProgram(pid: number): void {
    // Without this, a number that belongs to nobody here would end the capture at the first look,
    // after one second.
    if (!isOwnProcess(pid)) return
    const timer = setInterval(() => {
      if (isOwnProcess(pid)) return
      clearInterval(timer)
      void this.end('source-closed')
    }, PROGRAM_LOOK_MS)
  }

  private async openPlayback(): Promise<Playback> {
    const { surface, mixer, options } = this
    // "app:2:Lecture" becomes the kind "app", the program "2" and the name "Lecture". A name may
    // hold colons itself, so its pieces are joined again below.
    const [kind, program, ...name] = options.sourceId?.split(':') ?? []
    if (kind === 'app') {
      if (options.pictureNode === undefined) this.watchProgram(Number(program))
      const sandboxed = name.join(':')
      // With a sandbox's name the number is not compared, since two sandboxes may both use it.
      // Without one, a part that tells no number of its own does not match.
      return new ProcessPlayback(mixer, ({ pid, name }) =>
        sandboxed ? name === sandboxed : pid > 0 && descendsFrom(pid, Number(program)),
      )
    }
    if (!surface || surface.isScreen) return new SystemPlayback(mixer)
    const pid = await surface.readPid()
    if (pid === 0) {
      const sound = options.allowFallback ? "the whole system's sound" : 'no sound'
      warn('window_without_process', `The window does not tell its program, so it is captured with ${sound}`)
      if (options.allowFallback) return new SystemPlayback(mixer)
    }
    const owner = await surface.readOwner()
    // The number of a process in a sandbox is another's out here.
    if (isSandboxed(owner)) return new ProcessPlayback(mixer, (part) => isInSandboxOf(owner, part.pid, part.program))
    // Takes in the program's child processes, and also parts that play from a sandbox belonging to
    // it.
    return new ProcessPlayback(
      mixer,
      (part) => part.pid > 0 && (descendsFrom(part.pid, pid) || isInSandboxOf(pid, part.pid, part.program)),
    )
  }
}

/** Nothing that was written may be cut off by the exit. */
function exitWith(code: number, sayLast: () => void): void {
  // Sound first, then the last event, then the exit, each once the writes before it are through.
  process.stdout.write('', () => {
    sayLast()
    process.stderr.write('', () => process.exit(code))
  })
}

export async function runCapture(flags: Flags): Promise<void> {
  const capture = new Capture(readOptions(flags))
  const commands = createInterface(process.stdin)
  commands.on('line', (line) => {
    const message = parseRecord(line)
    if (typeof message?.command !== 'string') return
    // An empty uid counts as none given.
    const uid = typeof message.uid === 'string' && message.uid ? message.uid : undefined
    capture.obey(message.command, uid)
  })
  // Whoever started the capture has gone.
  commands.on('close', () => void capture.end('stopped'))
  // If an end is already under way, an error of the start changes nothing, because `fail` leaves
  // it alone.
  await capture.start().catch((error) => capture.fail('capture_start_failed', error))
}
