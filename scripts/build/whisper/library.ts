import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { writeFileAtomic } from '@main/core/files'
import { cachePathOf } from '../../setup/cached-models'
import { firstModel } from '../../setup/first-model'
import { findOpenBlas } from '../../setup/openblas.mjs'
import { compiled, type Variant } from './compile'
import { isOpenBlasBetter } from './try-openblas'

interface Choice {
  /** With a subfolder for each variant. */
  folder: string
  variant: Variant
  /** OpenBLAS is there, but there was no model to try it with. */
  isUntried: boolean
}

let choice: Promise<Choice> | undefined

export function chosenEngine(): Promise<Choice> {
  choice ??= choose()
  return choice
}

/** The folder with whisper.cpp's libraries for this machine, and their licence. */
export async function whisperLibrary(): Promise<string> {
  const { folder, variant } = await chosenEngine()
  return join(folder, variant)
}

/** whisper.cpp's own command line as it comes, to measure ours against. */
export async function whisperCli(): Promise<string> {
  return join(await compiled('whisper-cli', 'bare'), 'bare', 'whisper-cli')
}

async function choose(): Promise<Choice> {
  if (!findOpenBlas()) return { folder: await compiled('whisper', 'plain'), variant: 'plain', isUntried: false }
  const folder = await compiled('whisper', 'plain', 'openblas')
  const verdict = join(folder, 'fastest')
  if (!existsSync(verdict)) {
    const model = await firstModel()
    if (!model) return { folder, variant: 'plain', isUntried: true }
    await writeFileAtomic(verdict, (await isOpenBlasBetter(folder, cachePathOf(model))) ? 'openblas' : 'plain')
  }
  return { folder, variant: (await readFile(verdict, 'utf8')) as Variant, isUntried: false }
}
