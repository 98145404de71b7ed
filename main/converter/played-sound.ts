/** Which sound of a file a player lets be heard, and when. Rows of a transcript stand by the player's clock. */
export interface PlayedSound {
  /** By ffmpeg's count of the file's streams. */
  stream: number
  /** By the file's own count, where it has one. */
  track?: number
  /**
   * In a "film", each piece of sound has a time of its own, counted by a clock that begins at `startsAt` seconds. In a
   * "broadcast", that time counts from the first picture or sound, which has `startsAt`. In a "track", all sound simply
   * follows on from `startsAt`.
   */
  kind: 'film' | 'broadcast' | 'track'
  startsAt: number
  /** Whether its clock tells the time of day, and is left out of account. */
  isDayClock: boolean
  /** Whether ffmpeg finds it only far into the file. */
  isFar: boolean
}

// As ffmpeg describes a file. A tag may say anything, but stands further to the right.
const CONTAINER = /^Input #0, (\w+)/m
const CLOCK_START = /^ {2}Duration: [^,]+, start: (-?\d+\.\d+)/m
const SOUND_STREAMS = /^ {2,4}Stream #0:(\d+)(?:\[(0x\w+)\])?\S*: Audio: (\w+)(.*)$/gm

/** Those that Chromium opens show their own clock. Such files come from a cut without a new clock. */
const FILMS = ['mov', 'matroska', 'ogg']
const BROADCASTS = ['mpeg', 'mpegts', 'avi', 'asf', 'flv', 'rm', 'mxf', 'nut', 'dv', 'wtv']
/** A cut leaves its pieces their numbers, and players go by these. Where several were joined, they begin anew. */
const NUMBERED = 'flac'
/** Chromium passes over tracks in other formats. */
const PLAYED_CODEC = /^(aac|mp3|opus|vorbis|flac|pcm_\w+)$/
/** In seconds. A clock that begins later tells the time of day, and the silence before it would fill the disk. */
export const LATEST_START = 4 * 3600

/** In a chain of Ogg files, each counts from its own beginning: their sound can only follow on. */
export function findPlayedSound(description: string, isFar: boolean, isChain = false): PlayedSound | undefined {
  const container = CONTAINER.exec(description)?.[1] ?? ''
  const streams = [...description.matchAll(SOUND_STREAMS)].map(([, stream, track, codec = '', rest = '']) => ({
    stream: Number(stream),
    track: track ? Number(track) : undefined,
    isPlayed: PLAYED_CODEC.test(codec),
    isEnabled: rest.includes('(default)'),
  }))
  // In MP4, tracks can be switched off; in others that word is but a hint, which players that know no languages ignore.
  const enabled = container === 'mov' ? streams.filter(({ isEnabled }) => isEnabled) : []
  const candidates = enabled.length > 0 ? enabled : streams
  const isFilm = FILMS.includes(container)
  const played = (isFilm && candidates.find(({ isPlayed }) => isPlayed)) || candidates[0]
  if (!played) return undefined
  const kind = isFilm && !isChain ? 'film' : BROADCASTS.includes(container) ? 'broadcast' : 'track'
  const hasClock = kind !== 'track' || container === NUMBERED
  const clockStart = hasClock ? Number(CLOCK_START.exec(description)?.[1] ?? 0) : 0
  const isDayClock = kind !== 'broadcast' && clockStart >= LATEST_START
  const startsAt = kind === 'broadcast' ? clockStart : Math.max(0, clockStart)
  return { stream: played.stream, track: played.track, kind, startsAt: isDayClock ? 0 : startsAt, isDayClock, isFar }
}
