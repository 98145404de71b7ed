import { chmod } from 'node:fs/promises'
import { extractArchive } from '@main/core/archive'
import { digestOfArchive } from '@main/core/archive-digest'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { pathExists } from '@main/core/files'
import { observeOperation } from '@main/core/observe'
import { WhisperGPUEngine } from '@shared/types/enums'

/** The executables that a runner archive holds. */
function runnersOf(engine: WhisperGPUEngine): string[] {
  const { mainBinPath, realtimeAppBinPath, dictationAppBinPath } = CONFIG.whisperCpp
  return [mainBinPath[engine], realtimeAppBinPath[engine], dictationAppBinPath[engine]]
}

const chmodRunners = (engine: WhisperGPUEngine) => Promise.all(runnersOf(engine).map((path) => chmod(path, 0o755)))

export async function isWhisperScriptsInstalled(engine: WhisperGPUEngine): Promise<boolean> {
  return (await Promise.all(runnersOf(engine).map(pathExists))).every(Boolean)
}

/** Unpacks the runners of a GPU engine when their archive has changed or one of them is missing. */
export function initWhisperScripts(engine = configStore.getValue('whisperGPUEngine')): Promise<void> {
  const archive = CONFIG.whisperCpp.resourcesPath[engine]
  const digestKey = engine === WhisperGPUEngine.CUDA ? 'whisperScriptHash' : 'whisperScriptVulkanHash'
  return observeOperation({
    event: 'init-whisper-scripts',
    context: { osType: CONFIG.osType, osArch: CONFIG.osArch, engine, archive },
    handler: async (operation) => {
      const digest = await digestOfArchive(archive)
      const hasChanged = digest !== configStore.getValue(digestKey)
      if (!hasChanged && (await isWhisperScriptsInstalled(engine))) {
        // A data folder that was kept on a FAT disk, or by a sync service, comes back without its rights.
        await chmodRunners(engine).catch(() => {})
        return operation.end({ status: 'success', message: 'Whisper scripts already installed' })
      }
      operation.addMessage(hasChanged ? 'Whisper script hash changed' : 'Installing whisper scripts')
      // Without a digest, an installation that breaks off is made again at the next start.
      configStore.setValue(digestKey, undefined)
      await extractArchive(archive, CONFIG.whisperCpp.whisperScriptDir[engine])
      await chmodRunners(engine)
      configStore.setValue(digestKey, digest)
      operation.end({
        status: 'success',
        message: hasChanged ? 'Whisper scripts updated' : 'Whisper scripts installed',
      })
    },
  })
}
