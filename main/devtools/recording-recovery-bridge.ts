import { copyFile, mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { utilsAction } from '@main/files/utils.action'

declare global {
  /** Only in automation mode. A test reaches it by evaluating code in the main process. */
  var __QM_RECORDING_RECOVERY_E2E__: ReturnType<typeof createBridge> | undefined
}

async function copyTo(inputPath: string, outputPath: string): Promise<void> {
  await mkdir(dirname(outputPath), { recursive: true })
  await copyFile(inputPath, outputPath)
}

/** Lets a test recover recordings without ffmpeg, and without a folder opening on the desktop. */
function createBridge() {
  const real = {
    convertToWav: ffmpegAction.convertToWav,
    convertToMp4: ffmpegAction.convertToMp4,
    openPath: utilsAction.openPath,
  }
  const counts = { convertToWavCalls: 0, convertToMp4Calls: 0 }
  let openPathCalls: string[] = []
  const reset = () => {
    Object.assign(counts, { convertToWavCalls: 0, convertToMp4Calls: 0 })
    openPathCalls = []
  }
  const put = ({ openPath, ...conversions }: typeof real) => {
    Object.assign(ffmpegAction, conversions)
    Object.assign(utilsAction, { openPath })
    reset()
  }
  return {
    reset,
    async installMocks() {
      put({
        async convertToWav(inputPath, outputPath) {
          counts.convertToWavCalls += 1
          await copyTo(inputPath, outputPath)
        },
        async convertToMp4(inputPath, outputPath) {
          counts.convertToMp4Calls += 1
          await copyTo(inputPath, outputPath)
        },
        async openPath(path) {
          openPathCalls.push(path)
        },
      })
    },
    cleanup: async () => put(real),
    // Both the counts and the list are copied, so a snapshot does not change with later calls.
    snapshot: () => ({ ...counts, openPathCalls: [...openPathCalls] }),
  }
}

export function registerRecordingRecoveryE2EBridge(): void {
  // A second call keeps the first bridge, whose saved functions are the real ones.
  globalThis.__QM_RECORDING_RECOVERY_E2E__ ??= createBridge()
}
