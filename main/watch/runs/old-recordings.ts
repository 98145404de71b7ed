import { setImmediate as letOthersWork } from 'node:timers/promises'
import {
  coarsen,
  evenOut,
  likenessAt,
  makeSearchable,
  readTones,
  type Searchable,
  STEPS_PER_SECOND,
  type Stretch,
  TONES,
} from '@main/converter/tones'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { KeyedLock } from '@main/core/keyed-lock'
import { isAtHome } from '@main/core/recording-home'
import { findFiles, isAsDated, isSurelySame, MOST_READ } from '@main/core/same-file'
import { readLength } from '@main/library/own-file'
import { isInPlace, marksOfTask, wasNeverHeard } from '@main/watch/intake/known-files'
import { type KnownFile, type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'

// Somebody may work on an old recording until nothing of its file is left: another name, format and loudness, without its
// noise, or only a part of it. It is then heard anew, but must not be deleted as a new source. So some stretches of what it
// sounds like are kept, and looked for in each source.

/** In seconds. Longer ones would hardly be found in a recording whose pauses were cut out. */
const LONGEST_STRETCH = 4
/** Whoever cuts out a part keeps one of them, unless that part is shorter than an eighth, or than some seconds. */
const MOST_STRETCHES = 8
const SECONDS_FOR_EACH = 4
/** Of those that can still be there. Many recordings begin with the same announcement. */
const LEAST_SHARE = 1 / 3
/** In seconds. Formats add some silence. */
const TOLERANCE = 0.3
/** Of at most 1. Other recordings hardly ever reach 0.4, and the same one has 0.55 also when much noise was taken out of it. */
const ALIKE = 0.5
/** Among the many places of some hours, others may reach 0.6. The same one has 0.75 without its noise. */
const ALIKE_ANYWHERE = 0.7
/** The first look at so many places takes three steps as one. */
const ROUGH_STEPS = 3
/** The search takes seconds where hours were cut off. */
const LOOKS_AT_ONCE = 500
const LISTENED_AT_ONCE = 2
const PIECE_LETTERS = 6

const stretchesOf = (
  duration: number,
  count = Math.min(MOST_STRETCHES, Math.max(2, Math.floor(duration / SECONDS_FOR_EACH))),
  length = Math.min(LONGEST_STRETCH, duration / 2),
): Stretch[] =>
  Array.from({ length: count }, (_, index) => ({ start: ((duration - length) * (index + 0.5)) / count, length }))

/** Its stretches as text, in a byte for each tone. Nothing for what cannot be heard. */
export async function soundOf(path: string, duration: number): Promise<string | null> {
  const listen = async (stretch: Stretch) => toText(await readTones(path, stretch))
  const texts = await Promise.all(stretchesOf(duration).map(listen)).catch(() => [''])
  return texts.every(Boolean) ? texts.join(' ') : null
}

function toText(tones: Float32Array): string {
  const strongest = tones.reduce((one, other) => Math.max(one, other), 1)
  return Buffer.from(tones.map((strength) => Math.round((strength / strongest) * 255))).toString('base64')
}

const listening = new KeyedLock<number>()

/** For the declined ones of a folder, and for what earlier versions have heard. Of hundreds that takes a while. */
export async function listenToOld(configId: number): Promise<void> {
  const listen = async () => {
    const all = watchTaskDb.findUnheard(configId, MOST_READ + 1)
    const unheard = all.length > MOST_READ ? watchTaskDb.findUnheard(configId, -1, [WatchTaskStatus.Completed]) : all
    await forEachAtOnce(unheard, LISTENED_AT_ONCE, async (known) => {
      if (!(await isInPlace(known))) return
      const fileDuration = await readLength(known.filePath)
      const fileSound = await soundOf(known.filePath, fileDuration)
      watchTaskDb.update(known.id, { fileDuration, fileSound, updatedAt: known.updatedAt })
    })
  }
  await listening.run(configId, listen).catch(() => {})
}

/** Whether it may be one that was declined, or heard while its source was to stay, and that no longer lies where it was. */
export async function mayBeOld(task: TaskRow, others: readonly number[] = []): Promise<boolean> {
  const old = watchTaskDb
    .findOld(task, TOLERANCE)
    .filter((known) => !others.includes(known.id) && !wasNeverHeard(known) && !wentOn(known, task))
  const files = await findFiles(old.map(({ filePath }) => filePath))
  const isThere = (known: KnownFile) => {
    const file = files.get(known.filePath)
    if (!file || known.filePath === task.filePath) return false
    const marks = marksOfTask(known, file)
    // Recorders without a clock may write the next one of its length there with the same dates.
    return isSurelySame(file, marks) || (isAsDated(file, marks) && known.fileDuration > task.fileDuration + TOLERANCE)
  }
  const moved = old.filter((known) => !isThere(known))
  const unlike = [...others]
  let heard: Heard | undefined
  for (const known of moved) {
    const sound = watchTaskDb.findSound(known.id)
    if (sound) heard ??= await hear(task.filePath)
    const isAlike = await (sound && heard ? holdsSound(heard, sound, known.fileDuration) : mayBeUnheard(known, task))
    if (!isAlike) unlike.push(known.id)
    else if (known.filePath === task.filePath || !(await isInPlace(known))) return true
  }
  // Among hundreds that takes a while, and whoever has converted a recording may have deleted it meanwhile.
  return unlike.length > others.length && mayBeOld(task, unlike)
}

/** What was tried before its recorder had finished it is no other recording. */
const wentOn = (known: KnownFile, task: TaskRow) =>
  (known.status === WatchTaskStatus.Failed || known.status === WatchTaskStatus.Cancelled) &&
  known.filePath === task.filePath &&
  known.fileDuration < task.fileDuration - TOLERANCE

/**
 * Of more than a thousand declined ones, nobody has listened to any. Then the name or the size has to do. What earlier
 * versions have heard, and what has gone since, is known by its words.
 */
async function mayBeUnheard(known: KnownFile, task: TaskRow): Promise<boolean> {
  if (known.status === WatchTaskStatus.Completed) return saysTheSame(watchTaskDb.findById(known.id), task)
  return !known.fileHome || (await isAtHome(known.filePath, marksOfTask(known)))
}

/** The same sound gives nearly the same words, also in another format or with another model. */
function saysTheSame(old: TaskRow | undefined, task: TaskRow): boolean {
  const [known, heard] = [piecesOf(old), piecesOf(task)]
  const shared = [...heard].filter((piece) => known.has(piece))
  return shared.length > Math.max(known.size, heard.size) / 2
}

function piecesOf(task?: TaskRow): Set<string> {
  const words = (task?.transcripts ?? []).map(({ text }) => text).join('')
  const letters = words.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '')
  return new Set(Array.from(letters, (_, start) => letters.slice(start, start + PIECE_LETTERS)))
}

interface Heard {
  whole: Searchable
  rough: Searchable
}

async function hear(path: string): Promise<Heard> {
  const tones = await readTones(path)
  return { whole: await makeSearchable(tones), rough: await makeSearchable(await coarsen(tones, ROUGH_STEPS)) }
}

async function holdsSound(heard: Heard, sound: string, duration: number): Promise<boolean> {
  const { tones } = heard.whole
  const length = tones.length / TONES / STEPS_PER_SECOND
  const grownBy = length - duration
  const kept = sound.split(' ').map((text) => evenOut(Buffer.from(text, 'base64')))
  // Earlier versions kept fewer and longer ones.
  const stretches = stretchesOf(duration, kept.length, (kept[0]?.even.length ?? 0) / TONES / STEPS_PER_SECOND)
  const telling = kept.filter(({ isTelling }) => isTelling)
  // Pauses are all alike.
  if (telling.length === 0) return Math.abs(grownBy) < TOLERANCE && !stretches.some((one) => isHeardIn(tones, one))
  let missing = Math.ceil(telling.length * Math.min(1, length / duration) * LEAST_SHARE)
  for (const [index, { even, isTelling }] of kept.entries()) {
    const { start } = stretches[index] ?? { start: 0 }
    if (isTelling && (await holdsStretch(heard, even, start, grownBy))) missing--
    if (missing === 0) return true
  }
  return false
}

/** Something may have been cut off before it, or added. */
async function holdsStretch({ whole, rough }: Heard, even: Float32Array, start: number, grownBy: number) {
  const isAsLong = Math.abs(grownBy) < TOLERANCE
  const first = Math.max(0, Math.floor((start + Math.min(0, grownBy) - TOLERANCE) * STEPS_PER_SECOND))
  const last = (start + Math.max(0, grownBy) + TOLERANCE) * STEPS_PER_SECOND
  const roughly = evenOut(await coarsen(even, ROUGH_STEPS)).even
  let looks = 0
  for (let step = first; step <= last; step += isAsLong ? 1 : ROUGH_STEPS) {
    if (looks++ % LOOKS_AT_ONCE === 0) await letOthersWork()
    if (isAsLong && likenessAt(step, even, whole) > ALIKE) return true
    if (isAsLong || likenessAt(Math.floor(step / ROUGH_STEPS), roughly, rough) < ALIKE) continue
    for (let near = step - ROUGH_STEPS; near <= step + ROUGH_STEPS; near++) {
      if (likenessAt(near, even, whole) > ALIKE_ANYWHERE) return true
    }
  }
  return false
}

function isHeardIn(tones: Float32Array, { start, length }: Stretch): boolean {
  const [first, last] = [start, start + length].map((at) => Math.round(at * STEPS_PER_SECOND) * TONES)
  return evenOut(tones.subarray(first, last)).isTelling
}
