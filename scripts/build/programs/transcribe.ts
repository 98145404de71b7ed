import { cp } from 'node:fs/promises'
import { join } from 'node:path'
import { ROOT } from '../../setup/folders.mjs'
import type { Stage } from '../staging'
import { whisperLibrary } from '../whisper/library'
import { stageWhisperRunner } from '../whisper/runner'

/** The file runner, and the voice detector of all whisper runners. */
export async function stageTranscribe(stage: Stage): Promise<void> {
  await stageWhisperRunner(stage, 'quillmere-transcribe', 'programs/transcribe/main.ts', await whisperLibrary())
  await cp(join(ROOT, 'programs', 'whisper', 'models'), join(stage.folder, 'statics'), { recursive: true })
}
