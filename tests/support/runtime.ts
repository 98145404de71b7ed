import { mkdtemp, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { extractArchive } from '@main/core/archive'
import { CONFIG } from '@main/core/config'
import { archivePaths, buildArchives } from '../../scripts/build/archives'
import { stageFfmpeg } from '../../scripts/build/staging'
import { buildFolder } from '../../scripts/setup/folders.mjs'
import { isFresh } from '../../scripts/setup/freshness.mjs'

/** Puts real ffmpeg where this test file's `CONFIG` expects it. Needs no build. */
export function installFfmpeg(): Promise<void> {
  return stageFfmpeg({ folder: CONFIG.dirs.binDir })
}

/** Unpacks the programs into this test file's data folder, as start-up would; from the build, if that is current. */
export async function installRuntime(): Promise<void> {
  const isBuilt = isFresh(buildFolder(), 'archives')
  const folder = isBuilt ? buildFolder() : await mkdtemp(join(CONFIG.dirs.appDir, 'build-'))
  if (!isBuilt) await buildArchives('release', folder)
  const { libraries, whisperRunners } = archivePaths(folder)
  await extractArchive(libraries, CONFIG.dirs.binDir)
  await extractArchive(whisperRunners, CONFIG.whisperCpp.whisperScriptDir.Vulkan)
  if (!isBuilt) await rm(folder, { recursive: true })
}
