/*
 * Fills a temporary folder for each archive by running its stagers, zips it to the path that the
 * program layout names, and deletes the folder again. Before that, a mark in the build's folder
 * records whether the chosen whisper engine is still untried.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { programLayout, toPlatform } from '@main/core/layout'
import type { Flavour } from '@shared/build-settings'
import { untriedMark } from '../setup/freshness.mjs'
import { stageCaptureEngine } from './programs/capture-engine'
import { stageCli } from './programs/cli'
import { stageDictation } from './programs/dictation'
import { stageLive } from './programs/live'
import { stageMlEngine } from './programs/ml-engine'
import { stageTranscribe } from './programs/transcribe'
import { type Stage, stageFfmpeg } from './staging'
import { chosenEngine } from './whisper/library'
import { zipFolder } from './zip'

type Stager = (stage: Stage) => Promise<unknown>

/** What goes into each archive. A new program adds its stager here. */
const CONTENTS: Record<'libraries' | 'whisperRunners', Stager[]> = {
  libraries: [stageFfmpeg, stageMlEngine, stageCaptureEngine, stageCli],
  whisperRunners: [stageTranscribe, stageLive, stageDictation],
}

/** Where start-up looks for the archives of this build. */
function archivePaths(folder: string): Record<keyof typeof CONTENTS, string> {
  const { libs, whisperCpp } = programLayout({
    platform: toPlatform(process.platform),
    arch: process.arch,
    appDir: folder,
    staticResources: join(folder, 'static'),
    modelServerUrl: '',
  })
  if (!libs.resourcesPath) throw new Error(`Unsupported architecture: ${process.arch}`)
  return { libraries: libs.resourcesPath, whisperRunners: whisperCpp.resourcesPath.Vulkan }
}

export async function buildArchives(flavour: Flavour, folder: string): Promise<void> {
  // Comes first, so that an unsupported architecture fails before anything is staged.
  const paths = archivePaths(folder)
  const mark = untriedMark(folder)
  // The mark of an earlier build must go once the engine is no longer untried; `force` accepts
  // that there may be none.
  await ((await chosenEngine()).isUntried ? writeFile(mark, '') : rm(mark, { force: true }))
  for (const name of ['libraries', 'whisperRunners'] as const) {
    const stage = { flavour, folder: await mkdtemp(join(folder, '.stage-')) }
    try {
      // Stagers of one archive share the folder and run in turn, so when one throws, no other is
      // still writing while `finally` deletes it.
      for (const stager of CONTENTS[name]) await stager(stage)
      await zipFolder(stage.folder, paths[name])
    } finally {
      await rm(stage.folder, { recursive: true, force: true })
    }
  }
}
