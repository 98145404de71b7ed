/*
 * Works out where programs, models, scripts and archives belong, from its input alone: the disk is
 * not read, so a path from here does not mean that something is there. `programLayout` builds
 * small path helpers from the platform and the data folder and fills two parts of the
 * configuration with them, while `toPlatform` narrows a system's name to those that the tables
 * know.
 */
import { posix, win32 } from 'node:path'
import type { AppConfig, ByGpuEngine, Platform } from '@shared/types/config'

export interface LayoutInput {
  platform: Platform
  arch: string
  /** The data folder. */
  appDir: string
  staticResources: string
  modelServerUrl: string
}

const ARCHIVE_FOLDERS: Record<Platform, string> = { darwin: 'mac', win32: 'win', linux: 'linux' }
const ARCHITECTURES = ['x64', 'arm64']

export const RUNTIME_BINARY_NAMES = {
  cli: 'quillmere-cli',
  mlEngine: 'quillmere-ml-engine',
  captureEngine: 'quillmere-capture-engine',
}

/** Where the programs and their archives lie. Linux has the layout of macOS. */
export function programLayout(input: LayoutInput): Pick<AppConfig, 'whisperCpp' | 'libs'> {
  const { platform, arch, appDir, staticResources, modelServerUrl } = input
  const isWindows = platform === 'win32'
  // Chosen by the platform asked for, not by the one that runs this, so a Windows layout has
  // backslashes on Linux too.
  const { join } = isWindows ? win32 : posix
  const executable = (name: string) => (isWindows ? `${name}.exe` : name)
  const inBin = (...names: string[]) => join(appDir, 'bin', ...names)
  const archive = (name: string) => join(staticResources, ARCHIVE_FOLDERS[platform], `${name}-${arch}.zip`)
  // On Windows CUDA has a folder, and so an archive, of its own; elsewhere both engines get the
  // same path.
  const byGpuEngine = (path: (folderName: string) => string): ByGpuEngine => ({
    Vulkan: path('whisper-scripts'),
    CUDA: path(isWindows ? 'whisper-scripts-cuda' : 'whisper-scripts'),
  })
  const runner = (name: string) => byGpuEngine((folder) => join(appDir, 'scripts', folder, executable(name)))

  // What does not apply is left out as a key instead of being set to undefined: with `arch`
  // 'ia32', `libs` has no `resourcesPath`.
  return {
    whisperCpp: {
      resourcesPath: byGpuEngine(archive),
      whisperScriptDir: byGpuEngine((folder) => join(appDir, 'scripts', folder)),
      mainBinPath: runner('quillmere-transcribe'),
      realtimeAppBinPath: runner('quillmere-realtime-app-v3'),
      dictationAppBinPath: runner('quillmere-dictation-app-v4'),
      vadModelPath: join(appDir, 'scripts', 'whisper-scripts', 'statics', 'silero-v6.2.0.bin'),
      outputJsonDir: join(appDir, 'output-json'),
      outputTextDir: join(appDir, 'output-text'),
    },
    libs: {
      ffmpegBin: inBin('ffmpeg', executable('ffmpeg')),
      ytdlBin: inBin(executable('yt-dlp')),
      cliBin: inBin(executable(RUNTIME_BINARY_NAMES.cli)),
      mlEngineBin: inBin(executable(RUNTIME_BINARY_NAMES.mlEngine)),
      mlEngineModels: { vadOnnx: inBin('models', 'silero_vad.onnx') },
      cudaLib: modelServerUrl && `${modelServerUrl.replace(/\/+$/, '')}/lib/whisper-cuda-lib-x64.zip`,
      ...(ARCHITECTURES.includes(arch) && { resourcesPath: archive('lib') }),
      ...(!isWindows && { captureEngineBin: inBin(RUNTIME_BINARY_NAMES.captureEngine) }),
      ...(isWindows && {
        ortRuntimeLib: inBin('onnxruntime', 'onnxruntime.dll'),
        directMlLib: inBin('onnxruntime', 'DirectML.dll'),
      }),
    },
  }
}

/**
 * Other names, 'freebsd' for instance, count as Linux.
 */
export function toPlatform(name: string): Platform {
  return name === 'darwin' || name === 'win32' ? name : 'linux'
}
