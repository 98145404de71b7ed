import { isManualStop } from '@main/core/manual-stop'
import { tryGetErrorMessage } from '@shared/log/errors'
import { ffmpegAction } from './ffmpeg.action'

/** A desktop that ends a session ends each of its programs once, and the application then still joins what it has. */
export const persistently = <Result>(run: () => Promise<Result>): Promise<Result> =>
  run().catch((error) => {
    if (!isManualStop(error)) throw error
    return run()
  })

export const execPersistently: typeof ffmpegAction.execFfmpeg = (...call) =>
  persistently(() => ffmpegAction.execFfmpeg(...call))

/** Answers also what ffmpeg says of a file that it cannot read. */
export async function askFfmpeg(args: string[]): Promise<string> {
  const { all } = await execPersistently(args).catch((error) => {
    if (isManualStop(error)) throw error
    return { all: tryGetErrorMessage(error) }
  })
  return all
}
