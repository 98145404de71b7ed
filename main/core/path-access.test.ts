/*
 * Checks which rights `PathAccess` grants, against real folders, links, settings and database rows
 * that are laid out once before the tests. The tests share one settings store and one
 * `pathAccess`, which hears of the user's choices through the `paths-chosen` event. Their order
 * counts: later ones move the model folder and pick wider folders, which would give paths of the
 * big table other rights.
 */
import { mkdirSync, realpathSync, symlinkSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { app } from '@platform/testing'
import { I18nKey } from '@shared/i18n/keys'
import { AudioFileType } from '@shared/types/enums'
import { beforeAll, expect, test, vi } from 'vitest'
import { CONFIG } from './config'
import { configStore } from './config-store'
import { DB } from './database/db'
import { runMigrations } from './database/migrate'
import { mediaSchema } from './database/schema/library'
import { linkTranscriptionTaskSchema } from './database/schema/link'
import { PathAccess, pathAccess } from './path-access'

vi.mock('@platform', () => import('@platform/testing'))

// Written without `join`, which would take the ".." out.
const at = (path: string) => `${dirname(CONFIG.dirs.appDir)}/${path}`

/**
 * Names the granted rights in the order of the object below, so one string shows a right too many
 * as well as one too few. Empty means that all five were refused.
 */
function rightsOf(access: PathAccess, path: unknown): string {
  const rights = {
    read: access.canRead(path),
    write: access.canWrite(path),
    remove: access.canRemove(path),
    folder: access.canUseFolder(path),
    see: access.canSee(path),
  }
  return Object.entries(rights)
    .flatMap(([right, isGranted]) => (isGranted ? right : []))
    .join(' ')
}

beforeAll(async () => {
  for (const folder of ['data/caches', 'home', 'private/deep', 'picked', 'dropped', 'talks/100%', 'models']) {
    mkdirSync(at(folder), { recursive: true })
  }
  writeFileSync(at('private/key'), 'secret')
  symlinkSync(at('private'), at('data/caches/out'))
  // On paper `data/caches/deep/../key` is a file in the caches, on disk it is `private/key`.
  // `locate` refuses a path whose two readings differ.
  symlinkSync(at('private/deep'), at('data/caches/deep'))
  symlinkSync('../../private/new', at('data/caches/dangling'))
  // A link to itself: `realLocation` gives up beyond 40 links, and a path without a real place
  // gets no rights.
  symlinkSync('circle', at('data/caches/circle'))
  symlinkSync(at('private/key'), at('home/trap.txt'))
  CONFIG.dirs.homeDir = at('home')
  configStore.setModelSaveLocation(at('models'))

  await runMigrations()
  const media = { name: 'talk', fileType: AudioFileType.File }
  await DB.insert(mediaSchema).values([
    { ...media, filePath: at('talks/100%/a.mp3'), wavFilePath: at('elsewhere/a.wav') },
    { ...media, filePath: at('old/removed.mp3'), deleted: true },
  ])
  await DB.insert(linkTranscriptionTaskSchema).values({ url: 'https://a.test', downloadedFilePath: at('net/b.mp4') })
  // Only `picked` exists as a folder, so it goes into the settings. `loose/picked.mp3` exists
  // nowhere and is remembered as that single path.
  app.emit('paths-chosen', [at('picked'), at('loose/picked.mp3')], 'open')
  app.emit('paths-chosen', [at('dropped')], 'drop')
  app.emit('paths-chosen', [at('loose/saved.zip')], 'save')
})

// Some neighbours differ in one thing: `data/caches` is a working folder itself and lacks
// `remove`, which a file in it has; `picked/a.srt` has an export's extension and may be written,
// `picked/run.sh` may not.
test.each([
  ['data/caches/new/a.wav', 'read write remove folder see'],
  ['data/caches', 'read write folder see'],
  ['models/tiny.bin', 'read write remove folder see'],
  ['models/onnx/opus-mt-en-de/config.json', 'read write remove folder see'],
  ['models/diary/monday.odt', 'read folder see'],
  ['data/config.json', ''],
  ['data/config.json.damaged-1', ''],
  ['data/credentials.unreadable-1.txt', ''],
  ['data/media-note.db', ''],
  ['models/.profile', ''],
  ['picked/.ssh/key', ''],
  ['dropped/inner/.env', ''],
  ['data/bin/ffmpeg/ffmpeg', 'read see'],
  ['data-of-others/a.wav', ''],
  ['private/key', ''],
  ['data/caches/../../private/key', ''],
  ['private/../data/logs/a.log', 'read see'],
  ['data/caches/out/key', ''],
  ['data/caches/out/new/file', ''],
  ['data/caches/deep/../key', ''],
  ['data/caches/dangling', ''],
  ['data/caches/circle', ''],
  ['loose/picked.mp3', 'read see'],
  ['loose/other.mp3', ''],
  ['loose/saved.zip', 'read write see'],
  ['dropped/inner/a.mp3', 'read see'],
  ['picked', 'read folder see'],
  ['picked/a.srt', 'read write folder see'],
  ['picked/run.sh', 'read folder see'],
  ['talks/100%/a.mp3', 'read see'],
  ['elsewhere/a.wav', 'read see'],
  ['net/b.mp4', 'read see'],
  ['old/removed.mp3', ''],
  ['old/removed.srt', ''],
  ['talks/100%/a.SRT', 'write see'],
  ['talks/100%/b.mp3', ''],
  ['talks/100%', 'see'],
  ['talks/a.srt', ''],
  ['home/notes.md', 'write see'],
  ['home/.profile', ''],
  ['home/.tool.json', ''],
  ['home/.config/settings.json', ''],
  ['home/trap.txt', ''],
])('%s: %s', (path, rights) => {
  expect(rightsOf(pathAccess, at(path))).toBe(rights)
})

// An array that holds one path would turn into that path as text, so the type is checked first.
// Without the check for NUL, `realLocation` would take the failing call for a missing file and
// place the name in the caches.
test.each([[''], ['data/caches/a.wav'], [undefined], [['/']], [at('data/caches/a\0.wav')]])('%j is no path', (path) => {
  expect(rightsOf(pathAccess, path)).toBe('')
  expect(() => pathAccess.assertReadable(path)).toThrow(I18nKey.error.pathNotAllowed)
})

// A new instance begins with empty sets, as after a start; `picked` comes back from the
// `pickedFolders` setting.
test('after a restart only picked folders are still known', () => {
  const rights = ['picked/a.srt', 'dropped/a.mp3', 'loose/picked.mp3'].map((path) =>
    rightsOf(new PathAccess(), at(path)),
  )
  expect(rights).toEqual(['read write folder see', '', ''])
})

test('a model folder around the data folder opens neither programs nor database to changes', () => {
  // The parent of the data folder now counts as a model folder. The refusal comes from
  // `isProtected`, which is asked before the working folders are.
  configStore.setModelSaveLocation(at(''))
  for (const path of [CONFIG.dirs.appDir, CONFIG.database.dbPath, join(CONFIG.dirs.binDir, 'ffmpeg')]) {
    expect([pathAccess.canWrite(path), pathAccess.canRemove(path)]).toEqual([false, false])
  }
  configStore.setModelSaveLocation(at('models'))
})

test('no choice of the user opens the keys, the browser data or the journal of the database', () => {
  const secrets = ['secret.key', 'browser/Default/Cookies', 'data/config.json', 'data/media-note.db-journal'].map(at)
  const access = new PathAccess()
  access.remember([at(''), ...secrets], 'open')
  configStore.setModelSaveLocation(at(''))
  expect(secrets.map((path) => rightsOf(access, path))).toEqual(['', '', '', ''])
})

test('a disk, which may hang, is asked only for whoever wants something of it', () => {
  app.emit('paths-chosen', ['/dev/shm'], 'open')
  configStore.setModelSaveLocation('/dev/shm')
  // Set only now, because remembering `/dev/shm` above has to resolve it. The last read below
  // resolves it too, and so comes after the check of the calls.
  const ask = vi.spyOn(realpathSync, 'native')
  expect(pathAccess.canRead('/nowhere/talk.mp3')).toBe(false)
  expect(pathAccess.canKeepFolder('/dev/shm')).toBe(true)
  expect(ask.mock.calls.flat()).not.toContain('/dev/shm')
  expect(pathAccess.canRead('/dev/shm/talk.mp3')).toBe(true)
})
