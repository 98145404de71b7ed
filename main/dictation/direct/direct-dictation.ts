import { Recorder } from '@main/capture/recorder/recorder'
import { checkSaveInfo } from '@main/capture/recorder/save-info'
import { startStreamFfmpeg } from '@main/converter/stream-decoder'
import type { Dispatch } from '@main/core/events/default-targets'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import { modelUse } from '@main/models/model-use'
import type { Sender } from '@platform'
import type { RealtimeData } from '@shared/live/stream-group'
import { RunningStatus } from '@shared/types/enums'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import type { SaveInfo } from '@shared/types/recording'
import { Windows } from '@shared/types/windows'
import type { DictationEngine, DictationEngineConfig } from '../engine/dictation-engine'
import { DictationListener } from '../engine/dictation-listener'
import { wordEngineFailure } from '../engine/engine-failure'
import { recordOf } from '../engine/engine-settings'
import { DictationWindowManager } from '../window/dictation-window-manager'
import { WebmDecoder } from './webm-decoder'

type Chunk = ArrayBuffer | Uint8Array

/** While somebody speaks into another program, the window at their cursor shows their own words alone. */
const tell: Dispatch = (...event) => {
  if (DictationWindowManager.shared.isVisible()) syncDispatchAction.sendMessageToWindow(Windows.MainWindow, ...event)
  else syncDispatchAction.dispatch(...event)
}

/** Dictation for a page that sends the sound itself. The text goes out in events, and is typed nowhere. */
export class DirectDictation {
  /** In these states, a further start does nothing. */
  protected readonly busy: RunningStatus[] = [RunningStatus.Running]
  protected readonly mostChunkBytes: number = Number.POSITIVE_INFINITY
  private status = RunningStatus.Closed
  /** The text comes as a whole, at a pause and at the end. */
  private isBatch = false
  /** None once it has failed for good. */
  private engine?: DictationEngine
  private decoder?: WebmDecoder
  private recorder = new Recorder()
  private latest: RealtimeData = { text: '', isNew: false }
  /** Since the last start or pause. Those that a pause does not tell stay until the resume. */
  protected lines: string[] = []
  private log = ''
  private page?: Sender
  private release = () => {}
  private lastTurn: Promise<unknown> = Promise.resolve()

  isRunning(): boolean {
    return this.busy.includes(this.status)
  }

  /**
   * A chunk of a WebM stream, cut anywhere. Answers whether it is heard, once there is room for more. After a pause, a new
   * stream begins.
   */
  sendData(webm: Chunk): Promise<boolean> {
    return this.take(webm, async (chunk) => {
      this.decoder ??= new WebmDecoder((await startStreamFfmpeg('webm'))(), {
        decoded: (pcm) => this.engine?.write(pcm),
        complained: (text) => this.tellError(text),
        failed: (error) => this.fail(error),
      })
      const writing = this.decoder.write(chunk)
      // The page learns when the disk is full, and is heard all the same.
      this.recorder.write(chunk)
      await writing
    })
  }

  /** 16 kHz mono, in signed 16-bit samples. */
  sendPcmData(pcm: Chunk): Promise<boolean> {
    return this.take(pcm, async (chunk) => this.engine?.write(chunk))
  }

  /** A page may send anything. What is no list is ignored. */
  async sendBuffers(chunks: Chunk[]): Promise<void> {
    if (Array.isArray(chunks)) await Promise.all(chunks.map((chunk) => this.sendData(chunk)))
  }

  async sendPcmBuffers(chunks: Chunk[]): Promise<void> {
    if (Array.isArray(chunks)) await Promise.all(chunks.map((chunk) => this.sendPcmData(chunk)))
  }

  pause(isWaitDictationDone = false): Promise<void> {
    return this.inTurn(async () => {
      if (this.status === RunningStatus.Closed) return
      const text = await this.complete(isWaitDictationDone)
      if (this.status === RunningStatus.Running) this.status = RunningStatus.Paused
      const isTold = text !== '' && (isWaitDictationDone || this.isBatch)
      if (isTold) this.lines = []
      tell(Channel.DictationRunPause, isTold ? { text, isNew: true } : null)
    })
  }

  /** Also goes on after a stream that could not be decoded. */
  resume(): Promise<void> {
    return this.inTurn(async () => {
      if (this.status === RunningStatus.Closed || this.status === RunningStatus.Running) return
      if (!this.engine) throw wordEngineFailure(new Error('No engine is left'))
      // Without a pause since the decoder failed, the same text goes on.
      if (!this.decoder) this.lines = []
      this.status = RunningStatus.Running
      this.decoder = undefined
      this.log = ''
      await this.engine.resume()
      tell(Channel.DictationRunning)
    })
  }

  /** Ends everything at once, and tells nobody. */
  cleanup(): Promise<void> {
    // Whoever waits for the engine or the decoder waits no longer, and the turn comes soon.
    const disposing = Promise.all([this.engine?.dispose(), this.decoder?.kill()])
    return this.inTurn(async () => {
      await disposing
      await this.letGo()
    })
  }

  protected begin(config: DictationEngineConfig, saveInfo: SaveInfo, sender: Sender): Promise<void> {
    return this.inTurn(async () => {
      if (this.isRunning() && !this.page?.isGone()) return
      await this.close()
      this.page = sender
      const letModelGo = modelUse.keep(config.modelLocation)
      // When its turn comes, the session may be another page's.
      const forgetPage = sender.onGone(() => void this.inTurn(async () => this.page?.isGone() && this.close()))
      this.release = () => {
        letModelGo()
        forgetPage()
      }
      this.status = RunningStatus.Running
      this.isBatch = recordOf(config.engineParams).batchMode === true
      this.latest = { text: '', isNew: false }
      this.lines = []
      this.log = ''
      this.recorder = new Recorder()
      this.engine = this.createEngine(config)
      try {
        await this.recorder.start(checkSaveInfo(saveInfo))
        await this.engine.start()
      } catch (error) {
        await this.letGo()
        throw wordEngineFailure(error)
      }
      tell(Channel.DictationRunning)
    })
  }

  /** Answers the text since the last pause, once all that was sent is text. */
  protected end(): Promise<{ text: string; runLog: string }> {
    return this.inTurn(async () => ({ text: await this.close(), runLog: this.log }))
  }

  /** All requests take turns, so that sound is heard where it belongs. */
  private inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const turn = this.lastTurn.then(work)
    this.lastTurn = turn.catch(() => {})
    return turn
  }

  private take(given: Chunk, hear: (chunk: Uint8Array) => Promise<void>): Promise<boolean> {
    const chunk = new Uint8Array(given)
    return this.inTurn(async () => {
      if (chunk.length === 0) return false
      let reason: string | undefined
      if (this.status !== RunningStatus.Running) reason = this.status.toLowerCase()
      else if (chunk.length > this.mostChunkBytes) reason = 'too-large'
      else await hear(chunk)
      if (reason) OBS_LOGGER.warn({ event: `dictation.sound-refused.${reason}`, message: 'Sound was not taken' })
      return !reason
    })
  }

  private async close(): Promise<string> {
    if (this.status === RunningStatus.Closed) return ''
    const text = await this.complete()
    if (this.isBatch && text) tell(Channel.DictationRunPause, { text, isNew: true })
    await this.letGo()
    tell(Channel.DictationRunClose, this.report())
    // Without any text, the lines are from before a pause.
    return this.isBatch ? text : text && this.lines.join('\n')
  }

  private async complete(isRevised = false): Promise<string> {
    await this.decoder?.finish()
    this.decoder = undefined
    const text = await this.engine?.pause(isRevised).catch(() => undefined)
    return text ?? this.lines.join('\n')
  }

  private async letGo(): Promise<void> {
    this.status = RunningStatus.Closed
    // The file holds the sound of all streams, but may state the length of one alone. The log tells of a failure.
    await Promise.allSettled([this.decoder?.kill(), this.engine?.dispose(), this.recorder.saveRecordFile()])
    this.decoder = this.engine = undefined
    this.release()
  }

  private createEngine(config: DictationEngineConfig): DictationEngine {
    return new DictationListener(config, {
      text: (data) => this.hear(data),
      log: (text) => {
        this.log += text
      },
      failed: (error) => {
        // Nobody will know better.
        if (this.latest.text && !this.latest.isNew) this.hear({ ...this.latest, isNew: true })
        this.engine = undefined
        this.fail(error)
      },
    })
  }

  private hear(data: RealtimeData): void {
    this.latest = data
    if (data.isNew) {
      this.lines.push(data.text)
      this.log += `${data.text}\n`
    }
    if (!this.isBatch) tell(Channel.DictationRunData, data)
  }

  private fail(error: Error): void {
    this.status = RunningStatus.Error
    this.tellError(error.message, wordEngineFailure(error).message)
  }

  private tellError(cause: string, error = cause): void {
    this.log += `${cause}\n`
    tell(Channel.DictationRunError, { ...this.report(), error })
  }

  private report() {
    return { log: this.log, latestRealtimeData: this.latest, saveFilePath: this.recorder.saveFilePath }
  }
}
