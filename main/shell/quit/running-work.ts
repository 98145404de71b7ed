import { isRecording } from '@main/capture/recorder/held-recording'
import { recordingRecoveryService } from '@main/capture/recovery/recording-recovery.service'
import { directSherpa, directWhisper } from '@main/dictation/direct/direct-groups'
import { DictationSystemManager } from '@main/dictation/system/dictation-system-manager'
import { fileTranscribeAction } from '@main/engines/file-transcribe.action'
import { transcriptionLimiterAction } from '@main/engines/transcription-limiter.action'
import { isImporting } from '@main/library/media.action'
import { hasUnstoredEdits } from '@main/library/unstored-edits'
import { linkTranscriptionAction } from '@main/link/link-transcription.action'
import { hasLiveSession } from '@main/live/live-groups'
import { realtimeSessionControlAction } from '@main/live/session-control.action'
import { downloadAction } from '@main/models/download.action'
import { isMovingModels } from '@main/models/folder/move-folder'
import { manualTranslationJobService } from '@main/translation/jobs/job.service'
import { watchService } from '@main/watch/watch.service'
import { withTimeout } from '@shared/utils/with-timeout'

const dictationManager = DictationSystemManager.getInstance()

export interface RunningWork {
  isRunning(): boolean | Promise<boolean>
  /** Left out by work that simply ends with the process. */
  stop?(): Promise<unknown>
}

/** The work that a user is asked about before quitting. */
export const RUNNING_WORK: Record<string, RunningWork> = {
  fileTranscription: {
    // A task holds its slot also while its file is converted, before any engine knows of it.
    isRunning() {
      const { batch, watch } = transcriptionLimiterAction.getStatus().bySource
      return fileTranscribeAction.running || batch + watch > 0
    },
    stop: () => fileTranscribeAction.stopAll(),
  },
  fileImport: { isRunning: isImporting },
  /** The disk had no room for them, and the page would take them along. */
  edits: { isRunning: hasUnstoredEdits },
  /** Of a live session, for the same reason. */
  words: { isRunning: () => recordingRecoveryService.hasUnwrittenText() },
  /** What has come stays on the disk, and the next start goes on from there. */
  download: { isRunning: () => downloadAction.isRunning() },
  modelMove: { isRunning: isMovingModels },
  linkTranscription: {
    isRunning: () => linkTranscriptionAction.hasRunningTasks(),
    stop: () => linkTranscriptionAction.stopAll(),
  },
  /** What has come stays, but the next start does not go on by itself. */
  translation: { isRunning: () => manualTranslationJobService.isTranslatingNotes() },
  liveTranscription: { isRunning: hasLiveSession, stop: () => realtimeSessionControlAction.stopAll() },
  dictation: {
    isRunning: () => dictationManager.isBusy() || dictationManager.isRewriting(),
    stop: () => dictationManager.finish(),
  },
  directDictation: {
    isRunning: () => directSherpa.isRunning() || directWhisper.isRunning(),
    stop: () => Promise.all([directSherpa.stop(), directWhisper.stop()]),
  },
  /** It ends with the page, and waits to be recovered at the next start. */
  recording: { isRunning: isRecording },
}

/** The last sentence of a live session can take half a minute. Work that hangs must not keep the user from leaving. */
export const STOP_TIMEOUT_MS = 60_000

/** Ends everything at once, whatever fails. Quitting follows. */
export async function stopRunningWork(): Promise<void> {
  // The queue of the watched folders would take the place of each transcription that ends now.
  const stops = [watchService.stop(), ...Object.values(RUNNING_WORK).map(async (work) => work.stop?.())]
  const { timedOut } = await withTimeout(Promise.allSettled(stops), STOP_TIMEOUT_MS)
  if (timedOut) throw new Error('Some work did not stop in time')
  await Promise.all(stops)
}
