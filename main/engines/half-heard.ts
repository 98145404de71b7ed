import { createHash } from 'node:crypto'
import { stat } from 'node:fs/promises'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { DB, inTransaction } from '@main/core/database/db'
import { heardWordsSchema as words } from '@main/core/database/schema/heard'
import { OBS_LOGGER } from '@main/core/logger'
import { throwIfStopped } from '@main/core/manual-stop'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { Segment } from '@shared/types/segment'
import { resolveFileTranscribeEngine, type TranscribeParams } from '@shared/types/whisper'
import { asc, eq } from 'drizzle-orm'
import { findSeam, LONGEST_WAY_BACK } from './seam'

// A transcription that the end of the application, or of its page, cuts off goes on from where it was. Its words are
// stored as they come, with all that decides how they were heard: with another sound, model or option it begins anew.

/** Whoever stands still hears what lies behind the seam again, and little more. In 10 ms. */
const A_STEP_FORWARD = LONGEST_WAY_BACK + 500

/** In 10 ms. */
const LEAST_REST = 10

type Row = typeof words.$inferSelect

export const ownerOf = (kind: 'run' | 'watch' | 'link', id: number | string) => `${kind} ${id}`

const rowsOf = (owner: string): Row[] =>
  DB.select().from(words).where(eq(words.owner, owner)).orderBy(asc(words.id)).all()

export const wordsHeardFor = (owner: string): Segment[] => rowsOf(owner).flatMap(({ segments }) => segments)

const reachOf = (rows: Row[]) =>
  rows.flatMap(({ segments }) => segments).reduce((latest, { stop }) => Math.max(latest, stop), 0)

/** Only its latest run adds to what is stored for an owner: the engine of one that was cut off may still say something. */
const latest = new Map<string, HalfHeard>()

/** Those that have ended before an owner begins, and may have left their words. */
const predecessors = new Map<string, string[]>()

/** For whoever has stored the words, or wants no more of them. */
export function forgetHalfHeard(owner: string): void {
  latest.delete(owner)
  predecessors.delete(owner)
  DB.delete(words).where(eq(words.owner, owner)).run()
}

/** For whoever begins what one of the others may have left. With another model or sound, it still begins anew. */
export function goOnAfter(others: string[], owner: string): void {
  predecessors.set(owner, others)
}

/** Whether its last run has heard more than those before it, so that it was no file that nobody gets through. */
export function hasGotFurther(owner: string): boolean {
  const [begun, ...since] = rowsOf(owner)
  return begun !== undefined && reachOf(since) - reachOf([begun]) >= A_STEP_FORWARD
}

/** What earlier runs have heard of a sound, and what this one adds. */
export class HalfHeard {
  /** None of them ends later than `from`. */
  segments: Segment[] = []
  /** What is to be heard next, in 10 ms from the beginning. */
  from = 0
  /** The part of the sound that lies before it, from 0 to 1, for an engine that counts only the rest. */
  share = 0
  /** Nothing until it was found. */
  language: string | null = null
  private unstored: Segment[] = []

  constructor(
    private readonly owner: string,
    private readonly basis: string,
  ) {}

  /** Of all of the sound, when so much of the rest has been heard. */
  percentOf(rest: number): number {
    return 100 * this.share + rest * (1 - this.share)
  }

  /** What a full disk refuses comes with the next words: a gap would never be closed. */
  add(segments: Segment[]): void {
    if (latest.get(this.owner) !== this) return
    for (const { text, start, stop } of segments) this.unstored.push({ text, start, stop })
    if (this.unstored.length === 0) return
    try {
      this.insert(this.unstored)
      this.unstored = []
    } catch (error) {
      warn('Not stored', error)
    }
  }

  begin(): void {
    inTransaction(() => {
      forgetHalfHeard(this.owner)
      this.insert(this.segments)
    })
    latest.set(this.owner, this)
  }

  private insert(segments: Segment[]): void {
    const { owner, basis, language } = this
    DB.insert(words).values({ owner, basis, language, segments }).run()
  }
}

interface Order {
  params: TranscribeParams
  /** The sound as it is known, and as the engine gets it. */
  source: string
  audioPath: string
  signal?: AbortSignal
}

/** Fails only when it is stopped. Nothing when the database fails: then the run begins anew, and so does the next one. */
export async function openHalfHeard(owner: string, order: Order): Promise<HalfHeard | undefined> {
  const basis = await basisOf(order)
  const heard = new HalfHeard(owner, basis)
  try {
    // Several may have heard the same sound at once, so that the words of two would be doubled.
    const others = predecessors.get(owner) ?? []
    const rows = [owner, ...others].map(rowsOf).find(([first]) => first?.basis === basis)
    if (rows) await recall(heard, rows, order)
    heard.begin()
    others.forEach(forgetHalfHeard)
    return heard
  } catch (error) {
    throwIfStopped(order.signal)
    warn('Begins anew', error)
  }
}

async function recall(heard: HalfHeard, rows: Row[], { params, audioPath, signal }: Order): Promise<void> {
  const segments = rows.flatMap((row) => row.segments)
  const last = segments.at(-1)
  if (!last) return
  const language = rows.findLast((row) => row.language)?.language ?? null
  // This one hears stretches of speech one by one, each to its end, and counts those that it leaves out.
  if (resolveFileTranscribeEngine(params) !== 'whisper') {
    return void Object.assign(heard, { segments, from: last.stop, language })
  }
  const seam = await findSeam(segments, audioPath, signal)
  const { duration } = await ffmpegAction.getMediaInfo(audioPath, signal)
  const [start, length] = 'isOffset' in params && params.isOffset ? params.offsetRange : [0, 0]
  const end = length ? Math.min(start + length, duration) : duration
  // The engine refuses to hear nothing.
  const from = Math.min(seam.at, 100 * end - LEAST_REST)
  const share = Math.max(0, (from / 100 - start) / (end - start))
  Object.assign(heard, { segments: seam.segments, from, share, language })
}

/** Neither names nor the number of threads change what is heard. */
async function basisOf({ params, source }: Order): Promise<string> {
  const { file, name, threads, ...asked } = normalizeFileEngineParamsForStorage(params)
  const sound = await stat(source).catch(() => undefined)
  // A copy of the sound bears the date of its source, to which marking it as used adds a fraction.
  const known = [source, sound?.size, Math.trunc(sound?.mtimeMs ?? 0), asked]
  return createHash('sha256').update(JSON.stringify(known)).digest('hex')
}

function warn(message: string, error: unknown): void {
  OBS_LOGGER.warn({ event: 'transcribe.half-heard', message, extra: { error: tryGetErrorMessage(error) } })
}
