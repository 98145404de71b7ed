import type { SharedSettings } from '../constants/shared-settings'
import type { FolderMove } from '../utils/moved-path'
import type { WhisperGPUEngine } from './enums'

export type Platform = 'darwin' | 'win32' | 'linux'

/** One path for each GPU flavour. Only on Windows do they differ. */
export type ByGpuEngine = Record<WhisperGPUEngine, string>

/** What a page is told at its start. */
export interface PageConfig extends AppConfig {
  /** In which the main window speaks. Other windows cannot read its settings. */
  language: string
  /** Of the desktop. A page's browser may know no other language than its own. */
  systemLocale: string
  settings: SharedSettings
}

/** Where everything lives and which build this is. Paths are already chosen for this platform and processor. */
export interface AppConfig {
  isDev: boolean
  isDevelopment: boolean
  isStaging: boolean
  isProduction: boolean
  isPacked: boolean
  /** False when the build names no crash service, or is not one that reports. */
  hasCrashService: boolean
  /** Whether this build has an account server, and a web site to sign in on. Without, nobody can sign in. */
  hasAccount: boolean
  /** Empty when the build names none. */
  websiteUrl: string
  /** Where translation models come from. */
  opusMtUrl: string
  isMac: boolean
  isWindows: boolean
  isLinux: boolean
  osType: string
  osArch: string
  platform: Platform
  version: string
  database: { dbPath: string; migrationPath: string }
  server: { localServerPort: number; ytdlpProxyUrl: string }
  limits: { translation: number; download: number }
  analytics: { ga: { enabled: boolean; debug: boolean; measurementId: string } }
  permission: readonly string[]
  /** Lower case, without the dot. */
  supportMediaFile: { audio: readonly string[]; video: readonly string[] }
  whisperCpp: {
    resourcesPath: ByGpuEngine
    whisperScriptDir: ByGpuEngine
    mainBinPath: ByGpuEngine
    realtimeAppBinPath: ByGpuEngine
    dictationAppBinPath: ByGpuEngine
    vadModelPath: string
    outputJsonDir: string
    outputTextDir: string
  }
  libs: {
    ffmpegBin: string
    ytdlBin: string
    cliBin: string
    mlEngineBin: string
    /** Not on Windows. On macOS nothing lies there yet. */
    captureEngineBin?: string
    mlEngineModels: { vadOnnx: string }
    /** Windows only. */
    ortRuntimeLib?: string
    /** Windows only. */
    directMlLib?: string
    /** Absent on a processor that we have no archive for. */
    resourcesPath?: string
    /** Empty without a model-download server. */
    cudaLib: string
  }
  dirs: {
    homeDir: string
    documentDir: string
    appDir: string
    binDir: string
    scriptsDir: string
    cacheDir: string
    logDir: string
    appPath: string
    modelLocation: string
    audioLocation: string
    staticResources: string
  }
  /** Where saved paths lead on to, since the data folder came from another place. */
  moves: readonly FolderMove[]
}
