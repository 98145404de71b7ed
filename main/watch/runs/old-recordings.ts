import { setImmediate as letOthersWork } from 'node:timers/promises'
import { evenOut, likenessOf, readTones, STEPS_PER_SECOND, type Stretch, TONES } from '@main/converter/tones'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { KeyedLock } from '@main/core/keyed-lock'
import { isAtHome } from '@main/core/recording-home'
import { findFiles, isAsDated, isSurelySame, MOST_READ } from '@main/core/same-file'
import { readLength } from '@main/library/own-file'
import { isInPlace, marksOfTask } from '@main/watch/intake/known-files'
import { type OldRecording, type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'

// Somebody may work on an old recording until nothing of its file is left: another name, format and loudness, without its
// noise or its first minutes. It is then heard anew, but must not be deleted as a new source. So two stretches of what it
// sounds like are kept, and looked for in each source.

/** In seconds. */
const LONGEST_STRETCH = 6
/** Of what lies before and behind a stretch. A longer recording that is cut in two has one in each half. */
const PLACES = [1 / 4, 3 / 4]
/** In seconds. Formats add some silence. */
const TOLERANCE = 0.3
/** Of at most 1. Other recordings hardly ever reach 0.4, and the same one has 0.55 also when much noise was taken out of it. */
const ALIKE = 0.5
/** The search takes seconds where hours were cut off. */
const STEPS_AT_ONCE = 500
const LISTENED_AT_ONCE = 4

const stretchesOf = (duration: number): Stretch[] => {
  const length = Math.min(LONGEST_STRETCH, duration / 2)
  return PLACES.map((place) => ({ start: (duration - length) * place, length }))
}

/** Both stretches as text, in a byte for each tone. Nothing for what cannot be heard. */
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
    const unheard = watchTaskDb.findUnheard(configId, MOST_READ + 1)
    if (unheard.length > MOST_READ) return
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
export async function mayBeOld(task: TaskRow): Promise<boolean> {
  const old = watchTaskDb.findOld(task)
  const files = await findFiles(old.map(({ filePath }) => filePath))
  const isThere = (known: OldRecording) => {
    const file = files.get(known.filePath)
    if (!file || known.filePath === task.filePath) return false
    const marks = marksOfTask(known, file)
    // Recorders without a clock may write the next one of its length there with the same dates.
    return isSurelySame(file, marks) || (isAsDated(file, marks) && known.fileDuration > task.fileDuration + TOLERANCE)
  }
  const moved = old.filter((known) => !isThere(known))
  if (moved.length === 0) return false
  const tones = await readTones(task.filePath)
  for (const known of moved) {
    const isAlike = await (known.fileSound ? holdsSound(tones, known) : mayBeUnheard(known))
    if (isAlike && (known.filePath === task.filePath || !(await isInPlace(known)))) return true
  }
  return false
}

/** Of more than a thousand declined ones, nobody has listened to any. Then the name or the size has to do. */
const mayBeUnheard = async (known: OldRecording) =>
  !known.fileHome || (await isAtHome(known.filePath, marksOfTask(known)))

async function holdsSound(tones: Float32Array, { fileSound, fileDuration }: OldRecording): Promise<boolean> {
  const cutBy = fileDuration - tones.length / TONES / STEPS_PER_SECOND
  const kept = (fileSound ?? '').split(' ').map((text) => evenOut(Buffer.from(text, 'base64')))
  // Pauses are all alike.
  if (!kept.some(({ isTelling }) => isTelling)) return Math.abs(cutBy) < TOLERANCE
  for (const [index, { start }] of stretchesOf(fileDuration).entries()) {
    const { even, isTelling } = kept[index] ?? evenOut(new Uint8Array())
    const lastStep = Math.min((start + TOLERANCE) * STEPS_PER_SECOND, (tones.length - even.length) / TONES)
    let step = Math.max(0, Math.floor((start - cutBy - TOLERANCE) * STEPS_PER_SECOND))
    for (; isTelling && step <= lastStep; step++) {
      if (likenessOf(even, tones.subarray(step * TONES, step * TONES + even.length)) > ALIKE) return true
      if (step % STEPS_AT_ONCE === 0) await letOthersWork()
    }
  }
  return false
}
