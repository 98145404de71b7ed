/*
 * Checks how followMovedFolders() adapts settings, notes and CONFIG.moves after the data folder
 * has come from another home folder. A test sets up the earlier state with copyOf(), creates film
 * files where they matter, runs the function and reads back the config store and the database.
 * Database, config store and data folder are shared by all tests, so copyOf() has to reset what it
 * relies on.
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { type ConfigValues, configStore } from '@main/core/config-store'
import { sqlite } from '@main/core/database/db'
import { runMigrations } from '@main/core/database/migrate'
import { mayHang } from '@main/core/disk-turns'
import { movedPath } from '@shared/utils/moved-path'
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { followMovedFolders } from './moved-folders'

vi.mock('@platform', () => import('@platform/testing'))
// Keeps the real functions but makes them mockable, so that one test can declare a path as
// hanging.
vi.mock('@main/core/disk-turns', { spy: true })

const { appDir: data } = CONFIG.dirs
const [home, old, disk] = ['new', 'old', 'disk'].map((name) => join(data, name)) as [string, string, string]
const oldData = join(old, '.config', 'quillmere', 'data')
/**
 * One film in the old home, one outside it, and one in a folder whose name merely begins like the
 * old home ("older" beside "old"), which must not be taken for a part of it.
 */
const FILMS = [join(old, 'Videos', 'a.mp4'), join(disk, 'b.mp4'), `${old}er/c.mp4`]

/** As a version before left it, which kept no list of places. */
function copyOf(settings: Partial<ConfigValues>, { hasNotes = true } = {}) {
  // Cleared before the settings are applied, so that a test can still pass either list itself.
  for (const key of ['places', 'pickedFolders'] as const) configStore.setValue(key)
  // The casts only satisfy the type checker; lists go through here as well as strings.
  for (const [key, value] of Object.entries(settings)) configStore.setValue(key as 'modelSaveLocation', value as string)
  sqlite.exec('delete from media')
  const add = sqlite.prepare(
    "insert into media (id, name, file_path, wav_file_path, file_type, created_at, updated_at) values (?, 'a', ?, ?, 'File', 'then', 'then')",
  )
  // The index serves as id, so the rows of notes() line up with FILMS and copies.
  if (hasNotes) FILMS.forEach((film, id) => void add.run(id, film, join(oldData, 'caches', `media-${id}-v3.wav`)))
}
function film(path: string, content = 'film') {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, content)
}
/**
 * The time of change is read too, to show that adapting a path leaves it at "then".
 */
const notes = () => sqlite.prepare('select file_path, wav_file_path, updated_at from media order by id').raw().all()
const copies = FILMS.map((_film, id) => join(data, 'caches', `media-${id}-v3.wav`))

beforeAll(runMigrations)
beforeEach(() => {
  vi.stubEnv('XDG_CONFIG_HOME', join(home, '.config'))
  Object.assign(CONFIG.dirs, { homeDir: home, audioLocation: join(home, 'Musik', 'Quillmere') })
  // Whether the old home still exists influences the result, so a test that needs it creates its
  // files after this point.
  rmSync(old, { recursive: true, force: true })
})

test('on a new computer with another account name, models, notes and chosen folders are found', () => {
  copyOf({ modelSaveLocation: join(oldData, 'models'), pickedFolders: [join(old, 'Videos'), disk] })
  const watched = join(old, 'Watched', 'a.wav')
  // The first task uses the watched file itself as its sound, the second a converted one in the
  // old caches folder.
  for (const sound of [watched, join(oldData, 'caches', 'watch-2-v3.wav')]) {
    const columns = 'created_at, updated_at, watch_config_id, file_path, file_name, file_hash, wav_file_path'
    sqlite.prepare(`insert into watch_task (${columns}) values ('', '', 1, ?, 'a', 'a', ?)`).run(watched, sound)
  }
  // Only this film exists in the new home, so only its note is expected to change its path; the
  // other two keep theirs.
  film(join(home, 'Videos', 'a.mp4'))
  followMovedFolders()
  const heard = sqlite.prepare('select file_path, wav_file_path from watch_task order by id').raw().all()
  // The watched file was not created in the new home, so its path stays, while the sound in the
  // caches folder follows the data.
  expect(heard).toEqual([
    [watched, watched],
    [watched, join(data, 'caches', 'watch-2-v3.wav')],
  ])
  expect(configStore.getModelSaveLocation()).toBe(CONFIG.dirs.modelLocation)
  expect(configStore.getValue('pickedFolders')).toEqual([join(home, 'Videos'), disk])
  const films = [join(home, 'Videos', 'a.mp4'), FILMS[1], FILMS[2]]
  expect(notes()).toEqual(films.map((film, id) => [film, copies[id], 'then']))

  // Pages bring their own settings along, at whichever start they save them.
  followMovedFolders()
  // The notes carry their new paths by now, yet the old places must still be known after this
  // second run.
  expect(movedPath(join(old, 'Musik', 'Quillmere'), CONFIG.moves)).toBe(CONFIG.dirs.audioLocation)
  expect(movedPath(join(oldData, 'caches'), CONFIG.moves)).toBe(join(data, 'caches'))
})

test('a copy beside the original uses its own models and sound, and its own films once these were copied too', () => {
  const copy = join(home, 'Videos', 'a.mp4')
  film(FILMS[0] ?? '')
  // Same place below the new home but other content, so it must not pass for a copy of the
  // original, which is still there.
  film(copy, 'another film')
  copyOf({ modelSaveLocation: join(oldData, 'models') })
  followMovedFolders()
  expect(configStore.getModelSaveLocation()).toBe(CONFIG.dirs.modelLocation)
  expect(notes()).toEqual(FILMS.map((path, id) => [path, copies[id], 'then']))

  // Now both files hold the same content, and the note moves over to the copy.
  film(copy)
  followMovedFolders()
  expect(notes()[0]).toEqual([copy, copies[0], 'then'])
})

test('paths that have gained slashes at many starts are whole again after one', () => {
  copyOf({ places: [{ data, home: `${home}/` }], pickedFolders: [`${home}////Videos`] })
  // Gives all three notes the same path, hence the same film three times below, each with its own
  // sound.
  sqlite.prepare('update media set file_path = ?').run(`${home}////Videos/a.mp4`)
  followMovedFolders()
  expect(configStore.getValue('pickedFolders')).toEqual([join(home, 'Videos')])
  expect(notes()).toEqual(copies.map((copy) => [join(home, 'Videos', 'a.mp4'), copy, 'then']))
})

test('an earlier home folder on a disk that may hang is not asked whether it is still there', () => {
  vi.mocked(mayHang).mockImplementation((path) => path.startsWith(old))
  // Without this, the tests that follow would still see the old home as a disk that may hang.
  onTestFinished(() => void vi.mocked(mayHang).mockRestore())
  copyOf({})
  followMovedFolders()
  // The path comes back unchanged, so no move away from the old home was recorded.
  expect(movedPath(FILMS[0] ?? '', CONFIG.moves)).toBe(FILMS[0])
})

test.each([
  ['never picked, it was the usual one', [], CONFIG.dirs.modelLocation],
  ['picked by the user, it stays', [join(disk, 'data', 'models')], join(disk, 'data', 'models')],
])('without notes, a model folder elsewhere: %s', (_case, pickedFolders, expected) => {
  // Both cases have the same model folder and no notes; only the list of picked folders decides
  // whether it is kept.
  copyOf({ modelSaveLocation: join(disk, 'data', 'models'), pickedFolders }, { hasNotes: false })
  followMovedFolders()
  expect(configStore.getModelSaveLocation()).toBe(expected)
})
