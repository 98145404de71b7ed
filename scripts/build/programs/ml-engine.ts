import { cp } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { RUNTIME_BINARY_NAMES } from '@main/core/layout'
import { ROOT } from '../../setup/folders.mjs'
import { type Stage, stageNodeProgram } from '../staging'

const NATIVE_FILE = /\.(node|dll|dylib|so(\.\d+)*)$/
/** Shader compilers for ONNX Runtime's WebGPU provider, which nothing here uses. */
const UNUSED = ['dxcompiler.dll', 'dxil.dll']

function copyNativeFiles(source: string, target: string): Promise<void> {
  const filter = (path: string) => path === source || (NATIVE_FILE.test(path) && !UNUSED.includes(basename(path)))
  return cp(source, target, { recursive: true, dereference: true, filter })
}

/** The program, this platform's two native runtimes (sherpa-onnx; ONNX Runtime for DTLN) and the voice detector. */
export async function stageMlEngine(stage: Stage): Promise<void> {
  const { platform, arch } = process
  const packages = join(ROOT, 'node_modules')
  const program = { name: RUNTIME_BINARY_NAMES.mlEngine, entries: { main: 'programs/ml-engine/main.ts' } }
  // One after the other, so that nothing is still being written when one of them fails.
  await stageNodeProgram(stage, program)
  await copyNativeFiles(
    join(packages, `sherpa-onnx-${platform === 'win32' ? 'win' : platform}-${arch}`),
    join(stage.folder, 'sherpa-onnx-capi'),
  )
  await copyNativeFiles(
    join(packages, 'onnxruntime-node/bin/napi-v6', platform, arch),
    join(stage.folder, 'onnxruntime'),
  )
  await cp(join(ROOT, 'programs/ml-engine/models'), join(stage.folder, 'models'), { recursive: true })
}
