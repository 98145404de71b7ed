import { installedPath, loadAddon } from './install'
import { readOnnxFile } from './onnx-file'

interface TensorData {
  float32: Float32Array
  int64: BigInt64Array
  bool: Uint8Array
}

/** The runtime makes its results with this constructor and reads its inputs by these fields. */
export class Tensor<Type extends keyof TensorData = 'float32'> {
  readonly location = 'cpu'

  constructor(
    readonly type: Type,
    readonly data: TensorData[Type],
    readonly dims: readonly number[],
  ) {}
}

export type AnyTensor = Tensor | Tensor<'int64'> | Tensor<'bool'>
export type Feeds = Record<string, AnyTensor | undefined>

interface Session {
  loadModel(path: string, options: object): void
  readonly inputMetadata: { name: string }[]
  readonly outputMetadata: { name: string }[]
  run(feeds: Feeds, fetches: Record<string, null>, options: object): Record<string, Tensor>
}

/** onnxruntime-node's addon. Its wrapper would put a turn of the event loop into each of 250 calls a second. */
interface OnnxRuntime {
  initOrtOnce(logLevel: number, tensor: typeof Tensor): void
  InferenceSession: new () => Session
}

const LOG_ERRORS_ONLY = 3
let runtime: OnnxRuntime | undefined

export interface OpenModel {
  inputNames: string[]
  outputNames: string[]
  run(feeds: Feeds): Record<string, Tensor>
}

export function openModel(path: string, threads = 1): OpenModel {
  readOnnxFile(path)
  if (!runtime) {
    runtime = loadAddon<OnnxRuntime>(installedPath('onnxruntime', 'onnxruntime_binding.node'))
    runtime.initOrtOnce(LOG_ERRORS_ONLY, Tensor)
  }
  const session = new runtime.InferenceSession()
  session.loadModel(path, { intraOpNumThreads: threads, interOpNumThreads: 1 })
  const outputNames = session.outputMetadata.map(({ name }) => name)
  const fetches = Object.fromEntries(outputNames.map((name) => [name, null]))
  return {
    inputNames: session.inputMetadata.map(({ name }) => name),
    outputNames,
    run: (feeds) => session.run(feeds, fetches, {}),
  }
}

/** A model as a function from its inputs to its outputs, both in the file's order. */
export function loadModel(path: string): (inputs: Tensor[]) => Tensor[] {
  const { inputNames, outputNames, run } = openModel(path)
  return (inputs) => {
    const outputs = run(Object.fromEntries(inputNames.map((name, index) => [name, inputs[index]])))
    return outputNames.map((name) => outputs[name] as Tensor)
  }
}
