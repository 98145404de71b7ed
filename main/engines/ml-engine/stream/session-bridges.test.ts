/*
 * Tests the two bridges against fake engines, which are short scripts that play the process at the
 * other end. The scripts decide when to answer, stay silent or exit, which brings about cases that
 * are hard to get from a real engine: late replies, split reads, sudden death and a full pipe.
 * Each group shares one bridge among its tests and stops it after each of them, so every test has
 * to start it anew.
 */
import { once } from 'node:events'
import { OBS_LOGGER } from '@main/core/logger'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { fakeEngineCalls, installFakeEngine, isAlive, TEST_TRANSDUCER } from '../../../../tests/support/ml-engine'
import { shareAsrWarmup } from '../warmup-registry'
import { DtlnMlEngineBridge } from './dtln-bridge'
import { MlEngineStreamBridge } from './stream-bridge'
import { buildDictationStreamBridgeOptions } from './stream-options'

describe('the streaming bridge', () => {
  const options = buildDictationStreamBridgeOptions({ model: TEST_TRANSDUCER, modelLocation: '/models' })
  const bridge = new MlEngineStreamBridge()
  const READY = `say({ type: 'ready', provider: 'cpu', load_ms: 7 }); linger();`

  function start(script: string) {
    // Installed first, because the bridge launches its process during the start.
    installFakeEngine(script)
    return bridge.start(options)
  }

  afterEach(async () => {
    bridge.prepareForReuse()
    await bridge.stop()
  })

  test('sends 16-bit samples as floats, and passes on cleaned text only', async () => {
    // The fake reads each payload as 32-bit floats and puts them into the commit text, where the
    // test can see what the conversion made. The bytes are copied first because a Buffer may be a
    // view into a larger shared one.
    const ready = await start(`${READY} onPacket(({ audio }) => {
      if (!audio) return
      say({ type: 'preview', text: '<|en|>' })
      say({ type: 'commit', text: '<|en|> ' + new Float32Array(Uint8Array.from(audio).buffer), start_sec: 1, end_sec: 2 })
    })`)
    expect(ready).toEqual({ provider: 'cpu', totalMs: 7 })
    const preview = vi.fn()
    bridge.on('preview', preview)
    // One byte holds no whole sample, so nothing of it may show up in the commit.
    bridge.handleChunkInt16(Buffer.of(9))
    // The slice begins at an odd offset, where an Int16Array could not be laid over it. The bytes
    // 0, 0x80 are -32768 and give -1; 0, 0x40 are 16384 and give 0.5; the last 9 is left out.
    bridge.handleChunkInt16(Buffer.of(9, 0, 0x80, 0, 0x40, 9).subarray(1))
    expect(await once(bridge, 'commit')).toEqual(['-1,0.5', { startMs: 1000, endMs: 2000 }])
    // The marker alone cleans down to nothing, so no preview is due. The fake sent it before the
    // commit, so it has been handled by now.
    expect(preview).not.toHaveBeenCalled()
  })

  test.each([
    ['process.exit(255)', 'ml-engine process exited with code=255'],
    [`say({ type: 'error', message: 'no model' }); linger()`, 'no model'],
  ])('a start fails at once after %s, and leaves no process', async (script, message) => {
    await expect(start(script)).rejects.toThrow(message)
    await expect.poll(() => isAlive(fakeEngineCalls()[0]!.pid)).toBe(false)
  })

  test.each([
    ['', 'ml-engine process exited with code=9'],
    [`say({ type: 'error', message: 'out of memory' })`, 'out of memory'],
  ])("an engine's death is one error, and fails the flush", async (lastWords, message) => {
    await start(`${READY} onPacket(({ cmd }) => { if (cmd === 'flush') { ${lastWords}; process.exit(9) } })`)
    const errors: string[] = []
    bridge.on('error', (error) => errors.push(error))
    await expect(bridge.flush()).rejects.toThrow('exited with code=9')
    // There is one error event either way, with the engine's own last message if it sent one. A
    // flush after the death resolves to an empty text.
    expect([errors, bridge.isReady(), await bridge.flush()]).toEqual([[message], false, ''])
  })

  test('a late answer to a flush is not taken for the next one', async () => {
    // Silent at the first flush, the fake answers twice at the second, so the text "late" belongs
    // to the request that has timed out.
    await start(`${READY} let asked = 0; onPacket(({ cmd }) => {
      if (cmd !== 'flush' || ++asked < 2) return
      for (const text of ['late', 'own']) { say({ type: 'commit_done', text }); say({ type: 'flushed' }) }
    })`)
    await expect(bridge.flush({ timeoutMs: 1 })).rejects.toThrow('flush 超时')
    expect(await bridge.flush({ emitCommitDone: true })).toBe('own')
  })

  test('a second stop waits for the first; audio is dropped while the engine does not read', async () => {
    await start(READY)
    const warn = vi.spyOn(OBS_LOGGER, 'warn')
    // The loop never awaits, so the pipe gets no chance to report that it has drained, and the
    // chunks after it fills are dropped.
    for (let chunk = 0; chunk < 1000; chunk++) bridge.handleChunkFloat32(new Float32Array(1600))
    // 1600 floats are 6400 bytes, which at 64 bytes per millisecond make 100 ms. The first drop is
    // logged, and the others fall within the five-second interval.
    expect(warn.mock.calls).toMatchObject([[{ message: 'Dropped 1 chunks under backpressure (~100ms audio)' }]])

    const error = vi.fn()
    // The expectation is attached before the stop, so the rejection finds a handler. A wanted stop
    // fails the waiting reset but emits no error event.
    const reset = expect(bridge.on('error', error).reset()).rejects.toThrow('bridge stopped')
    void bridge.stop()
    await bridge.stop()
    expect(isAlive(fakeEngineCalls()[0]!.pid)).toBe(false)
    await reset
    expect(error).not.toHaveBeenCalled()
  })

  test('a start that is stopped while it waits for a warm-up starts nothing', async () => {
    // The shared warm-up holds the start back for 20 ms, during which the stop arrives.
    void shareAsrWarmup('model', () => new Promise((resolve) => setTimeout(resolve, 20)))
    const started = expect(start(READY)).rejects.toThrow('bridge stopped')
    await bridge.stop()
    await started
    expect(bridge.getPid()).toBeUndefined()
  })
})

describe('the voice enhancement bridge', () => {
  const bridge = new DtlnMlEngineBridge()
  const READY = `control({ type: 'ready' });`

  function start(script: string, initTimeoutMs?: number) {
    // A packet is a type byte, a length in four little-endian bytes and the payload. Just the
    // lowest length byte is filled in, so payloads here must stay under 256 bytes. The quit
    // handler lets a stop finish without a kill.
    installFakeEngine(`const packet = (type, bytes) => Buffer.concat([Buffer.of(type, bytes.length, 0, 0, 0), bytes])
      const control = (message) => process.stdout.write(packet(2, Buffer.from(JSON.stringify(message))))
      onPacket(({ type }) => type === 'quit' && process.exit()); ${script}`)
    return bridge.start({ model1Path: '1.onnx', model2Path: '2.onnx', initTimeoutMs })
  }

  afterEach(() => bridge.stop())

  test('a late reply never answers the next request, however the reads fall', async () => {
    // The first reply is held back until the second request, and both then follow a packet of
    // unknown type. Each reply is 5 + 4 = 9 bytes, so leaving the last 6 for later cuts through
    // the header of the second.
    await start(`${READY} const replies = []; onPacket(({ audio }) => {
      if (!audio || replies.push(packet(1, audio)) < 2) return
      const bytes = Buffer.concat([packet(9, Buffer.of(1)), ...replies])
      process.stdout.write(bytes.subarray(0, -6))
      setTimeout(() => process.stdout.write(bytes.subarray(-6)), 20)
    })`)
    await expect(bridge.process(Float32Array.of(1), 1)).rejects.toThrow('DTLN 处理超时 (1ms)')
    expect(await bridge.process(Float32Array.of(2))).toEqual(Float32Array.of(2))
  })

  test('an error fails those who wait; an exit also those who come later', async () => {
    // One sample is 4 bytes and brings an error message; two samples are 8 bytes and end the
    // process.
    await start(
      `${READY} onPacket(({ audio }) => audio && (audio.length === 4 ? control({ type: 'error' }) : process.exit(4)))`,
    )
    const reset = expect(bridge.reset()).rejects.toThrow('DTLN daemon error')
    await expect(bridge.reset()).rejects.toThrow('已有 DTLN reset 正在进行中')
    // One error message fails both this request and the reset that is still waiting, yet the
    // bridge accepts the next request.
    await expect(bridge.process(Float32Array.of(1))).rejects.toThrow('DTLN daemon error')
    await reset
    await expect(bridge.process(Float32Array.of(1, 2))).rejects.toThrow('exited (code=4, signal=null)')
    await expect(bridge.process(Float32Array.of(1))).rejects.toThrow('未就绪')
  })

  test('a daemon that never gets ready is stopped', async () => {
    await expect(start('', 50)).rejects.toThrow('ml-engine dtln ready timeout (50ms)')
    // No polling is needed, since a failed start waits for its process to stop before it rejects.
    expect(fakeEngineCalls().filter(({ pid }) => isAlive(pid))).toEqual([])
  })
})
