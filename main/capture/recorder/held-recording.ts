import { stayAwakeFor } from '@main/core/awake'
import type { Sender } from '@platform'
import { I18nKey } from '@shared/i18n/keys'
import type { RecordingMode } from '@shared/types/enums'
import { addRecordingNote } from '../recovery/recording-note'

interface Ongoing {
  /** Ends the recording and keeps what there is of it for later. */
  leave(reason: string): Promise<void>
}

const holders = new Set<HeldRecording<Ongoing>>()

/** The one recording that a group of operations holds. It ends with the page that began it, and is not lost then. */
export class HeldRecording<Recording extends Ongoing> {
  private held?: { recording: Recording; page: Sender; stopWatchingPage(): void }
  private isStarting = false
  private endings = 0
  /** Settles when what a page left behind is written to its end. */
  leaving = Promise.resolve()

  constructor() {
    holders.add(this)
  }

  get current(): Recording | undefined {
    return this.held?.recording
  }

  /** Also while its file is being made. */
  get isBusy(): boolean {
    return this.held !== undefined || this.endings > 0
  }

  /** `start` also finishes the previous recording, if there still is one. */
  async begin(sender: Sender, start: (previous?: Recording) => Promise<Recording>): Promise<Recording> {
    if (this.isStarting) throw new Error(I18nKey.error.taskAlreadyRunning)
    this.isStarting = true
    try {
      const recording = await start(this.take())
      this.held = { recording, page: sender, stopWatchingPage: () => {} }
      this.held.stopWatchingPage = sender.onGone((why) => void this.leave(`page-${why}`).catch(() => {}))
      stayAwakeFor(this, true)
      return recording
    } finally {
      this.isStarting = false
    }
  }

  /** Ends the recording in the given way. Answers nothing when there is none. */
  async finish<Result>(end: (recording: Recording) => Promise<Result>): Promise<Result | undefined> {
    const recording = this.take()
    if (!recording) return undefined
    this.endings++
    try {
      return await end(recording)
    } finally {
      this.endings--
    }
  }

  /**
   * Ends the recording by way of its file. The page makes a note of that, and may go while a long recording is
   * converted: then the note is made here.
   */
  async save(recordingMode: RecordingMode, end: (recording: Recording) => Promise<string | undefined>) {
    const page = this.held?.page
    const filePath = await this.finish(end)
    if (filePath && page?.isGone()) await addRecordingNote({ recordingMode }, filePath, {})
    return filePath
  }

  /** Settles when nothing more is written, also when another call began it. */
  leave(reason: string): Promise<void> {
    const recording = this.take()
    if (recording) this.leaving = recording.leave(reason)
    return this.leaving
  }

  /** Whoever takes the recording has to end it. */
  private take(): Recording | undefined {
    const { held } = this
    this.held = undefined
    stayAwakeFor(this, false)
    held?.stopWatchingPage()
    return held?.recording
  }
}

export const isRecording = (): boolean => [...holders].some(({ isBusy }) => isBusy)

/** A page that was reloaded asks at once for what it left behind, and some of that may still be on its way. */
export async function recordingsLeft(): Promise<void> {
  await Promise.allSettled([...holders].map(({ leaving }) => leaving))
}

/** For the end of the application. */
export async function leaveRecordings(): Promise<void> {
  await Promise.allSettled([...holders].map((holder) => holder.leave('quit')))
}
