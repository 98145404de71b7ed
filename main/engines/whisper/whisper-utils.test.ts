/*
 * Checks the installation of the runners and the switch to CUDA on real files, with a local HTTP
 * server as the download host. Both engines point at one archive path, which the tests rewrite to
 * stand for a new, a damaged or a repaired archive. The second test builds up its state step by
 * step, from failed downloads to the stored choice, so its order matters.
 */
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { chmodSync, existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { BUILD } from '@shared/build-settings'
import { WhisperGPUEngine } from '@shared/types/enums'
import { expect, onTestFinished, test } from 'vitest'
import { zipFolder } from '../../../scripts/build/zip'
import { initWhisperScripts } from './install-runners'
import { whisperUtils } from './whisper-utils.action'

const { CUDA, Vulkan } = WhisperGPUEngine
const runner = CONFIG.whisperCpp.mainBinPath.Vulkan
const archive = join(CONFIG.dirs.appDir, 'archive.zip')
CONFIG.whisperCpp.resourcesPath = { Vulkan: archive, CUDA: archive }

const RUNNERS = ['quillmere-transcribe', 'quillmere-realtime-app-v3', 'quillmere-dictation-app-v4']

/**
 * `content` is both the folder's name and the text of each file, so a runner's text tells which
 * archive it came from. A content can be used once only, as `mkdirSync` throws when the folder
 * exists.
 */
async function pack(names: string[], content: string): Promise<void> {
  const folder = join(CONFIG.dirs.appDir, content)
  mkdirSync(folder)
  for (const name of names) writeFileSync(join(folder, name), content)
  await zipFolder(folder, archive)
}

test('runners are unpacked when their archive changed or one is missing, and never marked so after a failure', async () => {
  const installed = () => initWhisperScripts().then(() => readFileSync(runner, 'utf8'))
  await pack(RUNNERS, 'first')
  expect(await installed()).toBe('first')
  expect(statSync(runner).mode & 0o777).toBe(0o755)
  // The archive is the same, so the changed text must survive, while the mode has to go from 644
  // back to 755.
  writeFileSync(runner, 'untouched')
  chmodSync(runner, 0o644)
  expect(await installed()).toBe('untouched')
  expect(statSync(runner).mode & 0o777).toBe(0o755)
  rmSync(runner)
  expect(await installed()).toBe('first')

  writeFileSync(archive, 'damaged')
  await expect(installed()).rejects.toThrow()
  // Had the first failure marked the damaged archive as installed, this second call would resolve.
  await expect(installed()).rejects.toThrow()
  await pack(RUNNERS, 'second')
  expect(await installed()).toBe('second')
})

test('CUDA can be chosen only after its libraries came with our own digest and its runners are in place', async () => {
  await pack(whisperUtils.cudaLibs, 'libraries')
  const bytes = readFileSync(archive)
  const digest = createHash('sha256').update(bytes).digest('hex')
  // Port 0 lets the system pick a free port, which can be read once the server is listening.
  const server = createServer((_request, response) => response.end(bytes)).listen(0, '127.0.0.1')
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  CONFIG.libs.cudaLib = `http://127.0.0.1:${(server.address() as AddressInfo).port}/cuda.zip`

  for (const ours of ['', '0'.repeat(64)]) {
    BUILD.cudaLibSha256 = ours
    expect(await whisperUtils.downloadCUDA()).toBe('DOWNLOAD_FAILED')
  }
  // The failed downloads must have left the libraries incomplete, or this call would go on to the
  // runners.
  expect(await whisperUtils.setWhisperGPUEngine(CUDA)).toBe(false)
  BUILD.cudaLibSha256 = digest
  expect(await whisperUtils.downloadCUDA()).toBe('DOWNLOAD_FINISHED')
  expect(existsSync(join(CONFIG.dirs.scriptsDir, 'whisper-cuda-lib.zip'))).toBe(false)

  // The libraries are in place now, so the call gets as far as the runners and fails there. The
  // stored engine must not change.
  writeFileSync(archive, 'damaged')
  await expect(whisperUtils.setWhisperGPUEngine(CUDA)).rejects.toThrow()
  expect(configStore.getValue('whisperGPUEngine')).toBe(Vulkan)
  await pack(RUNNERS, 'cuda')
  expect(await whisperUtils.setWhisperGPUEngine(CUDA)).toBe(true)
  expect(whisperUtils.getWhisperGPUEngine()).toBe(CUDA)
})
