import { checkSaveInfo } from '@main/capture/recorder/save-info'
import { stayAwakeFor } from '@main/core/awake'
import { appLanguage } from '@main/core/language'
import { observeOperation } from '@main/core/observe'
import { modelUse } from '@main/models/model-use'
import { notification, type Sender } from '@platform'
import { REALTIME_SESSION_START_CANCELLED_MESSAGE } from '@shared/constants/live/defaults'
import { I18nKey } from '@shared/i18n/keys'
import { getI18nTexts } from '@shared/i18n/shell-texts'
import type { LiveChannels } from '@shared/live/live-channels'
import type { LiveNote, RealtimeData, RealtimeSendAudioResult } from '@shared/live/stream-group'
import { tryGetErrorMessage } from '@shared/log/errors'
import { RunningStatus } from '@shared/types/enums'
import type { LiveScope } from '@shared/types/live-scope'
import type { SaveInfo } from '@shared/types/recording'
import { type AudioPath, LiveSession } from './live-session'
import type { CreateSpeechEngine } from './speech-engine'

interface LiveGroupOptions<Request extends object> {
  scope: LiveScope
  logName: string
  channels: LiveChannels
  /** Takes what a page asked for. Throws when no engine can do it. */
  prepare(request: Request): { model: string; createEngine: CreateSpeechEngine }
}

/** Whoever speaks on must learn that nobody listens any more, and the page that would say so has gone. */
async function tellLoss(): Promise<void> {
  const body = getI18nTexts(appLanguage.current).backend.errors.liveSessionLost
  await notification.show({ title: 'Quillmere', body })
}

/** Of the last session of each source to be stopped. Its other engine tells of words and of the end in the same place. */
const endings = new Map<LiveScope, Promise<void>>()

/** What pages may do with one engine's live sessions of one source, of which there is one at a time. */
export class LiveGroup<Request extends { note?: LiveNote }> {
  private session?: LiveSession
  private isStarting = false
  private stopping?: Promise<string>
  private last: Pick<LiveSession, 'runLog' | 'latestRealtimeData'> = {
    runLog: '',
    latestRealtimeData: { text: '', isNew: false },
  }

  constructor(private readonly options: LiveGroupOptions<Request>) {}

  /** Also while it starts, pauses and ends. */
  get running(): boolean {
    return this.session !== undefined
  }

  get isStopping(): boolean {
    return this.stopping !== undefined
  }

  async isRunning(): Promise<boolean> {
    return this.running
  }

  async getStatus(): Promise<RunningStatus> {
    return this.session?.status ?? RunningStatus.Closed
  }

  getLatestRealtimeData(): RealtimeData {
    return (this.session ?? this.last).latestRealtimeData
  }

  /** Answers nothing when a session already runs. A session ends with the page that began it, and is saved then. */
  async start(request: Request, saveInfo: SaveInfo, sender: Sender): Promise<{ audioPath: AudioPath } | undefined> {
    await endings.get(this.options.scope)?.catch(() => {})
    if (sender.isGone()) return undefined
    if (this.isStarting) throw new Error(I18nKey.error.taskAlreadyRunning)
    if (this.session) return undefined
    const { scope, logName, channels, prepare } = this.options
    const { model, createEngine } = prepare(request)
    const session = new LiveSession({
      scope,
      logName,
      channels,
      saveInfo: checkSaveInfo(saveInfo),
      note: request.note,
      createEngine,
      onEnd: () => finish(),
    })
    const releaseModel = modelUse.keep(model)
    const forgetPage = sender.onGone((why) => {
      if (why === 'crashed') void tellLoss()
      void this.stop()
    })
    const finish = () => {
      this.last = session
      this.session = undefined
      stayAwakeFor(this, false)
      releaseModel()
      forgetPage()
    }
    this.session = session
    stayAwakeFor(this, true)
    this.isStarting = true
    return observeOperation({
      event: 'realtime.start',
      context: { logName, model, saveAudio: saveInfo.isSave },
      handler: async (collector) => {
        try {
          const audioPath = await session.start()
          collector.end({ status: 'success', message: 'Live session started', context: { audioPath } })
          return { audioPath }
        } catch (error) {
          finish()
          const isCancelled = tryGetErrorMessage(error) === REALTIME_SESSION_START_CANCELLED_MESSAGE
          if (isCancelled) collector.end({ status: 'cancel', message: 'Live session start cancelled' })
          throw error
        } finally {
          this.isStarting = false
        }
      },
    })
  }

  async sendData(chunk: ArrayBuffer | Uint8Array): Promise<RealtimeSendAudioResult> {
    return this.session?.sendData(new Uint8Array(chunk)) ?? { accepted: false, reason: 'closed' }
  }

  async sendSaveData(chunk?: ArrayBuffer | Uint8Array): Promise<void> {
    if (chunk) this.session?.sendSaveData(new Uint8Array(chunk))
  }

  async pause(): Promise<void> {
    await this.session?.pause()
  }

  async resume(): Promise<void> {
    await this.session?.resume()
  }

  /** Answers the run log, also that of a session that has already ended. All callers share one stop. */
  stop(): Promise<string> {
    this.stopping ??= this.finish().finally(() => {
      this.stopping = undefined
    })
    return this.stopping
  }

  /** Undoes a start, also one that has just succeeded: nothing is kept, and no end is told. */
  async cancel(): Promise<void> {
    if (this.isStarting) this.session?.cancelStart()
    else await this.session?.discard()
  }

  private async finish(): Promise<string> {
    const { session } = this
    if (!session) return this.last.runLog
    if (this.isStarting) {
      session.cancelStart()
    } else {
      const ending = session.end()
      endings.set(this.options.scope, ending)
      await ending
    }
    return session.runLog
  }
}
