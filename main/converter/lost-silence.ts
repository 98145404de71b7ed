import { type FileHandle, open } from 'node:fs/promises'
import { bytesAt } from './bytes-at'
import { clockAt, dueAt, findSpacing, packetsIn, secondsBetween, trackOf } from './transport-packets'

/** In seconds. Behind a longer gap, or when it goes back, a clock is that of another recording. */
export const LONGEST_GAP = 600
const SHORTEST_SILENCE = 1
/** In seconds, from sound until it is due, and from one time of the clock to the next. */
const LONGEST_WAIT = 3

/** Each holds a time of the clock at any usual rate. */
const PLACE_BYTES = 2 ** 18
const PLACES = 64
const STRETCH_BYTES = 2 ** 20

/** In seconds. */
export interface Silence {
  /** Where it is missing, in the sound as ffmpeg gives it. */
  at: number
  length: number
}

const isSameClock = (seconds: number) => seconds >= 0 && seconds < LONGEST_GAP

/** Counts on from one recording to the next, as ffmpeg does. */
class Count {
  total = 0
  private secondsAPacket = 0
  constructor(public time: number) {}

  /** `packets` came since the last time. Answers whether this one is of the same recording. */
  goOn(time: number, packets = 1): boolean {
    const seconds = secondsBetween(this.time, time)
    if (isSameClock(seconds)) this.secondsAPacket = seconds / packets
    this.total += this.secondsAPacket * packets
    this.time = time
    return isSameClock(seconds)
  }
}

/** Compares the sound with a clock that also counts what has none. */
class Comparison {
  readonly lost: Silence[] = []
  /** By how many seconds the clock is ahead of the sound; and was, where the latest recording was joined. */
  private lead = 0
  private leadAtJoint = 0
  private sound?: Count
  private packets = 0
  /** Where the sound of another recording began whose clock has not been read yet. */
  private joint?: number
  private readonly clock: Count

  constructor(
    private clockTime: number,
    private readonly clockLead: number,
    private readonly soundDelay: number,
  ) {
    this.clock = new Count(clockTime)
  }

  readClock(time: number): void {
    const seconds = secondsBetween(this.clockTime, time)
    // A time counts once the next one fits it: damaged ones could add minutes.
    if (seconds >= 0 && seconds < LONGEST_WAIT) {
      this.clock.goOn(this.clockTime)
      this.clock.goOn(time)
    }
    this.clockTime = time
  }

  readSound(time: number | undefined): void {
    this.packets++
    if (time === undefined) return
    const goesOn = this.sound?.goOn(time, this.packets)
    this.packets = 0
    this.sound ??= new Count(time)
    const at = this.soundDelay + this.sound.total
    if (!goesOn) {
      this.joint = at
      // Each joint may bring a few hundredths, which many of them add up to seconds.
      this.leadAtJoint = Math.max(this.leadAtJoint, this.lead)
    }
    const ahead = secondsBetween(this.clock.time, time)
    if (Math.abs(ahead) > LONGEST_WAIT) return
    this.lead = this.clock.total + ahead - this.clockLead - at
    const length = this.lead - this.leadAtJoint
    if (length > SHORTEST_SILENCE) {
      this.lost.push({ at: this.joint ?? at, length })
      this.leadAtJoint = this.lead
    }
    this.joint = undefined
  }
}

interface Clock {
  track: number
  time: number
}

function findClock(bytes: Buffer, spacing: number, wanted?: number): Clock | undefined {
  for (const packet of packetsIn(bytes, spacing)) {
    const [track, time] = [trackOf(bytes, packet), clockAt(bytes, packet)]
    if (time !== undefined && track === (wanted ?? track)) return { track, time }
  }
  return undefined
}

/** Looks at a few places, so that a recording of hours is not read for nothing. */
async function isJoined(file: FileHandle, spacing: number, { track, time }: Clock): Promise<boolean> {
  const { size } = await file.stat()
  for (let place = 1, last = time; place < PLACES; place++) {
    const bytes = await bytesAt(file, Math.floor((size * place) / PLACES), PLACE_BYTES)
    const next = findClock(bytes, spacing, track)?.time ?? last
    if (!isSameClock(secondsBetween(last, next))) return true
    last = next
  }
  return false
}

/**
 * Where transport streams were joined, ffmpeg has the sound of one follow that of the one before. A picture without sound
 * between them, or before the sound of a later one, takes no time then. Given the picture as well, ffmpeg counts short
 * recordings twice, as the end of each picture comes behind the next sound; told to close gaps, it closes silent ones too.
 * The first sound comes `soundDelay` seconds after the first picture.
 */
export async function findLostSilence(
  path: string,
  soundTrack: number | undefined,
  soundDelay: number,
  signal?: AbortSignal,
): Promise<Silence[]> {
  const file = await open(path)
  try {
    let bytes = await bytesAt(file, 0, PLACE_BYTES)
    const spacing = findSpacing(bytes)
    const first = spacing && findClock(bytes, spacing)
    if (!first || !(await isJoined(file, spacing, first))) return []
    const leads = [...packetsIn(bytes, spacing)].map((packet) =>
      secondsBetween(first.time, dueAt(bytes, packet) ?? Number.NaN),
    )
    const clockLead = leads.find((lead) => Math.abs(lead) <= LONGEST_WAIT) ?? 0
    const comparison = new Comparison(first.time, clockLead, soundDelay)
    const stretch = Buffer.alloc(STRETCH_BYTES)
    for (let position = 0; bytes.length > 0 && !signal?.aborted; ) {
      let end = bytes.length
      for (const packet of packetsIn(bytes, spacing)) {
        end = packet + spacing
        const track = trackOf(bytes, packet)
        const time = track === first.track ? clockAt(bytes, packet) : undefined
        if (time !== undefined) comparison.readClock(time)
        if (track === soundTrack) comparison.readSound(dueAt(bytes, packet))
      }
      position += end
      const { bytesRead } = await file.read(stretch, 0, stretch.length, position)
      bytes = stretch.subarray(0, bytesRead)
    }
    return comparison.lost
  } finally {
    await file.close()
  }
}
