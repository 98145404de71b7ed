import { RUNTIME_BINARY_NAMES } from '@main/core/layout'
import { type Stage, stageNodeProgram } from '../staging'

/** The keyboards and windows of other systems than Linux would need a program of their own. */
export async function stageCli(stage: Stage): Promise<void> {
  if (process.platform !== 'linux') return
  await stageNodeProgram(stage, { name: RUNTIME_BINARY_NAMES.cli, entries: { main: 'programs/cli/main.ts' } })
}
