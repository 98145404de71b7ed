/*
 * Checks which cached sound files survive and which are deleted, using real files with made-up
 * sizes and ages. A test writes files with `put`, runs a manager or a cache action, and then looks
 * at what is left on disk. The first group gives its manager a folder of its own. The others work
 * in the configured cache folder or in one that is chosen, and the second also needs database
 * rows, because a copy's fate depends on whether its owner's recording is still there.
 */
import { randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { DB } from '@main/core/database/db'
import { runMigrations } from '@main/core/database/migrate'
import { linkTranscriptionTaskSchema } from '@main/core/database/schema/link'
import { pathAccess } from '@main/core/path-access'
import { readMarks } from '@main/core/same-file'
import { mediaAction } from '@main/library/media.action'
import { updateMediaRow } from '@main/library/media-rows'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { LinkTranscriptionTaskStatus, WatchTaskStatus } from '@shared/types/record-status'
import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { seedMedia } from '../../../tests/support/library'
import { AudioCacheManager, audioCacheManager } from './audio-cache-manager'
import { cacheAction } from './cache.action'
import { getDerivedAudioCachePath } from './derived-audio'

/**
 * In minutes, the unit of `minutesOld`, so 14 * DAY is 20,160.
 */
const DAY = 24 * 60

/**
 * Call it only while a test is running, since `onTestFinished` has no test to attach to elsewhere.
 */
function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'quillmere-cache-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  return folder
}

/**
 * The dates are set after the write, which would otherwise make the file look new. Writing to an
 * existing path replaces its content and its age.
 */
function put(path: string, bytes = 1, minutesOld = 0): string {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, Buffer.alloc(bytes))
  const time = new Date(Date.now() - minutesOld * 60_000)
  utimesSync(path, time, time)
  return path
}

describe('derived audio', () => {
  function newCache() {
    const cacheDir = newFolder()
    const manager = new AudioCacheManager({
      cacheDir,
      derivedCacheDir: join(cacheDir, 'derived'),
      maxBytes: 100,
    })
    return { cacheDir, manager }
  }

  test('is named after its source and its transform', async () => {
    const source = put(join(newFolder(), 'talk.wav'), 1, 5)
    const pathFor = (fileAudioDenoise: string) => getDerivedAudioCachePath(source, { fileAudioDenoise })
    const paths = [await pathFor('light'), await pathFor('light'), await pathFor('strong')]
    // Same path, size and bytes, but dated now instead of five minutes ago, so only the date can
    // change the name.
    put(source)
    // Both early 'light' calls agree, 'strong' differs, and 'light' after the rewrite differs
    // again: three names out of four.
    expect(new Set([...paths, await pathFor('light')]).size).toBe(3)
    // A missing source has neither size nor date, so its digest is the same on each run. It
    // changes if the version or the order of the serialized members does. The unknown level 'loud'
    // counts as no noise reduction, hence the label "original".
    expect(await getDerivedAudioCachePath('/缺.wav', { fileAudioDenoise: 'loud' })).toMatch(
      /original__2d134a53f177\.wav$/,
    )
  })

  test.each<[string, Record<string, [bytes: number, minutesOld: number, stays: boolean]>]>([
    [
      'old temporary files, anywhere',
      {
        'a.tmp.wav': [1, 29, true],
        'deep/b.TMP.WAV': [1, 30, false],
        '.partial-1.wav': [1, 30, false],
        'media-1-v1.wav': [500, 99 * DAY, true],
      },
    ],
    ['what lay idle for 14 days', { 'derived/a.wav': [1, 14 * DAY, false], 'derived/b.wav': [1, 13 * DAY, true] }],
    [
      'the least recently used, until the rest fits',
      {
        'derived/a.wav': [50, 31, true],
        'derived/b.wav': [50, 33, false],
        'derived/c.wav': [50, 32, true],
        'derived/d.sep.wav': [500, 1, true],
      },
    ],
    [
      'an oversized file, but not while it is fresh',
      { 'derived/a.wav': [500, 1, true], 'derived/b.wav': [500, 31, false] },
    ],
  ])('maintenance removes %s', async (_case, files) => {
    const { cacheDir, manager } = newCache()
    const rows = Object.entries(files)
    // In the third case a, b and c take 150 of 100 bytes. Dropping b, idle for 33 minutes, leaves
    // exactly 100, so c stays. The 500 bytes of the temporary d.sep.wav are not counted, or a and
    // c would have to go as well.
    const paths = rows.map(([name, [bytes, minutesOld]]) => put(join(cacheDir, name), bytes, minutesOld))
    await manager.maintainNow()
    expect(paths.map(existsSync)).toEqual(rows.map(([, [, , stays]]) => stays))
  })

  test('maintenance spares what was just used or is still being read, and comes by itself after a delay', async () => {
    const { cacheDir, manager } = newCache()
    const old = (name: string) => put(join(cacheDir, 'derived', name), 1, 20 * DAY)
    await manager.touchDerivedCache(old('used.wav'))
    // The function that ends the hold is ignored, so the file stays in use for the whole test.
    manager.keep(old('busy.input.wav'))
    old('idle.wav')
    // Only the timeout functions are faked; dates must stay real, as the files' ages are measured
    // against them.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    manager.scheduleMaintenance()
    // A second request while one is waiting must not start another timer.
    manager.scheduleMaintenance()
    expect(vi.getTimerCount()).toBe(1)
    vi.advanceTimersByTime(5000)
    vi.useRealTimers()
    // Nothing here returns the promise of the run that the timer started, so the folder is polled
    // until idle.wav has gone.
    await expect.poll(() => readdirSync(join(cacheDir, 'derived'))).toEqual(['busy.input.wav', 'used.wav'])
  })
})

describe('sound that was converted for the engines', () => {
  const { cacheDir } = CONFIG.dirs
  // The name decides the owner: `watch-5-v2` belongs to watch task 5, `media-5-v2` to note 5.
  const copyOf = (name: string, bytes = 1, minutesOld = 0) => put(join(cacheDir, `${name}.wav`), bytes, minutesOld)
  const watched = (filePath: string) =>
    watchTaskDb.create({ watchConfigId: 0, filePath, fileName: 'talk.mp3', fileHash: '' }).id

  beforeAll(runMigrations)
  // Tests here compare the whole folder, so one leftover file would fail the next test.
  beforeEach(() => {
    rmSync(cacheDir, { recursive: true, force: true })
    mkdirSync(cacheDir, { recursive: true })
  })

  test('goes when it lay idle or takes too much room, never when it is all that is left of a recording', async () => {
    const source = put(join(newFolder(), 'talk.mp3'))
    const manager = new AudioCacheManager({ maxBytes: 100 })
    // Two tasks share a source that exists, so their copies can be made again; the third task's
    // source does not exist.
    const [used, idle, gone] = [source, source, '/gone.mp3'].map(watched)
    const [note, silent] = [source, '/gone.mp3'].map((filePath) => seedMedia({ filePath }).id)
    const stays = [
      copyOf(`watch-${used}-v2`, 60, 13 * DAY),
      copyOf(`watch-${gone}-v1`, 500, 99 * DAY),
      copyOf(`media-${silent}-v1`, 500, 99 * DAY),
      copyOf('media-999-v2', 1, 20),
    ]
    copyOf(`watch-${idle}-v2`, 1, 15 * DAY)
    // Together with the copy of `used` this makes 120 of 100 bytes. It is one minute older, so it
    // goes and the other stays. The two copies of 500 bytes are the only sound left and do not
    // count.
    copyOf(`media-${note}-v2`, 60, 13 * DAY + 1)
    // No note has this number, nor 999. Such an orphan goes after 31 minutes but is spared at 20.
    copyOf('media-998-v2', 1, 31)
    await manager.maintainNow()
    expect(listWavs()).toEqual(stays.sort())
  })

  test('of a recording that has gone, it is a cache once the words of the watched file or link are stored', async () => {
    const watchedAs = (status: WatchTaskStatus) => {
      const id = watched('/gone.mp3')
      watchTaskDb.update(id, { status })
      return copyOf(`watch-${id}-v2`, 1, 15 * DAY)
    }
    const linkedAs = async (status: LinkTranscriptionTaskStatus) => {
      const id = randomUUID()
      await DB.insert(linkTranscriptionTaskSchema).values({ id, url: '', downloadedFilePath: '/gone.mp4', status })
      return copyOf(`link-transcription-${id}-v2`, 1, 15 * DAY)
    }
    const stays = [watchedAs(WatchTaskStatus.Failed), await linkedAs(LinkTranscriptionTaskStatus.Error)]
    const ofNote = watchedAs(WatchTaskStatus.Completed)
    // The note names this copy as its own sound, which outweighs the completed task.
    seedMedia({ filePath: '/gone.mp3', wavFilePath: ofNote })
    watchedAs(WatchTaskStatus.Completed)
    await linkedAs(LinkTranscriptionTaskStatus.Completed)
    await new AudioCacheManager().maintainNow()
    expect(listWavs()).toEqual([...stays, ofNote].sort())
  })

  test('stays when another recording has taken the name of its own', async () => {
    const source = put(join(newFolder(), 'REC001.wav'), 1000)
    const { id } = seedMedia({ filePath: source })
    updateMediaRow(id, { heardFile: await readMarks(source) })
    const copy = copyOf(`media-${id}-v2`, 1, 99 * DAY)
    // The path exists again, but 900 bytes do not match the marks of the 1,000 that were heard.
    // The copy is thus the only sound left, and 99 idle days do not matter.
    put(source, 900)
    await new AudioCacheManager().maintainNow()
    expect(listWavs()).toEqual([copy])
  })

  test('goes with its recording, and so does what was cleaned', async () => {
    const { id } = seedMedia({ filePath: '/gone.mp3' })
    // The second number merely begins with the first, as 70 does with 7, so owners must be
    // compared by the whole number.
    const [copy, other] = [copyOf(`media-${id}-v2`), copyOf(`media-${id}0-v2`)]
    const voices = put(await getDerivedAudioCachePath(copy, { vocalSeparation: true }))
    // This name depends on the size and date of the voices, so that file has to be written first.
    put(await getDerivedAudioCachePath(voices, { fileAudioDenoise: 'strong' }))
    await mediaAction.remove(id)
    expect(listWavs()).toEqual([other])
  })

  test('emptying the cache leaves what is in use or cannot be made again', async () => {
    const source = put(join(newFolder(), 'talk.mp3'))
    const stays = [copyOf(`watch-${watched('/gone.mp3')}-v2`), put(await getDerivedAudioCachePath(source))]
    // Held through the shared manager, which outlives this test, so the hold is released at the
    // end.
    const letGo = audioCacheManager.keep(stays[1]!)
    put(await getDerivedAudioCachePath('/other.wav'))
    copyOf(`watch-${watched(source)}-v2`)
    expect(await cacheAction.clearCacheDirectory(cacheDir)).toEqual({ success: true, filesDeleted: 1 })
    expect(listWavs()).toEqual(stays.sort())
    letGo()
  })

  // Takes in subfolders and files of any extension, so stray temporary files show up too. Being a
  // `const` below the tests is fine, as they run after the whole block has been evaluated.
  const listWavs = () =>
    readdirSync(cacheDir, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map((entry) => join(entry.parentPath, entry.name))
      .sort()
})

describe('the cache folder of the settings', () => {
  async function choose(folder: string): Promise<void> {
    pathAccess.remember([folder], 'open')
    expect(await cacheAction.validateDirectory(folder)).toEqual({ valid: true })
    await cacheAction.ensureCacheDirectory(folder)
  }

  test('a chosen folder is measured, and keeps all that lies in it', async () => {
    const folder = newFolder()
    const files = [put(join(folder, 'talk.m4a'), 3), put(join(folder, 'photos', 'one.jpg'), 4)]
    await choose(folder)
    expect(await cacheAction.getCacheSize(folder)).toBe(7)
    // In a chosen folder, finding nothing of the cache's own is a success, not an error.
    expect(await cacheAction.clearCacheDirectory(folder)).toEqual({ success: true, filesDeleted: 0 })
    expect(files.map(existsSync)).toEqual([true, true])
  })

  test('the fixed cache is emptied, unless the models were put there', async () => {
    const { cacheDir } = CONFIG.dirs
    const file = put(join(cacheDir, 'file'))
    configStore.setValue('modelSaveLocation', join(cacheDir, 'models'))
    // With the models inside, the whole request is refused rather than carried out in part.
    expect(await cacheAction.clearCacheDirectory(cacheDir)).toMatchObject({ success: false })
    expect(existsSync(file)).toBe(true)
    // Called without a value, so that the setting no longer points into the cache.
    configStore.setValue('modelSaveLocation')
    expect(await cacheAction.clearCacheDirectory(cacheDir)).toMatchObject({ success: true })
    expect(existsSync(file)).toBe(false)
  })

  test('a file is no folder', async () => {
    const file = put(join(CONFIG.dirs.cacheDir, 'file'))
    expect(await cacheAction.validateDirectory(file)).toEqual({
      valid: false,
      error: 'settings.general.cacheNotAFolder',
    })
    // Validation answers with a message key, while creating the folder throws.
    await expect(cacheAction.ensureCacheDirectory(file)).rejects.toThrow('Failed to create cache directory')
  })
})
