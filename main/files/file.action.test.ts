/*
 * Runs the file actions on real temporary folders and checks which paths they accept, how media
 * and models are recognised, and how models are imported, deleted and moved. Before each test the
 * model folder, a folder picked by the user and one that was not picked are created, and
 * afterwards they are removed. The file system and copy modules are wrapped as spies: their real
 * code runs until a test replaces a call to imitate a full disk or files of another owner. Tests
 * that change ownership run only as root.
 */
import { createHash } from 'node:crypto'
import { existsSync, lchownSync, renameSync, symlinkSync } from 'node:fs'
import * as fs from 'node:fs/promises'
import { chmod, chown, lchown, mkdir, mkdtemp, readdir, readFile, rm, stat, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { isAnswering } from '@main/core/disk-turns'
import { pathAccess } from '@main/core/path-access'
import { dialog, windows } from '@platform/testing'
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { checkedCopy } from '../models/folder/checked-copy'
import { readModelLock } from '../models/folder/lock-file'
import { modelUse } from '../models/model-use'
import { fileAction } from './file.action'

// The actions and this test then share the same `dialog` and `windows`, so an answer queued here
// reaches the code under test.
vi.mock('@platform', () => import('@platform/testing'))
// `spy: true` keeps the real implementations and lets a test replace single calls.
vi.mock('node:fs/promises', { spy: true })
vi.mock('@main/core/disk-turns', { spy: true })
vi.mock('../models/folder/checked-copy', { spy: true })

const models = CONFIG.dirs.modelLocation
const TRANSDUCER = ['encoder.int8.onnx', 'decoder.onnx', 'joiner.int8.onnx', 'tokens.txt']
/** The shortest that can be a whole one: no words, no weights. */
const MODEL = 'lmgg'.padEnd(60, '\0')
/**
 * Gives paths in the form that `fill` takes: inside('a', ['x', 'y']) is ['a/x', 'a/y'].
 */
const inside = (folder: string, names: string[]) => names.map((name) => `${folder}/${name}`)

/** Outside the application's folders: `picked` was chosen by the user, `foreign` was not. */
let outside: string
let picked: string
let foreign: string

/** Each file holds its own name. */
async function fill(folder: string, ...names: string[]) {
  for (const name of names) {
    await mkdir(dirname(join(folder, name)), { recursive: true })
    await writeFile(join(folder, name), name)
  }
}

beforeEach(async () => {
  outside = await mkdtemp(join(tmpdir(), 'quillmere-files-'))
  picked = join(outside, 'picked')
  foreign = join(outside, 'foreign')
  await Promise.all([models, picked, foreign].map((folder) => mkdir(folder, { recursive: true })))
  pathAccess.remember([picked], 'open')
})
// A successful move stores a new model folder, which would otherwise carry over into the next
// test.
afterEach(() => configStore.setModelSaveLocation())
afterEach(() => Promise.all([models, outside].map((folder) => rm(folder, { recursive: true, force: true }))))

describe('files', () => {
  test('a page reaches nothing that the user did not choose, and deletes nothing that the user merely chose', async () => {
    await fill(foreign, 'tiny.bin')
    await fill(picked, 'talk.mp3')
    await fill(models, 'base.bin')
    const secret = join(foreign, 'tiny.bin')
    // Each call has to reject its promise rather than throw at once, or the array would never be
    // completed.
    const attempts = [
      fileAction.readText(secret),
      fileAction.hashFile(secret),
      fileAction.getFileSize(secret),
      fileAction.getFileContentFingerprint(secret),
      fileAction.writeTextFile(secret, ''),
      fileAction.saveBufferFile(secret, new Uint8Array()),
      fileAction.mkdir(join(foreign, 'new')),
      fileAction.moveFile(secret, join(models, 'tiny.bin')),
      fileAction.moveFile(join(models, 'base.bin'), secret),
      fileAction.scanFolder(foreign),
      fileAction.readModelFolder(foreign),
      fileAction.rescanModelFolder(foreign),
      fileAction.importWhisperModel(secret, models),
      fileAction.moveFolderFilesToNewLocation(foreign, models),
      fileAction.moveFolderFilesToNewLocation(models, foreign),
      fileAction.cleanupLegacyModels(picked),
    ]
    await Promise.all(attempts.map((attempt) => expect(attempt).rejects.toThrow('error.pathNotAllowed')))
    // A question about existence is answered instead of refused: the foreign file is reported as
    // absent although it is there. The path asked twice yields one key.
    expect(await fileAction.existsBatch([secret, models, models])).toEqual({ [secret]: false, [models]: true })
    // Here a refusal is the value false, not an error. It covers the foreign file, the file that
    // was merely picked, and the model folder itself.
    for (const path of [secret, join(picked, 'talk.mp3'), models]) expect(await fileAction.remove(path)).toBe(false)
    expect(await readFile(secret, 'utf8')).toBe('tiny.bin')
  })

  test('writes, moves and removes in its own folders', async () => {
    const [first, second] = [join(models, 'a.txt'), join(models, 'deep', 'b.txt')]
    await fileAction.writeTextFile(first, 'Grüße')
    await fileAction.moveFile(first, second)
    expect(await fileAction.readText(second)).toBe('Grüße')
    // The move has emptied the first path, so there is nothing to remove and the answer is false.
    // The folder of the second goes together with its contents.
    expect([await fileAction.remove(first), await fileAction.remove(dirname(second))]).toEqual([false, true])
  })

  test.each([0, 3, 10_000, 20_000])('the fingerprint of %i bytes covers size, head and tail, once', async (size) => {
    const bytes = Buffer.from(Array.from({ length: size }, (_, index) => index % 251))
    await writeFile(join(picked, 'clip'), bytes)
    // Up to 16,384 bytes the whole file is hashed, beyond that the first and last 8192. At 10,000
    // bytes two such samples would overlap by 6384 bytes, which must not be counted twice; at
    // 20,000 the 3616 bytes in the middle are left out.
    const sample = size <= 16_384 ? bytes : Buffer.concat([bytes.subarray(0, 8192), bytes.subarray(-8192)])
    const expected = createHash('sha256').update(`size:${size}`).update(sample).digest('hex')
    expect(await fileAction.getFileContentFingerprint(join(picked, 'clip'))).toBe(expected)
  })

  test('a scan finds media files, as deep and as hidden as asked', async () => {
    await fill(picked, 'Clip.MP4', '.hidden.mp3', 'notes.txt', 'deep/talk.wav')
    // A link that leads nowhere has a media extension too, yet it must not appear in either
    // listing.
    await symlink('nowhere', join(picked, 'gone.mp3'))
    // Successes become sorted names and failures their message, so one helper serves both kinds of
    // expectation.
    const scan = async (folder: string, options = {}) => {
      const answer = await fileAction.scanFolder(join(picked, folder), options)
      return answer.type === 'success' ? answer.value.map(({ name }) => name).sort() : answer.message
    }
    expect(await scan('')).toEqual(['Clip.MP4'])
    expect(await scan('', { recursive: true, includeHidden: true })).toEqual(['.hidden.mp3', 'Clip.MP4', 'talk.wav'])
    expect(await scan('Clip.MP4')).toBe('watch.fsErrors.pathNotFolder')
    expect(await scan('missing')).toBe('watch.fsErrors.folderNotFound')
  })

  test('the open dialog needs a window with the focus', async () => {
    // The first call must return before it shows a dialog, otherwise it would use up this answer
    // and leave none for the second.
    dialog.showOpenDialog.mockResolvedValueOnce({ canceled: false, filePaths: [picked] })
    expect(await fileAction.selectFiles()).toBeUndefined()
    windows.create().focus()
    expect(await fileAction.selectFiles({ directory: true, multiple: true })).toEqual([picked])
    expect(dialog.showOpenDialog.mock.lastCall?.[0].properties).toEqual(['openDirectory', 'multiSelections'])
    expect(await fileAction.selectFiles()).toBeUndefined()
  })
})

describe('the model folder', () => {
  test('counts only models that an engine could load', async () => {
    // Whole models are mixed with near misses. The `zh` folder lacks tokens.txt,
    // `base-encoder.mlmodelc` has no base.bin beside it, and `constructor` is a name that plain
    // objects inherit, so a lookup by file name must not take it for a model.
    await fill(
      models,
      ...['tiny.bin', 'tiny-encoder.mlmodelc/x', 'base-encoder.mlmodelc/x', 'base.bin.part', 'constructor'],
      ...inside('en-zipformer-onnx', TRANSDUCER),
      ...inside('zh-zipformer-onnx', TRANSDUCER.slice(0, -1)),
      ...inside('parakeet-tdt-0.6b-v3-int8-onnx', TRANSDUCER),
      ...inside('qwen3-asr', ['conv_frontend.onnx', 'encoder.onnx', 'decoder.onnx', 'tokenizer.json']),
      ...inside('cohere-transcribe-multilingual', ['encoder.int8.onnx', 'decoder.int8.onnx', 'tokens.txt']),
      ...['dtln-voice-enhance/model_1.onnx', 'dtln-voice-enhance/model_2.onnx'],
      'onnx/Xenova/opus-mt-de-en/onnx/encoder_model_quantized.onnx',
      'speaker-diarization/embedding-model.onnx',
    )
    // The name is that of a model, but there is no file behind the link, so Small must not be
    // listed.
    await symlink('nowhere', join(models, 'small.bin'))
    // The numbers under `unfinished` are bytes on disk. As each file holds its own name,
    // `base.bin.part` counts 13, and the single encoder file of the translation model counts the
    // 59 characters of its path.
    expect(await fileAction.readModelFolder(models)).toEqual({
      models: ['Tiny'],
      coremlModels: ['Tiny'],
      sherpaModels: [],
      sherpaOnnxModels: ['en-zipformer-onnx'],
      mlEngineAsrModels: ['parakeet'],
      isVocalSeparationModelDownloaded: false,
      isDtlnModelDownloaded: true,
      isSpeakerDiarizationModelDownloaded: false,
      isMissing: false,
      unfinished: { Base: 13, 'Xenova/opus-mt-de-en|q8': 59 },
    })
    expect(await fileAction.readModelFolder(join(models, 'missing'))).toMatchObject({ models: [], isMissing: true })
  })

  test('a disk that hangs is not asked in a way that would stop the whole application', async () => {
    const asked = vi.spyOn(pathAccess, 'canRead')
    onTestFinished(() => void asked.mockRestore())
    // Each of the two calls below uses up one `false`. The spy on `canRead` then shows that
    // neither went on to that check once the disk had failed to answer.
    vi.mocked(isAnswering).mockResolvedValueOnce(false).mockResolvedValueOnce(false)
    expect(await fileAction.exists(models)).toBe(false)
    await expect(fileAction.readModelFolder(models)).rejects.toThrow('modelFolderMissing')
    expect(asked).not.toHaveBeenCalled()
  })

  test('an import moves the file in, once, and records where it came from', async () => {
    await fill(picked, 'base.bin', 'holiday.bin', 'ggml-small.bin')
    // This lock file holds its own name, which is not JSON. The import has to get past it and
    // still record its entries.
    await fill(models, 'manifest.lock.json')
    for (const path of [join(picked, 'ggml-base.bin'), join(models, 'ggml-tiny.bin')]) await writeFile(path, MODEL)
    const importing = (folder: string, name: string) => fileAction.importWhisperModel(join(folder, name), models)

    expect(await importing(picked, 'ggml-base.bin')).toMatchObject({
      value: { model: 'Base', appFileName: 'base.bin' },
    })
    expect(await importing(models, 'ggml-tiny.bin')).toMatchObject({ value: { model: 'Tiny' } })
    // By now the model folder has a base.bin, holiday.bin matches no model, and small.bin does not
    // exist in the picked folder.
    for (const name of ['base.bin', 'holiday.bin', 'small.bin'])
      expect((await importing(picked, name)).type).toBe('error')
    // The first sample has the wrong content, the second is 59 bytes long, one less than the
    // shortest whole model.
    for (const unusable of ['<html>', MODEL.slice(0, -1)]) {
      await writeFile(join(picked, 'ggml-small.bin'), unusable)
      expect(await importing(picked, 'ggml-small.bin')).toEqual({ type: 'error', message: 'download.import.notAModel' })
    }

    // The import took ggml-base.bin out of the picked folder. ggml-tiny.bin already lay in the
    // model folder and stays there beside its new name, tiny.bin.
    expect(await readdir(picked)).toEqual(['base.bin', 'ggml-small.bin', 'holiday.bin'])
    expect(await readdir(models)).toEqual(['base.bin', 'ggml-tiny.bin', 'manifest.lock.json', 'tiny.bin'])
    expect(await readFile(join(models, 'base.bin'), 'utf8')).toBe(MODEL)
    expect(await readModelLock(models)).toMatchObject([
      { modelId: 'Base', sourceKind: 'official', sourceUrl: expect.stringMatching(/ggml-base\.bin$/) },
      { modelId: 'Tiny' },
    ])
  })

  // Giving a file to another owner needs root. Windows has no `getuid`, so the optional call
  // yields undefined there and the test is skipped.
  test.runIf(process.getuid?.() === 0).each([
    ["the user's own", 0, true],
    ["a colleague's", 4321, false],
  ])('an import of %s file spares copying, or not', async (_whose, owner, isShared) => {
    const source = join(picked, 'base.bin')
    await writeFile(source, MODEL)
    await chown(source, owner, owner)
    // An unchanged inode shows that the import reused the file instead of copying its data. A
    // colleague's file needs a new inode, because a shared one would keep its owner, who could go
    // on changing the model.
    const { ino } = await stat(source)
    await fileAction.importWhisperModel(source, models)
    expect((await stat(join(models, 'base.bin'))).ino === ino).toBe(isShared)
  })

  test('no import and move of the folder overlap, and a full disk is named in words', async () => {
    for (const name of ['base.bin', 'small.bin']) await writeFile(join(picked, name), MODEL)
    await fill(models, 'tiny.bin')
    const importing = (name: string) => fileAction.importWhisperModel(join(picked, name), models)
    const expectRefusedMove = () =>
      expect(fileAction.moveFolderFilesToNewLocation(models, join(picked, 'new'))).rejects.toThrow('modelPathInUse')

    // The move reaches this copy step, and a whole import runs in the middle of it. The import
    // succeeds, as the last line of the test finds base.bin, and so the move has to be refused.
    vi.mocked(checkedCopy).mockImplementationOnce(async () => void (await importing('base.bin')))
    await expectRefusedMove()
    // Now the other way round: a move is tried while an import is copying, and then the copy
    // itself fails. The error code must come back as a message key, and no part of small.bin may
    // stay behind.
    vi.mocked(checkedCopy).mockImplementationOnce(async () => {
      await expectRefusedMove()
      throw Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' })
    })
    expect(await importing('small.bin')).toEqual({ type: 'error', message: 'download.errors.insufficientSpace' })
    expect(await readdir(models)).toEqual(['base.bin', 'manifest.lock.json', 'tiny.bin'])
  })

  test.runIf(process.getuid?.() === 0)(
    'where others may write too, only models are moved and deleted, and by no link of theirs',
    async () => {
      const [diary, home, target] = ['diary', 'home', 'target'].map((name) => join(picked, name)) as [
        string,
        string,
        string,
      ]
      // The `zh` folder gets a diary.txt next to its config.json. Neither the deletion nor the
      // move below may take it, so it is still listed at the end.
      await fill(models, 'zh-zipformer-onnx/diary.txt', 'ko-zipformer-onnx/tokens.txt', 'en-zipformer-onnx/tokens.txt')
      await fill(models, 'zh-zipformer-onnx/config.json')
      await chmod(join(models, 'en-zipformer-onnx'), 0o700)
      await fill(diary, 'secret.txt')
      for (const folder of [home, target]) await mkdir(folder)
      // With mode 777 other users may add entries here, so a model's name alone does not show that
      // a folder is a model.
      await chmod(models, 0o777)
      for (const [place, path] of [
        [diary, join(models, 'ru-zipformer-onnx')],
        [home, join(target, 'ko-zipformer-onnx')],
      ] as const) {
        await symlink(place, path)
        // `lchown` changes the link itself and not what it points to, so the links belong to user
        // 4321 while the folders behind them keep their owner.
        await lchown(path, 4321, 4321)
      }

      await fileAction.deleteModel('zh-zipformer-onnx')
      await fileAction.moveFolderFilesToNewLocation(models, target)
      expect(await readdir(models)).toEqual(['ru-zipformer-onnx', 'zh-zipformer-onnx'])
      expect((await readdir(target, { recursive: true })).sort()).toEqual([
        'en-zipformer-onnx',
        'en-zipformer-onnx/tokens.txt',
        'ko-zipformer-onnx',
        'ko-zipformer-onnx/tokens.txt',
      ])
      // Neither link was followed: the `ko` model did not land in `home`, and the diary behind
      // `ru` kept its file.
      expect([await readdir(home), await readdir(diary)]).toEqual([[], ['secret.txt']])
      // The mask covers the rights of group and others. The folder was 700 before the move and
      // must not become readable to them by being created anew.
      expect((await stat(join(target, 'en-zipformer-onnx'))).mode & 0o077).toBe(0)
    },
  )

  test('a model is deleted by its id, whole, and not while it is in use', async () => {
    // `tiny.zh.bin` begins like Tiny but is a model of its own and must stay.
    // `qwen3-asr.zip.parts` has to go together with the model it belongs to.
    await fill(models, 'tiny.bin', 'tiny-encoder.mlmodelc/x', 'tiny.zh.bin', 'qwen3-asr/x', 'qwen3-asr.zip.parts/x')
    // While Tiny is held, it cannot be deleted and the folder cannot be moved, but another model
    // can still be deleted.
    await modelUse.during('Tiny', async () => {
      await expect(fileAction.deleteModel('Tiny')).rejects.toThrow('warning.modelInUse')
      await expect(fileAction.moveFolderFilesToNewLocation(models, picked)).rejects.toThrow('warning.modelPathInUse')
      await fileAction.deleteModel('qwen3-asr')
    })
    await fileAction.deleteModel('Tiny')
    // An id has to name a known model; joined to the folder as it is, `..` would lead to its
    // parent.
    await expect(fileAction.deleteModel('..')).rejects.toThrow('Unknown model')
    // The stored folder does not exist for this one call. The deletion must say so rather than
    // pass for done.
    vi.spyOn(configStore, 'getModelSaveLocation').mockReturnValueOnce(join(picked, 'unplugged'))
    await expect(fileAction.deleteModel('Tiny')).rejects.toThrow('warning.modelFolderMissing')
    expect(await readdir(models)).toEqual(['manifest.lock.json', 'tiny.zh.bin'])
    // The lock file also lists the model that is left, which came here without an import and
    // therefore has 'legacy-scan' as its source.
    expect(await readModelLock(models)).toMatchObject([{ modelId: 'TinyChinese', sourceUrl: 'legacy-scan' }])
  })

  test("a move takes our models and leaves the user's other files", async () => {
    await fill(picked, 'tiny.bin', 'qwen3-asr/x', 'onnx/en-de/model.onnx', 'taxes.pdf')
    await fill(models, 'onnx/en-fr/model.onnx')
    // Links back into the old folder look like copies that have already arrived.
    for (const name of ['tiny.bin', 'qwen3-asr']) await symlink(join(picked, name), join(models, name))
    await fileAction.moveFolderFilesToNewLocation(picked, models)
    expect(await readdir(picked)).toEqual(['taxes.pdf'])
    // Both sides had an `onnx` folder, and the contents are merged instead of one replacing the
    // other.
    expect(await readdir(join(models, 'onnx'))).toEqual(['en-de', 'en-fr'])
    // Links kept from before would now point at files that the move has removed, so reading them
    // would fail.
    for (const name of ['tiny.bin', 'qwen3-asr/x']) expect(await readFile(join(models, name), 'utf8')).toBe(name)

    const other = join(picked, 'other')
    await fileAction.moveFolderFilesToNewLocation(models, other)
    expect(configStore.getModelSaveLocation()).toBe(other)
    // The file that Finder leaves in a folder must not keep the emptied folder from being removed.
    await fill(other, '.DS_Store')
    // Only a folder that is there can be picked again.
    expect(existsSync(models)).toBe(true)
    await fileAction.moveFolderFilesToNewLocation(other, models)
    expect(existsSync(other)).toBe(false)
  })

  test('a move leaves the empty folder of a missing disk, which comes back there', async () => {
    // The emptied folder would otherwise be up for removal, as `other` is in the test above. Its
    // entry in this list has to keep it.
    configStore.setValue('watchedDisks', [picked])
    onTestFinished(() => configStore.setValue('watchedDisks'))
    await fileAction.moveFolderFilesToNewLocation(picked, models)
    expect(existsSync(picked)).toBe(true)
  })

  test("a folder that leaves each file to its owner takes and gives models, and keeps a colleague's", async () => {
    const theirs = ['manifest.lock.json', 'small.bin']
    await fill(picked, ...theirs, 'ggml-base.bin')
    await fill(models, 'tiny.bin')
    await writeFile(join(picked, 'ggml-base.bin'), MODEL)
    // The replacements below need the real functions; through the spied ones they would call
    // themselves without end.
    const { rename, unlink } = await vi.importActual<typeof fs>('node:fs/promises')
    // Imitates a folder where only the owner may replace or delete a file. The two names fail with
    // EPERM once they exist, while creating them in a folder that lacks them still works.
    const leaveToOwner = async (path: unknown) => {
      const isTheirs = theirs.some((name) => String(path).endsWith(name)) && existsSync(String(path))
      if (isTheirs) throw Object.assign(new Error('EPERM: operation not permitted'), { code: 'EPERM' })
    }
    vi.mocked(fs.rename).mockImplementation((from, to) => leaveToOwner(to).then(() => rename(from, to)))
    vi.mocked(fs.unlink).mockImplementation((path) => leaveToOwner(path).then(() => unlink(path)))
    onTestFinished(() => void [fs.rename, fs.unlink].map((call) => vi.mocked(call).mockRestore()))

    // The lock file in this folder cannot be replaced, and the import has to succeed all the same.
    const imported = await fileAction.importWhisperModel(join(picked, 'ggml-base.bin'), picked)
    expect(imported.type).toBe('success')
    await rm(join(picked, 'ggml-base.bin'))
    await fileAction.moveFolderFilesToNewLocation(models, picked)
    expect(await readdir(picked)).toEqual(['base.bin', ...theirs, 'tiny.bin'])
    await fileAction.moveFolderFilesToNewLocation(picked, models)
    // The colleague's files could be copied but not deleted, so they are now in both folders,
    // while our two models are only in the new one.
    expect([await readdir(picked), await readdir(models)]).toEqual([theirs, ['base.bin', ...theirs, 'tiny.bin']])
  })

  test('a move that is refused or fails deletes nothing', async () => {
    await fill(models, 'base.bin', 'qwen3-asr/encoder.onnx')
    // A plain file takes the place where the model's folder would have to go, which causes the
    // EEXIST below.
    await fill(picked, 'qwen3-asr')
    await symlink(models, join(picked, 'alias'))
    // The third target is nested only after the link is resolved: `picked/alias/sub` is
    // `models/sub`.
    for (const target of [models, join(models, 'sub'), join(picked, 'alias', 'sub')]) {
      await expect(fileAction.moveFolderFilesToNewLocation(models, target)).rejects.toThrow('same-or-nested')
    }
    await expect(fileAction.moveFolderFilesToNewLocation(models, picked)).rejects.toThrow('EEXIST')
    // base.bin had no conflict of its own, yet it stays too, because the move failed as a whole.
    expect(await readdir(models)).toEqual(['base.bin', 'qwen3-asr'])
  })

  test.runIf(process.getuid?.() === 0)(
    'a move that fails clears away what it has made, and nothing behind a link that others have put there since',
    async () => {
      const home = join(foreign, 'home')
      await fill(models, 'qwen3-asr/encoder.onnx')
      await fill(home, 'encoder.onnx')
      await mkdir(join(picked, 'qwen3-asr'))
      // Storing the new location comes after the copying. At that moment the copied folder is
      // swapped for another user's link to `home`, and then the store fails. A cleanup that
      // followed the path would delete the encoder.onnx in `home`.
      const storing = vi.spyOn(configStore, 'setModelSaveLocation').mockImplementationOnce(() => {
        renameSync(join(picked, 'qwen3-asr'), join(picked, 'away'))
        symlinkSync(home, join(picked, 'qwen3-asr'))
        lchownSync(join(picked, 'qwen3-asr'), 4321, 4321)
        throw new Error('ENOSPC')
      })
      onTestFinished(() => storing.mockRestore())
      await expect(fileAction.moveFolderFilesToNewLocation(models, picked)).rejects.toThrow('ENOSPC')
      expect(await readdir(home)).toEqual(['encoder.onnx'])
    },
  )

  test('no model is deleted before the new folder is stored', async () => {
    await fill(models, 'base.bin')
    const storing = vi.spyOn(configStore, 'setModelSaveLocation').mockImplementationOnce(() => {
      throw new Error('ENOSPC')
    })
    onTestFinished(() => storing.mockRestore())
    await expect(fileAction.moveFolderFilesToNewLocation(models, picked)).rejects.toThrow('ENOSPC')
    // The source is complete and the copies are gone, as if the move had not been tried.
    expect([await readdir(models), await readdir(picked)]).toEqual([['base.bin'], []])
  })

  test('old NCNN models are found and removed, and nothing else', async () => {
    const networks = ['encoder', 'decoder', 'joiner'].map((name) => `${name}_jit_trace-pnnx.ncnn`)
    await fill(
      models,
      ...inside(
        'en-zipformer',
        networks.flatMap((name) => [`${name}.bin`, `${name}.param`]),
      ),
    )
    // Three networks with a .bin and a .param each make six files, but without tokens.txt they do
    // not count as an old model. The next call adds it.
    expect(await fileAction.checkLegacyNCNNModels(models)).toBe(false)
    await fill(models, 'en-zipformer/tokens.txt', 'sherpa-ncnn-zipformer-fr-2023-04-14/x', 'a.ncnn.bin', 'qwen3-asr/x')
    // The extension fits an old network, but the folder is not one of the old models. Like the
    // loose a.ncnn.bin, it must survive the cleanup.
    await fill(models, 'my-source/net.ncnn.param')
    expect(await fileAction.checkLegacyNCNNModels(models)).toBe(true)
    // A path that is no folder has to reject, since false would read as a folder without old
    // models.
    await expect(fileAction.checkLegacyNCNNModels(join(models, 'a.ncnn.bin'))).rejects.toThrow('ENOTDIR')
    await fileAction.cleanupLegacyModels(models)
    expect(await readdir(models)).toEqual(['a.ncnn.bin', 'my-source', 'qwen3-asr'])
  })
})
