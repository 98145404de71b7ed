/*
 * Records the microphone from chunks that a window sends. `startRecord` puts a recorder into the
 * holder, `sendData` writes to it, and stopping or cancelling takes it through the holder again.
 * The holder is the only shared state, so there is one current recording at most.
 */
import { OBS_LOGGER } from '@main/core/logger'
import type { Sender } from '@platform'
import { RecordingMode } from '@shared/types/enums'
import type { SaveInfo } from '@shared/types/recording'
import { HeldRecording } from './recorder/held-recording'
import { Recorder } from './recorder/recorder'
import { checkSaveInfo } from './recorder/save-info'

/** Recordings of the microphone, whose media always comes from the window. */
export class MicrophoneRecordingAction {
  private readonly held = new HeldRecording<Recorder>()

  async startRecord(given: SaveInfo, sender: Sender): Promise<void> {
    const saveInfo = checkSaveInfo(given)
    await this.held.begin(sender, async (previous) => {
      // The old recording is saved before the new recorder exists. If saving fails, the new one
      // does not start.
      if (previous) {
        const event = 'microphone-recording.stop-previous-record'
        OBS_LOGGER.warn({ event, message: 'Saving the recording that was still open' })
        await previous.saveRecordFile()
      }
      OBS_LOGGER.info({ event: 'microphone-recording.start', message: 'Start record', context: { saveInfo } })
      const recorder = new Recorder()
      await recorder.start(saveInfo)
      return recorder
    })
  }

  async sendData(chunk: Uint8Array | ArrayBuffer): Promise<void> {
    // A chunk that comes while nothing is held is dropped silently. A Uint8Array is copied here,
    // while an ArrayBuffer is only wrapped.
    this.held.current?.write(new Uint8Array(chunk))
  }

  stopRecord(): Promise<string | undefined> {
    this.warnOfNone()
    return this.held.save(RecordingMode.Audio, (recorder) => recorder.saveRecordFile())
  }

  async cancelRecord(): Promise<void> {
    this.warnOfNone()
    await this.held.finish((recorder) => recorder.cancel())
  }

  /**
   * Only warns. The caller still goes on to the holder.
   */
  private warnOfNone(): void {
    if (this.held.current) return
    OBS_LOGGER.warn({ event: 'microphone-recording.recorder-is-null', message: 'There is no recording to end' })
  }
}

export const microphoneRecordingAction = new MicrophoneRecordingAction()
