import { installedPath, loadAddon } from './install'
import { readOnnxFile } from './onnx-file'

/** The runtime makes its results with this constructor and reads its inputs by these fields. */
export class Tensor {
  readonly location = 'cpu'

  constructor(
    readonly type: 'float32',
    readonly data: Float32Array,
    readonly dims: readonly number[],
  ) {}
}

interface Session {
  loadModel(path: string, options: object): void
  readonly inputMetadata: { name: string }[]
  readonly outputMetadata: { name: string }[]
  run(feeds: Record<string, Tensor | undefined>, fetches: Record<string, null>, options: object): Record<string, Tensor>
}

/** onnxruntime-node's addon. Its wrapper would put a turn of the event loop into each of 250 calls a second. */
interface OnnxRuntime {
  initOrtOnce(logLevel: number, tensor: typeof Tensor): void
  InferenceSession: new () => Session
}

const LOG_ERRORS_ONLY = 3
let runtime: OnnxRuntime | undefined

/** A model as a function from its inputs to its outputs, both in the file's order. */
export function loadModel(path: string): (inputs: Tensor[]) => Tensor[] {
  readOnnxFile(path)
  if (!runtime) {
    runtime = loadAddon<OnnxRuntime>(installedPath('onnxruntime', 'onnxruntime_binding.node'))
    runtime.initOrtOnce(LOG_ERRORS_ONLY, Tensor)
  }
  const session = new runtime.InferenceSession()
  session.loadModel(path, { intraOpNumThreads: 1, interOpNumThreads: 1 })
  const inputNames = session.inputMetadata.map(({ name }) => name)
  const outputNames = session.outputMetadata.map(({ name }) => name)
  const fetches = Object.fromEntries(outputNames.map((name) => [name, null]))
  return (inputs) => {
    const outputs = session.run(Object.fromEntries(inputNames.map((name, index) => [name, inputs[index]])), fetches, {})
    return outputNames.map((name) => outputs[name] as Tensor)
  }
}
