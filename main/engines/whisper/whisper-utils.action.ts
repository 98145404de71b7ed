/*
 * Switches the Whisper runners between GPU engines and fetches the libraries that the CUDA one
 * needs. The stored setting decides which folder the runners are taken from. A change of engine
 * first looks for the libraries, then installs the runners, and stores the choice last. The
 * download places an archive in the scripts folder, unpacks it into the CUDA folder and answers
 * with a result value. One id on the shared instance links a cancel request to the latest
 * download.
 */
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { extractArchive } from '@main/core/archive'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { downloadAction } from '@main/models/download.action'
import { BUILD } from '@shared/build-settings'
import { DownloadResult } from '@shared/types/download'
import { WhisperGPUEngine } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import { initWhisperScripts } from './install-runners'

/** The choice between the GPU flavours of the runners, which only Windows has. */
export class WhisperUtils {
  /** Too large to ship; they are downloaded on request. */
  readonly cudaLibs = ['cublas64_12.dll', 'cublasLt64_12.dll', 'cudart64_12.dll', 'nvcuda.dll']
  private cancelId = 0

  getWhisperGPUEngine(): WhisperGPUEngine {
    return configStore.getValue('whisperGPUEngine')
  }

  getWhisperScriptDir(): string {
    const engine = this.getWhisperGPUEngine()
    OBS_LOGGER.debug({ event: 'whisper.get-script-dir', message: 'get whisper script dir', context: { engine } })
    return CONFIG.whisperCpp.whisperScriptDir[engine]
  }

  /** False when the CUDA libraries must be downloaded first. The choice is stored once its runners are in place. */
  async setWhisperGPUEngine(engine: WhisperGPUEngine): Promise<boolean> {
    // Types are gone at run time, so a caller outside the type checker could pass a value that is
    // no engine.
    if (!Object.values(WhisperGPUEngine).includes(engine)) throw new Error(`Unknown GPU engine: ${engine}`)
    if (await this.isNeedDownloadCudaLibs(engine)) {
      OBS_LOGGER.warn({ event: 'whisper.cuda-lib-missing', message: 'CUDA library not found, please download it' })
      return false
    }
    // A throw here skips the next line, so the setting keeps the old engine when the runners could
    // not be installed.
    await initWhisperScripts(engine)
    configStore.setValue('whisperGPUEngine', engine)
    return true
  }

  async isNeedDownloadCudaLibs(engine: WhisperGPUEngine): Promise<boolean> {
    if (engine !== WhisperGPUEngine.CUDA) return false
    const folder = CONFIG.whisperCpp.whisperScriptDir.CUDA
    // Only presence is tested, and one gap is enough: three files found and one missing give
    // [true, true, true, false], hence true.
    return (await Promise.all(this.cudaLibs.map((name) => pathExists(join(folder, name))))).includes(false)
  }

  downloadCUDA(): Promise<DownloadResult> {
    // A later start overwrites this id, after which a cancel request names the newer download.
    this.cancelId = Date.now()
    return observeOperation({
      event: 'whisper.download-cuda-libs',
      handler: async (operation) => {
        const result = await installCudaLibs(this.cancelId, operation)
        // Any result but Finish is logged as a failure, while the caller still gets the exact
        // value.
        const status = result === DownloadResult.Finish ? 'success' : 'fail'
        operation.end({ status, message: 'Download CUDA libs completed', context: { result } })
        return result
      },
    })
  }

  cancelDownloadCUDA(): void {
    downloadAction.cancel([this.cancelId])
  }
}

export const whisperUtils = new WhisperUtils()

async function installCudaLibs(cancelId: number, operation: OperationCollector): Promise<DownloadResult> {
  const url = CONFIG.libs.cudaLib
  const sha256 = BUILD.cudaLibSha256.toLowerCase()
  // Both are needed before anything is requested, because the digest is handed to the downloader
  // together with the address.
  if (!url || !sha256) {
    operation.addMessage('This build names no CUDA archive, or no digest for it')
    return DownloadResult.Failed
  }
  const path = join(CONFIG.dirs.scriptsDir, 'whisper-cuda-lib.zip')
  const { result } = await downloadAction.start({
    url,
    path,
    tag: 'cuda-lib',
    cancelId,
    sha256,
    isHashPinned: true,
    progressEvent: IpcMainSendType.DownloadCUDAProgress,
  })
  // Other results skip the unpacking. The zip is removed last, so a failed extraction rejects
  // before `rm` runs.
  if (result === DownloadResult.Finish) {
    await extractArchive(path, CONFIG.whisperCpp.whisperScriptDir.CUDA)
    await rm(path)
  }
  return result
}
