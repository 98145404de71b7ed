import type { ChildProcess } from 'node:child_process'
import type { Writable } from 'node:stream'
import { endOf, FFMPEG, startHelper } from '../children'
import type { SoundFormat } from '../sound/sound-format'
import type { Pictures } from './pictures'
import { frameHeader, framesHeader } from './timed-frames'

/** Cheap enough for any computer. */
export const PICTURE_CODEC = ['-c:v', 'libx264', '-preset', 'ultrafast', '-tune', 'zerolatency']
export const SOUND_CODEC = ['-c:a', 'aac', '-b:a', '160k']
const COLOURS = ['-color_primaries', 'bt709', '-color_trc', 'bt709', '-color_range', 'tv']
/** Written twice a second in parts that each play by themselves, so that a film that breaks off still plays. */
const IN_PARTS = ['-movflags', '+empty_moov+default_base_moof', '-frag_duration', '500000', '-flush_packets', '1']
/** Seconds between pictures to which a player can jump. */
const KEY_PICTURE_S = 4
const KEPT_OUTPUT = 2000

/** The recording of a capture. Its pictures take their times from its sound. */
export class Film {
  /** Settles when the file is complete. Rejects with what ffmpeg said when it could not be written to the end. */
  readonly done: Promise<void>
  private readonly child: ChildProcess
  private readonly pictures?: Writable
  private readonly sound: Writable
  private readonly frame: Buffer
  private soundFrames = 0
  /** Pictures that the time so far has room for, and how many of these times have been dealt with. */
  private given = 1
  private written = 0
  private isWriting = false
  private isFinishing = false
  private output = ''

  constructor(
    readonly path: string,
    private readonly format: SoundFormat,
    private readonly grabber?: Pictures,
  ) {
    const raw = ['-probesize', '32', '-analyzeduration', '0']
    const soundInput = [
      ...raw,
      '-f',
      's16le',
      '-ar',
      String(format.rate),
      '-ac',
      String(format.channels),
      '-i',
      'pipe:4',
    ]
    const pictureInput = grabber ? [...raw, '-f', 'matroska', '-i', 'pipe:3'] : []
    const pictureOutput = grabber
      ? [
          ...PICTURE_CODEC,
          '-vsync',
          'vfr',
          '-g',
          String(grabber.frameRate * KEY_PICTURE_S),
          '-colorspace',
          grabber.colours,
          ...COLOURS,
        ]
      : []
    this.child = startHelper(
      FFMPEG,
      [
        ...['-nostdin', '-loglevel', 'error', '-y', ...pictureInput, ...soundInput],
        ...[...pictureOutput, ...SOUND_CODEC, ...IN_PARTS, '-f', 'mov', path],
      ],
      ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    )
    this.frame = grabber?.createFrame() ?? Buffer.alloc(0)
    const [, , , pictures, sound] = this.child.stdio
    this.sound = sound as Writable
    if (grabber) {
      this.pictures = pictures as Writable
      this.pictures.write(framesHeader(grabber.size, grabber.frameRate))
    } else {
      ;(pictures as Writable).end()
    }
    // That ffmpeg has ended is told once, below.
    for (const pipe of [pictures, sound]) pipe?.on('error', () => {})
    this.child.stderr?.on('data', (text) => {
      this.output = `${this.output}${text}`.slice(-KEPT_OUTPUT)
    })
    this.done = endOf(this.child).then((code) => {
      if (code !== 0 || !this.isFinishing) throw new Error(this.output.trim() || 'The film was not written to its end')
    })
    this.done.catch(() => {})
    this.writeNext()
  }

  /** The newest picture was not made with this sound, but `ageMs` later. */
  addSound(samples: Int16Array, ageMs: number): void {
    this.sound.write(Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength))
    this.soundFrames += samples.length / this.format.channels
    const seconds = this.soundFrames / this.format.rate + ageMs / 1000
    if (this.grabber) this.given = Math.max(this.given, Math.round(seconds * this.grabber.frameRate))
    this.writeNext()
  }

  finish(): Promise<void> {
    this.isFinishing = true
    this.sound.end()
    this.writeNext()
    return this.done
  }

  /** One picture is on its way at a time. An encoder that falls behind gets fewer. */
  private writeNext(): void {
    const { pictures, grabber } = this
    if (!pictures || pictures.destroyed || !grabber || this.isWriting) return
    if (this.written >= this.given) {
      if (this.isFinishing) pictures.end()
      return
    }
    this.written = this.given
    this.isWriting = true
    grabber.copyNewest(this.frame)
    pictures.write(frameHeader((this.given - 1) / grabber.frameRate, this.frame.length))
    pictures.write(this.frame, () => {
      this.isWriting = false
      this.writeNext()
    })
  }
}
