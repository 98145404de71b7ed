import { cp } from 'node:fs/promises'
import { join } from 'node:path'
import { ROOT } from '../../setup/folders.mjs'
import { type Stage, stageNodeProgram } from '../staging'

const isKoffiCode = (path: string) =>
  /^(package\.json|LICENSE\.txt|index\.c?js|src|src\/koffi(\/src)?(\/[^/]+\.c?js)?)$/.test(path)

/** Stages a program that is built on programs/whisper, with whisper.cpp's libraries beside its script. */
export async function stageWhisperRunner(stage: Stage, name: string, main: string, library: string): Promise<void> {
  const packages = { koffi: isKoffiCode, [`@koromix/koffi-${process.platform}-${process.arch}`]: () => true }
  const files = await stageNodeProgram(stage, { name, entries: { main }, packages })
  await cp(library, files, { recursive: true })
}

/** Once for all whisper runners of a folder. */
export const stageVoiceDetector = ({ folder }: Stage) =>
  cp(join(ROOT, 'programs', 'whisper', 'models'), join(folder, 'statics'), { recursive: true })
