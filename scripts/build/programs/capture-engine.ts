import { RUNTIME_BINARY_NAMES } from '@main/core/layout'
import { type Stage, stageNodeProgram } from '../staging'

/** Elsewhere than on Linux the windows record by themselves. */
export async function stageCaptureEngine(stage: Stage): Promise<void> {
  if (process.platform !== 'linux') return
  const { captureEngine: name } = RUNTIME_BINARY_NAMES
  await stageNodeProgram(stage, { name, entries: { main: 'programs/capture-engine/main.ts' } })
}
