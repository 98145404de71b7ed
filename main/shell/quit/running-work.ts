import { fileTranscribeAction } from '@main/engines/file-transcribe.action'

export interface RunningWork {
  isRunning(): boolean | Promise<boolean>
  /** Left out by work that simply ends with the process. */
  stop?(): Promise<unknown>
}

/** The work that a user is asked about before quitting, in the order in which it is stopped. */
export const RUNNING_WORK: Record<string, RunningWork> = {
  fileTranscription: { isRunning: () => fileTranscribeAction.running, stop: () => fileTranscribeAction.stopAll() },
}

export async function stopRunningWork(): Promise<void> {
  for (const work of Object.values(RUNNING_WORK)) await work.stop?.()
}
