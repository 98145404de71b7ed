import { createHash } from 'node:crypto'
import { createWriteStream, renameSync, rmSync } from 'node:fs'
import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { extractArchive } from '@main/core/archive'
import { pathExists } from '@main/core/files'
import type { UpdateFile } from './release-feed'

/** Without these the application could not start again after the swap. */
const REQUIRED_FILES = ['main/index.js', 'bridge/index.js', 'renderer/main.html']

export interface UpdateProgress {
  percent: number
  transferred: number
  total: number
}

// Both lie beside the build folder, on the same disk, so that installing is two renames.
const stagedFolder = (appPath: string) => `${appPath}.update`
const previousFolder = (appPath: string) => `${appPath}.previous`

/** Downloads, verifies and unpacks an update beside the running build, which it leaves untouched. */
export async function stageUpdate(file: UpdateFile, appPath: string, onProgress: (progress: UpdateProgress) => void) {
  const staged = stagedFolder(appPath)
  const archive = `${staged}.zip`
  await rm(staged, { recursive: true, force: true })
  try {
    await mkdir(staged)
    await downloadVerified(file, archive, onProgress)
    await extractArchive(archive, staged)
    for (const name of REQUIRED_FILES) {
      if (!(await pathExists(join(staged, name)))) throw new Error(`The update lacks ${name}`)
    }
  } catch (error) {
    await rm(staged, { recursive: true, force: true })
    throw error
  } finally {
    await rm(archive, { force: true })
  }
}

async function downloadVerified(file: UpdateFile, target: string, onProgress: (progress: UpdateProgress) => void) {
  const response = await fetch(file.url)
  if (!response.ok || !response.body) throw new Error(`The update download answered ${response.status}`)
  const hash = createHash('sha256')
  let transferred = 0
  let reportedPercent = -1

  async function* measured(chunks: AsyncIterable<Uint8Array>) {
    for await (const chunk of chunks) {
      transferred += chunk.length
      if (transferred > file.size) throw new Error('The update is larger than the feed says')
      hash.update(chunk)
      const percent = (transferred / file.size) * 100
      if (Math.floor(percent) > reportedPercent) {
        reportedPercent = Math.floor(percent)
        onProgress({ percent, transferred, total: file.size })
      }
      yield chunk
    }
  }
  await pipeline(measured(response.body), createWriteStream(target))
  if (hash.digest('hex') !== file.sha256.toLowerCase()) throw new Error('The update does not match its checksum')
}

/** Synchronous, because it runs while the process exits. The replaced build stays until the next update. */
export function installStagedUpdate(appPath: string): void {
  const previous = previousFolder(appPath)
  rmSync(previous, { recursive: true, force: true })
  renameSync(appPath, previous)
  try {
    renameSync(stagedFolder(appPath), appPath)
  } catch (error) {
    renameSync(previous, appPath)
    throw error
  }
}
