/*
 * Checks that both inputs exist, has ffmpeg write the merged film aside, and checks its size
 * there. The outcome is noted in the observed operation, and a failure is also thrown to the
 * caller.
 */
import { stat } from 'node:fs/promises'
import { pathExists } from '@main/core/files'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { writeAsideByProgram } from '@main/core/open-place'
import { tryGetErrorMessage } from '@shared/log/errors'
import { mediaInput } from './media-input'
import { FFMPEG_IGNORE_LOG } from './presets'
import { execFfmpeg, type FfmpegResult } from './run-ffmpeg'

/**
 * The maps count inputs by their order, so the picture's file must come first in the arguments.
 * The shorter stream sets the end: 10 seconds of picture with 8 of sound give about 8.
 */
const STREAMS = ['-c:v', 'copy', '-c:a', 'aac', '-b:a', '128k', '-map', '0:v:0', '-map', '1:a:0', '-shortest']

/** Joins the picture of one file and the sound of another. The inputs stay. */
export function mergeVideoAudio(
  videoPath: string,
  audioPath: string,
  outputPath: string,
  signal?: AbortSignal,
): Promise<FfmpegResult> {
  return observeOperation({
    event: 'ffmpeg.merge',
    context: { videoPath, audioPath, outputPath },
    handler: async (operation) => {
      operation.addMessage('Merging audio and video')
      // Stands before the `try`, as a missing input has already ended the operation as failed when
      // it throws.
      await requireInput(operation, 'Video', videoPath)
      await requireInput(operation, 'Audio', audioPath)
      const args = [...mediaInput(videoPath), ...mediaInput(audioPath), ...STREAMS, ...FFMPEG_IGNORE_LOG, '-y']
      operation.addExtra({ args })
      try {
        // The fields are evaluated in order, so the size is taken only after ffmpeg is done.
        const { result, fileSize } = await writeAsideByProgram(outputPath, async (aside) => ({
          result: await execFfmpeg([...args, aside], { signal }),
          fileSize: await sizeOfMerged(aside),
        }))
        operation.end({ status: 'success', message: 'Merge completed', context: { outputPath, fileSize } })
        return result
      } catch (error) {
        operation.end({ status: 'fail', message: 'Merge failed', extra: { error: tryGetErrorMessage(error) } })
        throw error
      }
    },
  })
}

async function requireInput(operation: OperationCollector, kind: 'Video' | 'Audio', path: string): Promise<void> {
  if (await pathExists(path)) return
  const missing = kind.toLowerCase()
  operation.end({ status: 'fail', message: `${kind} file not found`, extra: { missing, [`${missing}Path`]: path } })
  throw new Error(`${kind} file not found: ${path}`)
}

async function sizeOfMerged(path: string): Promise<number> {
  // Throws within the writing step, so a missing or empty result counts as a failed merge even if
  // ffmpeg reported success.
  if (!(await pathExists(path))) throw new Error('Merged file was not created')
  const { size } = await stat(path)
  if (size === 0) throw new Error('Merged file is empty')
  return size
}
