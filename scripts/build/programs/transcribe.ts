import type { Stage } from '../staging'
import { whisperLibrary } from '../whisper/library'
import { stageVoiceDetector, stageWhisperRunner } from '../whisper/runner'

/** The file runner, and the voice detector of all whisper runners. */
export async function stageTranscribe(stage: Stage): Promise<void> {
  await stageWhisperRunner(stage, 'quillmere-transcribe', 'programs/transcribe/main.ts', await whisperLibrary())
  await stageVoiceDetector(stage)
}
