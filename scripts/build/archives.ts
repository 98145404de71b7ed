import { mkdtemp, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { programLayout, toPlatform } from '@main/core/layout'
import type { Flavour } from '@shared/build-settings'
import { stageMlEngine } from './programs/ml-engine'
import { stageTranscribe } from './programs/transcribe'
import { type Stage, stageFfmpeg } from './staging'
import { zipFolder } from './zip'

type Stager = (stage: Stage) => Promise<unknown>

/** What goes into each archive. A new program adds its stager here. */
const CONTENTS: Record<'libraries' | 'whisperRunners', Stager[]> = {
  libraries: [stageFfmpeg, stageMlEngine],
  whisperRunners: [stageTranscribe],
}

/** Where start-up looks for the archives of this build. */
export function archivePaths(folder: string): Record<keyof typeof CONTENTS, string> {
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
  const paths = archivePaths(folder)
  for (const name of ['libraries', 'whisperRunners'] as const) {
    const stage = { flavour, folder: await mkdtemp(join(folder, '.stage-')) }
    try {
      for (const stager of CONTENTS[name]) await stager(stage)
      await zipFolder(stage.folder, paths[name])
    } finally {
      await rm(stage.folder, { recursive: true, force: true })
    }
  }
}
