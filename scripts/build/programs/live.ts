import type { Stage } from '../staging'
import { whisperLibrary } from '../whisper/library'
import { stageWhisperRunner } from '../whisper/runner'

/** The live runner. Its voice detector comes with the file runner. */
export async function stageLive(stage: Stage): Promise<void> {
  await stageWhisperRunner(stage, 'quillmere-realtime-app-v3', 'programs/live/main.ts', await whisperLibrary())
}
