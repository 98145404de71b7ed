/*
 * Runs the install against a small archive made on the spot, and reads back the ffmpeg file to
 * tell whether it was unpacked again. The one test is a chain: each step starts from the bin
 * folder and the stored digest that the step before left behind.
 */
import { chmod, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { pathExists } from '@main/core/files'
import { expect, test } from 'vitest'
import { writeZip } from '../../scripts/build/zip'
import { initLib } from './runtime-libraries'

const archive = join(CONFIG.dirs.appDir, 'lib.zip')
CONFIG.libs.resourcesPath = archive
CONFIG.platform = 'linux'

const NAMES = [
  'ffmpeg/ffmpeg',
  'quillmere-ml-engine',
  'quillmere-capture-engine',
  'quillmere-cli',
  'sherpa-onnx-capi/libsherpa-onnx-c-api.so',
  'sherpa-onnx-capi/libonnxruntime.so',
  'models/silero_vad.onnx',
]
/**
 * The version is the whole content of each file, and none is packed with the right to execute.
 */
const ship = (version: string) =>
  writeZip(
    archive,
    NAMES.map((name) => ({ name, content: Buffer.from(version), mode: 0o100644 })),
  )
const installedAfterStart = () => initLib().then(() => readFile(CONFIG.libs.ffmpegBin, 'utf8'))

test('unpacks when the archive is new, a file is missing or an old program lies about, and not otherwise', async () => {
  await ship('one')
  expect(await installedAfterStart()).toBe('one')
  // The archive is the same, so this text survives, while the rights go from 0o644 back to 0o755.
  await writeFile(CONFIG.libs.ffmpegBin, 'untouched')
  await chmod(CONFIG.libs.ffmpegBin, 0o644)
  await writeFile(CONFIG.libs.ytdlBin, '', { mode: 0o644 })
  expect(await installedAfterStart()).toBe('untouched')
  for (const program of [CONFIG.libs.ffmpegBin, CONFIG.libs.ytdlBin]) {
    expect((await stat(program)).mode & 0o777).toBe(0o755)
  }

  await rm(CONFIG.libs.mlEngineBin)
  expect(await installedAfterStart()).toBe('one')

  const legacy = join(CONFIG.dirs.binDir, 'quillmere-helper-x64')
  await writeFile(legacy, '')
  await initLib()
  expect(await pathExists(legacy)).toBe(false)

  // The digest is cleared before unpacking fails, so the next archive is installed afresh.
  await writeFile(archive, 'damaged')
  await expect(initLib()).rejects.toThrow()
  expect(configStore.getValue('libHash')).toBeUndefined()
  await ship('two')
  expect(await installedAfterStart()).toBe('two')
})
