/*
 * Turns an audio file into the one that a transcription reads, in up to two steps, the second
 * working on what the first produced. The source stays held in the audio cache meanwhile. On
 * success that hold and the intermediate files pass to the caller, who ends them through cleanup;
 * on failure they are given up here.
 */
import { audioCacheManager } from '@main/converter/cache/audio-cache-manager'
import { ffmpegAction, type PreparedAudio } from '@main/converter/ffmpeg.action'
import { TranscriptionStage } from '@shared/types/enums'
import type { TranscribeParams } from '@shared/types/whisper'
import { vocalSeparationBridge } from './ml-engine/vocal-separation-bridge'

/** Separates the voice, where that is asked for and its model is there, and then reduces noise. */
export async function prepareAudio(
  { vocalSeparation, fileAudioDenoise: denoiseLevel }: TranscribeParams,
  audioPath: string,
  signal?: AbortSignal,
  onStage?: (stage: TranscriptionStage) => void,
): Promise<PreparedAudio> {
  const letGo = audioCacheManager.keep(audioPath)
  let voice: PreparedAudio | undefined
  try {
    if (vocalSeparation && vocalSeparationBridge.isModelAvailable()) {
      onStage?.(TranscriptionStage.VocalSeparating)
      voice = await ffmpegAction.prepareVocalSeparation({
        inputPath: audioPath,
        separate: (input, output) => vocalSeparationBridge.run(input, output, signal),
        signal,
      })
    }
    // The level decides only whether the stage is announced; the preparation below runs for 'off'
    // too.
    if (denoiseLevel !== 'off') onStage?.(TranscriptionStage.AudioPreprocessing)
    const inputPath = voice?.path ?? audioPath
    const audio = await ffmpegAction.prepareFileTranscribeAudio({ inputPath, denoiseLevel, signal })
    return {
      path: audio.path,
      isOriginal: audio.isOriginal && (voice?.isOriginal ?? true),
      // Undone in reverse order, because the final audio may still be the voice file itself.
      async cleanup() {
        await audio.cleanup()
        await voice?.cleanup()
        letGo()
      },
    }
  } catch (error) {
    await voice?.cleanup()
    letGo()
    throw error
  }
}
