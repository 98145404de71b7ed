import type { Stage } from '../staging'
import { whisperLibrary } from '../whisper/library'
import { stageWhisperRunner } from '../whisper/runner'

/** The dictation runner. Its voice detector comes with the file runner. */
export async function stageDictation(stage: Stage): Promise<void> {
  await stageWhisperRunner(stage, 'quillmere-dictation-app-v4', 'programs/dictation/main.ts', await whisperLibrary())
}
