import { REALTIME_BROWSER_PCM_SAMPLE_RATE } from '@renderer/config/recording'
import { sendChunksInOrder } from '@renderer/features/recording/recorder/chunk-sender'
import { RunningStatus } from '@shared/types/enums'
import type { LiveEngine } from './engines'
import type { PageSessionOptions } from './session-options'
import type { SessionReport } from './session-report'

const PROBE_INTERVAL_MS = 1000

interface WindowAudioEvents {
  /** The session takes no sound for now, although this window didn't pause it. */
  onHeldBack(): void
  /** It takes sound again. */
  onGoingOn(): void
  /** It will take no more. */
  onRefused(reason: string): void
}

/** Brings what a window hears to its live session, a tenth of a second at a time. */
class WindowAudio {
  private state: 'flowing' | 'waiting' | 'refused' = 'flowing'
  private probedAt = 0

  constructor(
    private readonly group: LiveEngine['group'],
    private readonly events: WindowAudioEvents,
  ) {}

  /** The recorder calls it for one chunk after the other. */
  readonly send = async (chunk: ArrayBuffer): Promise<void> => {
    if (this.state === 'refused' || (this.state === 'waiting' && !(await this.isTakenAgain()))) return
    const { accepted, reason = 'closed' } = await this.group.sendData(chunk)
    if (accepted || reason === 'capture-engine-bypass') return
    if (reason === 'paused') {
      this.state = 'waiting'
      this.events.onHeldBack()
    } else {
      this.refuse(reason)
    }
  }

  /** Also for a failure to send. Only the first one is told. */
  refuse(reason: string): void {
    if (this.state === 'refused') return
    this.state = 'refused'
    this.events.onRefused(reason)
  }

  private async isTakenAgain(): Promise<boolean> {
    if (Date.now() - this.probedAt < PROBE_INTERVAL_MS) return false
    this.probedAt = Date.now()
    // A question that fails is asked again.
    const status = await this.group.getStatus().catch(() => undefined)
    if (status !== RunningStatus.Running) return false
    this.state = 'flowing'
    this.events.onGoingOn()
    return true
  }
}

const BYTES_PER_MS = (2 * REALTIME_BROWSER_PCM_SAMPLE_RATE) / 1000

/** The recording began a little earlier. Silence stands for what the engine missed, so that both count the same times. */
function afterSilence(send: WindowAudio['send'], recordingSince: number): WindowAudio['send'] {
  let isFirst = true
  return async (chunk) => {
    const missedMs = Math.round(performance.now() - recordingSince - chunk.byteLength / BYTES_PER_MS)
    if (isFirst && missedMs > 0) await send(new ArrayBuffer(missedMs * BYTES_PER_MS))
    isFirst = false
    await send(chunk)
  }
}

interface Hearer {
  engine: LiveEngine
  report: SessionReport
  recorderEnd?: Promise<void>
}

interface HearingEvents extends Pick<WindowAudioEvents, 'onHeldBack' | 'onGoingOn'> {
  /** Everything has been sent. */
  onEnded(): Promise<void>
}

/** Starts the window's recorder for a session. It fails with a translation key. */
export async function hearInWindow(options: PageSessionOptions, run: Hearer, events: HearingEvents): Promise<void> {
  const { recorder, startRecorder, explainRecorderFailure, store } = options
  const { report } = run
  const { group } = run.engine
  const audio = new WindowAudio(group, {
    ...events,
    onRefused(reason) {
      report.warn(`runtime-write.rejected.${reason}`, 'Realtime audio chunk rejected')
      recorder.stop()
    },
  })
  const lose = (name: string, message: string) => (error: unknown) => {
    report.warn(name, message, error)
    audio.refuse('error')
  }
  let tellEnd = () => {}
  run.recorderEnd = new Promise((resolve) => {
    tellEnd = resolve
  })
  await startRecorder({
    bufferData: false,
    onData: sendChunksInOrder(
      group.sendSaveData,
      lose('recording-save-write.failed', 'Failed to persist realtime recording save chunk'),
    ),
    onFailed: (error) => report.warn('recorder-failed', 'Recorder failed', error),
    onMicVolume: (volume) => store().setRunningInfo({ volume }),
    async onRecordEnd() {
      await recorder.waitForRealtimePcmIdle()
      tellEnd()
      await events.onEnded()
    },
  })
  if (!recorder.isRecording) throw new Error(explainRecorderFailure(recorder.getLastStartError()))
  const send = afterSilence(audio.send, performance.now())
  await recorder.startRealtimePcmStream({
    onChunk: send,
    onError: lose('runtime-write.failed', 'Failed to send realtime PCM chunk'),
  })
}
