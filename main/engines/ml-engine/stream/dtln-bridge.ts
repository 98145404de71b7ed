/*
 * Runs the engine binary as a dtln-daemon child process and exchanges framed packets with it over
 * stdin and stdout. A start spawns the child, sends the handshake and waits for a ready message;
 * after that, audio and resets are written as packets and wait in queues for their answers.
 * Replies carry no identity, so they are matched by order within their own kind. A wanted stop and
 * an unexpected exit both end in detach, which clears the state and rejects whoever still waits.
 */
import { OBS_LOGGER } from '@main/core/logger'
import {
  bytesOfSamples,
  encodeJsonPacket,
  encodePacket,
  MSG_TYPE_AUDIO,
  MSG_TYPE_CONTROL,
  type Packet,
  PacketReader,
  samplesOfBytes,
} from '@shared/ml-engine/packets'
import { parseRecord } from '@shared/utils/parse-record'
import { type EngineProcess, spawnEngine, toArguments, waitForExit } from '../engine-process'
import { getBinPath } from '../runtime'
import { createHandshakePacket } from './handshake'
import { ReplyQueue } from './reply-queue'
import type { DtlnModelPaths } from './stream-options'
import { requireSessionEngine } from './stream-process'

const START_TIMEOUT_MS = 30_000
const REQUEST_TIMEOUT_MS = 10_000
const KILL_AFTER_MS = 3000

/** The engine process that takes the noise out of live audio, packet for packet. */
export class DtlnMlEngineBridge {
  private child: EngineProcess | undefined
  private ready = false
  /**
   * Set while a quit is under way, so that concurrent stops share it and the close handler leaves
   * the clean-up to quit.
   */
  private stopping: Promise<void> | undefined
  private readonly starts = new ReplyQueue(() => this.child?.pid)
  private readonly pendingAudio = new ReplyQueue<Float32Array>(() => this.child?.pid)
  private readonly pendingReset = new ReplyQueue(() => this.child?.pid)

  async start(options: DtlnModelPaths & { initTimeoutMs?: number }): Promise<void> {
    const { model1Path, model2Path, initTimeoutMs = START_TIMEOUT_MS } = options
    // A loop, since another start may have attached a new child while this one waited for the
    // stop.
    while (this.child) await this.stop()
    requireSessionEngine()
    const context = { binPath: getBinPath(), model1Path, model2Path }
    OBS_LOGGER.info({ event: 'voice-enhance.dtln.bridge.start', context })
    const child = spawnEngine(['dtln-daemon', ...toArguments({ model1: model1Path, model2: model2Path })])
    this.attach(child)
    child.stdin.write(createHandshakePacket())
    try {
      await this.starts.expect(initTimeoutMs, `ml-engine dtln ready timeout (${initTimeoutMs}ms)`)
    } catch (error) {
      // After a stop, a later start may already have put another child in place, and this failure
      // must not end that one.
      if (child === this.child) await this.stop()
      throw error
    }
  }

  /** 16 kHz mono. The answer lags by 24 ms and may be a little shorter or longer than the request. */
  async process(samples: Float32Array, timeoutMs = REQUEST_TIMEOUT_MS): Promise<Float32Array> {
    if (!this.ready) throw new Error('ml-engine dtln bridge 未就绪')
    if (samples.length === 0) return new Float32Array()
    // Writing and queueing happen without an await between them, so the reply cannot arrive before
    // its request is in the queue.
    this.sendPacket(MSG_TYPE_AUDIO, bytesOfSamples(samples))
    return this.pendingAudio.expect(timeoutMs, `DTLN 处理超时 (${timeoutMs}ms)`)
  }

  async reset(timeoutMs = REQUEST_TIMEOUT_MS): Promise<void> {
    if (!this.ready) return
    // A reset that has timed out no longer counts as waiting, so a new one may follow; the old
    // one's place in the queue absorbs its late reply.
    if (this.pendingReset.isWaiting) throw new Error('已有 DTLN reset 正在进行中')
    this.sendControl({ type: 'reset' })
    await this.pendingReset.expect(timeoutMs, `DTLN reset 超时 (${timeoutMs}ms)`)
  }

  async stop(): Promise<void> {
    if (this.child) this.stopping ??= this.quit(this.child)
    await this.stopping
  }

  private async quit(child: EngineProcess): Promise<void> {
    this.sendControl({ type: 'quit' })
    await waitForExit(child, KILL_AFTER_MS)
    // No await separates this from the detach, so a close event cannot find stopping cleared while
    // the child is still attached.
    this.stopping = undefined
    this.detach(new Error('dtln bridge stopped'))
  }

  private sendPacket(type: number, payload: Uint8Array): void {
    this.child?.stdin.write(encodePacket(type, payload))
  }

  private sendControl(command: { type: 'reset' | 'quit' }): void {
    this.child?.stdin.write(encodeJsonPacket(MSG_TYPE_CONTROL, command))
  }

  private attach(child: EngineProcess): void {
    this.child = child
    // One reader per child, so that half a packet from a dead process is not joined to the output
    // of the next.
    const reader = new PacketReader()
    child.stdout.on('data', (chunk: Buffer) => {
      if (child === this.child) for (const packet of reader.push(chunk)) this.handlePacket(packet)
    })
    child.stderr.setEncoding('utf8').on('data', (chunk: string) => {
      if (chunk.trim()) OBS_LOGGER.info({ event: 'voice-enhance.dtln.bridge.stderr', message: chunk.trim() })
    })
    // Fails the waiting requests but keeps the child attached; detaching is left to the close
    // event or a stop.
    child.on('error', (error) => child === this.child && this.rejectAll(error))
    child.on('close', (code, signal) => {
      if (child !== this.child || this.stopping) return
      this.detach(new Error(`ml-engine dtln process exited (code=${code}, signal=${signal})`))
    })
  }

  private detach(reason: Error): void {
    this.child = undefined
    this.ready = false
    this.rejectAll(reason)
  }

  private rejectAll(error: Error): void {
    for (const queue of [this.starts, this.pendingAudio, this.pendingReset]) queue.rejectAll(error)
  }

  private handlePacket({ type, payload }: Packet): void {
    if (type === MSG_TYPE_AUDIO) this.pendingAudio.answer(samplesOfBytes(payload))
    else if (type === MSG_TYPE_CONTROL) this.handleControlPacket(parseRecord(payload))
    else OBS_LOGGER.warn({ event: 'voice-enhance.dtln.bridge.unknown-packet', context: { type } })
  }

  private handleControlPacket(control: Record<string, unknown> | undefined): void {
    if (!control) {
      // Without a readable type nobody can tell whose reply this was, so all waiting requests
      // fail.
      this.rejectAll(new Error('DTLN 控制帧 JSON 解析失败'))
    } else if (control.type === 'ready') {
      this.ready = true
      this.starts.answer()
    } else if (control.type === 'reset_done') {
      this.pendingReset.answer()
    } else if (control.type === 'error' || control.type === 'fatal') {
      // An error names no request either, so all fail together, but the bridge stays ready for
      // later ones.
      this.rejectAll(new Error(String(control.message || 'DTLN daemon error')))
    }
  }
}
