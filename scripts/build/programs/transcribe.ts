import { cp } from 'node:fs/promises'
import { join } from 'node:path'
import { ROOT } from '../../setup/folders.mjs'
import { type Stage, stageNodeProgram } from '../staging'
import { whisperLibrary } from '../whisper-library'

const isKoffiCode = (path: string) =>
  /^(package\.json|LICENSE\.txt|index\.c?js|src|src\/koffi(\/src)?(\/[^/]+\.c?js)?)$/.test(path)

/** The file runner with whisper.cpp's libraries beside its script, and the voice detector of all whisper runners. */
export async function stageTranscribe(stage: Stage): Promise<void> {
  const files = await stageNodeProgram(stage, {
    name: 'quillmere-transcribe',
    entries: { main: 'programs/transcribe/main.ts' },
    packages: { koffi: isKoffiCode, [`@koromix/koffi-${process.platform}-${process.arch}`]: () => true },
  })
  await cp(await whisperLibrary(), files, { recursive: true })
  await cp(join(ROOT, 'programs', 'whisper', 'models'), join(stage.folder, 'statics'), { recursive: true })
}
