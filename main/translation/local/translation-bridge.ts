import { OBS_LOGGER } from '@main/core/logger'
import { onStandstill } from '@main/core/standstill'
import { followKills } from '@main/engines/memory-kills'
import { type EngineProcess, readTextLines, spawnEngine, waitForExit } from '@main/engines/ml-engine/engine-process'
import { getBinPath } from '@main/engines/ml-engine/runtime'
import { requireSessionEngine } from '@main/engines/ml-engine/stream/stream-process'
import type { OpusMTType } from '@shared/translation/opus-mt'
import { parseRecord } from '@shared/utils/parse-record'

/** Both count while the engine stands still: a slow computer may take its time. */
const READY_TIMEOUT_MS = 120_000
const REQUEST_TIMEOUT_MS = 30_000
const KILL_AFTER_MS = 3000

/** What the engine writes, one object to a line. */
interface EngineMessage {
  type?: string
  id?: string
  texts?: string[]
  message?: string
  value?: number
  stage?: string
}

/** Something that was asked of the engine and has no answer yet. */
interface Waiting<Answer> {
  resolve: (answer: Answer) => void
  reject: (error: Error) => void
  stopWatching(): void
}

interface StartOptions {
  modelDir: string
  modelType: OpusMTType
  /** A fraction from 0 to 1. */
  onProgress?: (value?: number, stage?: string) => void
  /** The engine has gone although nobody stopped it. */
  onDeath?: () => void
  initTimeoutMs?: number
}

/** Owns one process of the ML engine, which has one translation model loaded. */
export class MlEngineTranslationBridge {
  private child: EngineProcess | undefined
  private ready = false
  private reqSeq = 0
  private starting: Waiting<void> | undefined
  private readonly pending = new Map<string, Waiting<string[]>>()

  get isReady(): boolean {
    return this.ready
  }

  /** Completes when the model is loaded. A start that failed leaves the process to `stop`. */
  async start({ modelDir, modelType, onProgress, onDeath, initTimeoutMs = READY_TIMEOUT_MS }: StartOptions) {
    if (this.child) await this.stop()
    requireSessionEngine()
    const context = { binPath: getBinPath(), modelDir, modelType }
    OBS_LOGGER.info({ event: 'translation.bridge.start', message: 'Starting the translation engine', context })

    const nameSignal = followKills()
    const child = spawnEngine(['translate', '--model-dir', modelDir, '--model-type', modelType])
    this.child = child
    readTextLines(child.stderr, (line) => OBS_LOGGER.info({ event: 'translation.bridge.stderr', extra: { line } }))
    readTextLines(child.stdout, (line) => {
      const message: EngineMessage | undefined = parseRecord(line)
      if (!message) OBS_LOGGER.warn({ event: 'translation.bridge.stdout.parse-error', extra: { line } })
      else if (this.child === child) this.handleMessage(message, onProgress)
    })
    // Not "exit": the last answers may still be in the pipe then.
    child.on('close', (code, signal) => {
      if (this.child !== child) return
      OBS_LOGGER.warn({ event: 'translation.bridge.exit', extra: { code, signal } })
      this.forget()
      const end = signal ? `signal=${nameSignal(signal)}` : `code=${code}`
      this.rejectAll(new Error(`ml-engine translate process exited unexpectedly (${end})`))
      onDeath?.()
    })
    child.on('error', (error) => {
      OBS_LOGGER.error({ event: 'translation.bridge.spawn-error', extra: { errMsg: error.message } })
      if (this.child === child) this.rejectAll(error)
    })

    await new Promise<void>((resolve, reject) => {
      const giveUp = () => {
        this.starting = undefined
        reject(new Error(`ml-engine translate ready timeout (${initTimeoutMs}ms)`))
      }
      this.starting = { resolve, reject, stopWatching: onStandstill(() => child.pid, initTimeoutMs, giveUp) }
    })
  }

  /** One text for each, in their order. */
  async translate(texts: string[], timeoutMs = REQUEST_TIMEOUT_MS): Promise<string[]> {
    const { child } = this
    if (!child || !this.ready) throw new Error('ml-engine translate bridge 未就绪')
    const id = `tr_${Date.now()}_${this.reqSeq++}`
    return new Promise((resolve, reject) => {
      const giveUp = () => {
        this.pending.delete(id)
        reject(new Error(`翻译请求超时 (${timeoutMs}ms)`))
      }
      this.pending.set(id, { resolve, reject, stopWatching: onStandstill(() => child.pid, timeoutMs, giveUp) })
      child.stdin.write(`${JSON.stringify({ type: 'translate', id, texts })}\n`)
    })
  }

  /** Completes when the process has gone or was killed. */
  async stop(): Promise<void> {
    const { child } = this
    this.forget()
    this.rejectAll(new Error('[MlEngineTranslationBridge] bridge stopped'))
    if (!child) return
    child.stdin.write('{"type":"quit"}\n')
    await waitForExit(child, KILL_AFTER_MS)
  }

  private forget(): void {
    this.child = undefined
    this.ready = false
  }

  private rejectAll(error: Error): void {
    const waiting = [this.starting, ...this.pending.values()]
    this.starting = undefined
    this.pending.clear()
    for (const one of waiting) {
      one?.stopWatching()
      one?.reject(error)
    }
  }

  private handleMessage(message: EngineMessage, onProgress: StartOptions['onProgress']): void {
    if (message.type === 'ready') {
      this.ready = true
      this.starting?.stopWatching()
      this.starting?.resolve()
      this.starting = undefined
    } else if (message.type === 'progress') {
      onProgress?.(message.value, message.stage)
    } else if (message.type === 'fatal') {
      OBS_LOGGER.error({ event: 'translation.bridge.fatal', extra: { message: message.message } })
      this.rejectAll(new Error(`ml-engine fatal: ${message.message}`))
    } else if (message.type === 'result' || message.type === 'error') {
      this.settleRequest(message)
    }
  }

  /** An answer that comes after its time-out finds nobody. */
  private settleRequest({ type, id = '', texts = [], message }: EngineMessage): void {
    const request = this.pending.get(id)
    this.pending.delete(id)
    request?.stopWatching()
    if (type === 'result') request?.resolve(texts)
    else request?.reject(new Error(message))
  }
}
