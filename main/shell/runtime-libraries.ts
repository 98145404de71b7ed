/*
 * Compares the digest of the shipped archive with the one kept from the last install, and unpacks
 * the archive into the bin folder when they differ, when a needed file is missing or when an old
 * program is still there. Otherwise it only sets the execute rights again. The stored digest marks
 * a finished install: it is cleared before unpacking and written last, so a failure in between
 * leads to another install at the next run.
 */
import { chmod, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { extractArchive } from '@main/core/archive'
import { digestOfArchive } from '@main/core/archive-digest'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { pathExists } from '@main/core/files'
import { observeOperation } from '@main/core/observe'
import type { Platform } from '@shared/types/config'

/**
 * These must match the names in the archive's "sherpa-onnx-capi" folder. A name that the archive
 * lacks would count as missing at each start and unpack everything again.
 */
const SHERPA_LIBRARIES: Record<Platform, string[]> = {
  darwin: ['libsherpa-onnx-c-api.dylib', 'libonnxruntime.dylib'],
  linux: ['libsherpa-onnx-c-api.so', 'libonnxruntime.so'],
  win32: ['sherpa-onnx-c-api.dll', 'onnxruntime.dll', 'onnxruntime_providers_shared.dll'],
}

/**
 * The prefix must be the whole name or be followed by a hyphen: "quillmere-helper-x64" matches,
 * "quillmere-helpers" does not.
 */
const LEGACY_RUNTIME_NAME_PATTERNS = [/^quillmere-helper(-|$)/, /^quillmere-engine(-|$)/]

/** A new program adds itself here. */
function getExecutableArtifacts(): string[] {
  const { ffmpegBin, mlEngineBin, captureEngineBin, cliBin } = CONFIG.libs
  // What is listed here is both required to exist and made executable.
  return [ffmpegBin, mlEngineBin, ...(CONFIG.isLinux && captureEngineBin ? [captureEngineBin, cliBin] : [])]
}

function getRequiredArtifacts(): string[] {
  const libraries = SHERPA_LIBRARIES[CONFIG.platform].map((name) => join(CONFIG.dirs.binDir, 'sherpa-onnx-capi', name))
  return [...getExecutableArtifacts(), ...libraries, CONFIG.libs.mlEngineModels.vadOnnx]
}

async function getLegacyRuntimeArtifacts(): Promise<string[]> {
  // A folder that cannot be read, for instance because it does not exist yet, counts as holding no
  // old programs.
  const entries = await readdir(CONFIG.dirs.binDir, { withFileTypes: true }).catch(() => [])
  return entries
    .filter((entry) => entry.isFile() && LEGACY_RUNTIME_NAME_PATTERNS.some((pattern) => pattern.test(entry.name)))
    .map((entry) => join(CONFIG.dirs.binDir, entry.name))
}

async function removeLegacyRuntimeArtifacts(): Promise<string[]> {
  const paths = await getLegacyRuntimeArtifacts()
  await Promise.all(paths.map((path) => rm(path)))
  return paths
}

async function chmodBin(): Promise<void> {
  // A missing program makes this reject, which during an install keeps the digest from being
  // stored.
  await Promise.all(getExecutableArtifacts().map((path) => chmod(path, 0o755)))
  // It is there once the user has had it installed.
  await chmod(CONFIG.libs.ytdlBin, 0o755).catch(() => {})
}

/**
 * The text goes to the log, and undefined means that everything is in place. After an install that
 * was cut short the stored digest is empty, so the first check already decides.
 */
async function reasonToInstall(digest: string): Promise<string | undefined> {
  if (digest !== configStore.getValue('libHash')) return 'lib hash changed, update now'
  if ((await Promise.all(getRequiredArtifacts().map(pathExists))).includes(false)) return 'an artifact is missing'
  if ((await getLegacyRuntimeArtifacts()).length > 0) return 'legacy runtime binaries detected, reinstall now'
  return undefined
}

/** Makes sure that the programs and libraries of this build lie in the bin folder. */
export function initLib(): Promise<void> {
  return observeOperation({
    event: 'init-lib',
    context: { osArch: CONFIG.osArch, isMac: CONFIG.isMac },
    handler: async (collector) => {
      const libPath = CONFIG.libs.resourcesPath
      if (!libPath) throw new Error(`Unsupported architecture: ${CONFIG.osArch}`)
      const digest = await digestOfArchive(libPath)
      const reason = await reasonToInstall(digest)
      if (!reason) {
        // A data folder that was kept on a FAT disk, or by a sync service, comes back without its rights.
        await chmodBin().catch(() => {})
        return collector.end({ status: 'success', message: 'Binaries already installed' })
      }

      collector.addMessage(reason)
      collector.addContext({ libPath })
      // Without a digest, an installation that is cut short is repeated at the next start.
      configStore.setValue('libHash', null)
      await extractArchive(libPath, CONFIG.dirs.binDir)
      collector.addMessage('Archive extracted and installed')

      // If these stayed, reasonToInstall would find them at the next start and unpack everything
      // again.
      const removedLegacyArtifacts = await removeLegacyRuntimeArtifacts()
      if (removedLegacyArtifacts.length > 0) {
        collector.addMessage('Legacy binaries removed')
        collector.addContext({ removedLegacyArtifacts })
      }

      await chmodBin()
      configStore.setValue('libHash', digest)
      collector.end({ status: 'success', message: 'Library install completed' })
    },
  })
}
