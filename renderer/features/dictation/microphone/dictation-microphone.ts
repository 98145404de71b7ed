import { REALTIME_BROWSER_PCM_CHUNK_DURATION_MS } from '@renderer/config/recording'
import { DEFAULT_SPEECH_MICROPHONE_AUDIO_CONFIG } from '@renderer/features/recording/recorder/base-recorder'
import { calculateSampleLevel } from '@renderer/features/recording/recorder/level-meter'
import { stopTracks } from '@renderer/features/recording/recorder/microphone-input'
import { RealtimePcmEncoder } from '@renderer/features/recording/recorder/pcm-encoder'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { BROWSER_DEFAULT } from '@renderer/services/microphones'
import { openMicrophone } from '@renderer/services/open-microphone'
import { useDeviceStore } from '@renderer/store/devices.store'
import type { DictationSound } from '@shared/dictation/system'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { withTimeout } from '@shared/utils/with-timeout'
import { hearTrack } from './heard-sound'

/** Speech is heard at twice the level that microphones deliver. */
const MICROPHONE_GAIN = 2
/** The sound server may deliver a sound this much later than the time that it gives it. */
const ON_ITS_WAY_MS = 250
/** A microphone that gives nothing for this long has nothing more to give. */
const STANDSTILL_MS = 1000

/** What one dictation hears, from the first moment to the last. */
class Take {
  private stream?: MediaStream
  private sending: Promise<unknown> = Promise.resolve()
  private onBlock = (_endedAt: number) => {}
  private isOver = false
  /** Whoever has been heard may mute the microphone for a moment. */
  private isHeard = false
  private readonly stopWatching = useDeviceStore.subscribe(({ actions }) => {
    if (this.isHeard || !actions.isMuted()) return
    this.fail(new Error('The microphone is muted'), I18nKey.recording.errors.microphoneMuted)
  })

  constructor(private readonly dictationId: number) {}

  async start(): Promise<void> {
    try {
      const { getCurrentDeviceId, init, isMuted } = useDeviceStore.getState().actions
      // Somebody may have switched it on just now. Otherwise this ends here.
      if (isMuted()) await init()
      if (this.isOver) return
      // While it is open, the browser would give the same one again.
      if (this.stream) stopTracks(this.stream)
      // Without a choice the system's default is opened.
      const deviceId = getCurrentDeviceId() || BROWSER_DEFAULT
      const stream = await openMicrophone(deviceId, DEFAULT_SPEECH_MICROPHONE_AUDIO_CONFIG, () => void this.start())
      if (this.isOver) return stopTracks(stream)
      this.stream = stream
      for (const track of stream.getAudioTracks()) {
        track.addEventListener('ended', () => this.fail(new Error(`The microphone "${track.label}" has gone`)))
        void this.listen(track)
      }
    } catch (error) {
      this.fail(error)
    }
  }

  async stop(): Promise<void> {
    if (this.stream) await this.hearUntil(performance.now() + ON_ITS_WAY_MS)
    if (this.isOver) return
    this.release()
    await this.send({ isLast: true })
  }

  private async listen(track: MediaStreamTrack): Promise<void> {
    let encoder: RealtimePcmEncoder | undefined
    try {
      for await (const { samples, sampleRate, endedAt } of hearTrack(track, REALTIME_BROWSER_PCM_CHUNK_DURATION_MS)) {
        if (this.isOver) return
        encoder ??= new RealtimePcmEncoder({ sourceSampleRate: sampleRate })
        const loud = samples.map((sample) => sample * MICROPHONE_GAIN)
        const volume = calculateSampleLevel(loud)
        this.isHeard ||= volume > 0
        void this.send({ pcm: new Uint8Array(encoder.encode(loud)), volume })
        this.onBlock(endedAt)
      }
    } catch (error) {
      this.fail(error)
    }
  }

  /** The last word may still be on its way, which is long on a busy machine: what counts is when a sound was made. */
  private async hearUntil(time: number): Promise<void> {
    let heard = 0
    while (heard < time && !this.isOver) {
      const block = new Promise<number>((resolve) => {
        this.onBlock = resolve
      })
      const { timedOut, result = 0 } = await withTimeout(block, STANDSTILL_MS)
      if (timedOut) return
      heard = result
    }
  }

  private send(sound: Omit<DictationSound, 'dictationId'>): Promise<unknown> {
    const { dictationId } = this
    this.sending = this.sending
      .then(() => ipcAction.dictationSystem.sendSound({ dictationId, ...sound }))
      .catch(() => {})
    return this.sending
  }

  private fail(cause: unknown, error: string = I18nKey.dictation.errors.microphoneLost): void {
    if (this.isOver) return
    this.release()
    OBS_LOGGER.error({
      event: 'dictation.microphone.failed',
      message: 'The microphone was refused or lost',
      extra: { error: tryGetErrorMessage(cause) },
    })
    void this.send({ error })
  }

  private release(): void {
    this.isOver = true
    this.stopWatching()
    if (this.stream) stopTracks(this.stream)
  }
}

/** Records for one dictation at a time, and hands its sound to the main process. */
export class DictationMicrophone {
  static readonly shared = new DictationMicrophone()

  private take?: Take

  async start(dictationId: number): Promise<void> {
    void this.stop()
    this.take = new Take(dictationId)
    await this.take.start()
  }

  /** Resolves when the last sound has gone. */
  async stop(): Promise<void> {
    const { take } = this
    this.take = undefined
    await take?.stop()
  }
}
