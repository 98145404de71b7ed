import { OBS_LOGGER } from '@main/core/logger'
import type { Sender } from '@platform'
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
    this.held.current?.write(new Uint8Array(chunk))
  }

  stopRecord(): Promise<string | undefined> {
    return this.end((recorder) => recorder.saveRecordFile())
  }

  async cancelRecord(): Promise<void> {
    await this.end((recorder) => recorder.cancel())
  }

  private end<Result>(how: (recorder: Recorder) => Promise<Result>): Promise<Result | undefined> {
    if (!this.held.current) {
      OBS_LOGGER.warn({ event: 'microphone-recording.recorder-is-null', message: 'There is no recording to end' })
    }
    return this.held.finish(how)
  }
}

export const microphoneRecordingAction = new MicrophoneRecordingAction()
