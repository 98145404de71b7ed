import { cpSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { BUILD } from '@shared/build-settings'
import { PUBLISHED_MODELS } from '@shared/models/publishers'
import { SherpaOnnxModel, WhisperLanguage } from '@shared/types/enums'
import { type SherpaOnnxTranscribeParamsV2, WhisperParamsVersion } from '@shared/types/whisper'
import { vi } from 'vitest'
import { stageMlEngine } from '../../scripts/build/programs/ml-engine'
import { keptHandshake } from '../../scripts/build/settings'
import { cachedModelFolder } from '../../scripts/setup/cached-models'
import { ROOT } from '../../scripts/setup/folders.mjs'

export const TEST_TRANSDUCER = SherpaOnnxModel.EnglishZipformer

export const transducerParams = (fields?: Partial<SherpaOnnxTranscribeParamsV2>): SherpaOnnxTranscribeParamsV2 => ({
  version: WhisperParamsVersion.V2,
  engine: 'sherpa-onnx',
  model: TEST_TRANSDUCER,
  language: WhisperLanguage.English,
  file: '',
  name: '',
  ...fields,
})

/** Builds the real engine, and nothing else, into this test file's data folder. */
export function installMlEngine(): Promise<void> {
  BUILD.engineHandshake ||= keptHandshake()
  return stageMlEngine({ folder: CONFIG.dirs.binDir, flavour: 'release' })
}

function installModelFolder(source: string, name: string): string {
  const folder = join(CONFIG.dirs.modelLocation, name)
  rmSync(folder, { recursive: true, force: true })
  // A copied folder would be as read-only as its source, and could not be removed.
  mkdirSync(folder, { recursive: true })
  cpSync(source, folder, { recursive: true })
  return folder
}

/** Puts one of `tests/fixtures/models` into the model folder, and answers where. */
export function installSmallModel(name: string, kind: 'offline' | 'streaming' = 'offline'): string {
  return installModelFolder(join(ROOT, 'tests/fixtures/models', kind === 'streaming' ? kind : '', name), name)
}

/** A file or folder among the test models that are too large for the repository. */
export function largeTestFile(path: string): string | undefined {
  const folder = process.env.QM_TEST_MODELS
  return folder && existsSync(join(folder, path)) ? join(folder, path) : undefined
}

/** Puts real weights into the model folder. Answers why not, when they are neither at hand nor to be downloaded. */
export async function installLargeModel(name: string): Promise<string | undefined> {
  const { archiveUrl = '' } = PUBLISHED_MODELS.find(({ folder }) => folder === name)!
  const source = largeTestFile(name) ?? (await cachedModelFolder(archiveUrl, name).catch(() => undefined))
  if (!source) return `${name} is not in QM_TEST_MODELS, and its publisher cannot be reached`
  installModelFolder(source, name)
  return undefined
}

const FAKE_ENGINE_HELPERS = `
const fs = require('node:fs')
const [command, ...args] = process.argv.slice(2)
const option = (name) => args[args.indexOf('--' + name) + 1]
const say = (message) => console.log(JSON.stringify(message))
const linger = () => setTimeout(() => {}, 60_000)
const onPacket = (handle) => {
  let bytes = Buffer.alloc(0)
  process.stdin.on('data', (chunk) => {
    bytes = Buffer.concat([bytes, chunk])
    for (let end; bytes.length >= 5 && bytes.length >= (end = 5 + bytes.readUInt32LE(1)); bytes = bytes.subarray(end)) {
      handle(bytes[0] === 1 ? { audio: bytes.subarray(5, end) } : JSON.parse(bytes.subarray(5, end)))
    }
  })
}
fs.appendFileSync(__filename + '.calls', JSON.stringify({ pid: process.pid, command, args }) + '\\n')
`

/** Puts a script in the engine's place, for what the real one never does. It may use the helpers above. */
export function installFakeEngine(script: string): void {
  const runtime = join(CONFIG.dirs.binDir, 'sherpa-onnx-capi')
  mkdirSync(runtime, { recursive: true })
  for (const extension of ['so', 'dylib']) writeFileSync(join(runtime, `libsherpa-onnx-c-api.${extension}`), '')
  writeFileSync(`${CONFIG.libs.mlEngineBin}.calls`, '')
  rmSync(CONFIG.libs.mlEngineBin, { force: true })
  writeFileSync(CONFIG.libs.mlEngineBin, `#!${process.execPath}\n${FAKE_ENGINE_HELPERS}\n${script}`, { mode: 0o755 })
}

export function fakeEngineCalls(): { pid: number; command: string; args: string[] }[] {
  const lines = readFileSync(`${CONFIG.libs.mlEngineBin}.calls`, 'utf8').split('\n')
  return lines.filter(Boolean).map((line) => JSON.parse(line))
}

export function isAlive(pid: number): boolean {
  try {
    return process.kill(pid, 0)
  } catch {
    return false
  }
}

/** Collects the events that would go to the windows. Answers a function that gives those of some channels. */
export function recordEvents(): <Payload = Record<string, unknown>>(...channels: string[]) => Payload[] {
  const dispatch = vi.spyOn(syncDispatchAction, 'dispatch').mockReset().mockReturnValue(true)
  return (...channels) =>
    dispatch.mock.calls.filter(([name]) => channels.includes(name)).map(([, payload]) => payload as never)
}
