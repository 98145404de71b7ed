import { CUSTOM_AUDIO_FILES } from '@renderer/config/resources'
import { toPageAddress } from '@shared/page-address'

/** The name under which the worklet registers itself. */
export const REALTIME_PCM_TAP_PROCESSOR_NAME = 'qm-realtime-pcm-tap-processor'

interface TapOptions {
  audioContext: AudioContext
  sourceNode: AudioNode
  chunkDurationMs: number
  onChunk(samples: Float32Array): void
  onError?(error: Error): void
}

type TapMessage = { type: 'chunk'; samples: ArrayBuffer } | { type: 'error'; message: string }

/** Listens to a node of the audio graph and hands its sound over in blocks of equal length. */
export class RealtimePcmTap {
  private node?: AudioWorkletNode
  private sink?: GainNode

  constructor(private readonly options: TapOptions) {}

  async start(): Promise<void> {
    const { audioContext, sourceNode, chunkDurationMs } = this.options
    if (this.node) return
    if (!audioContext.audioWorklet) throw new Error('AudioWorklet is not available in current renderer')
    await audioContext.audioWorklet.addModule(toPageAddress(CUSTOM_AUDIO_FILES.realtimePcmTapWorklet))

    const node = new AudioWorkletNode(audioContext, REALTIME_PCM_TAP_PROCESSOR_NAME, {
      numberOfInputs: 1,
      numberOfOutputs: 1,
      outputChannelCount: [1],
      processorOptions: { sampleRate: audioContext.sampleRate, chunkDurationMs },
    })
    node.port.onmessage = ({ data }) => this.receive(data)
    // A node is only run while it leads to the output. Nothing is heard of it there.
    const sink = new GainNode(audioContext, { gain: 0 })
    sourceNode.connect(node).connect(sink).connect(audioContext.destination)
    this.node = node
    this.sink = sink
  }

  pause(): void {
    this.node?.port.postMessage({ type: 'pause' })
  }

  resume(): void {
    this.node?.port.postMessage({ type: 'resume' })
  }

  stop(): void {
    const { node, sink } = this
    if (!node) return
    node.port.postMessage({ type: 'reset' })
    this.options.sourceNode.disconnect(node)
    node.disconnect()
    sink?.disconnect()
    this.node = undefined
    this.sink = undefined
  }

  private receive(message?: TapMessage): void {
    if (message?.type === 'chunk') this.options.onChunk(new Float32Array(message.samples))
    if (message?.type === 'error') this.options.onError?.(new Error(message.message))
  }
}
