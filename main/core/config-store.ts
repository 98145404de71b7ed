import { join } from 'node:path'
import { secrets } from '@platform'
import { SHARED_SETTING_NAMES, SHARED_SETTINGS, type SharedSettings } from '@shared/constants/shared-settings'
import { WhisperGPUEngine } from '@shared/types/enums'
import { isRecord } from '@shared/utils/is-record'
import { CONFIG } from './config'
import { ConfigFile } from './config-file'
import { OBS_LOGGER } from './logger'

export type Theme = 'light' | 'dark'

export interface FeatureFlags {
  dictation: boolean
}

export interface AuthRecord {
  token: string
  refreshToken: string
  /** Milliseconds since the epoch. */
  tokenExpires: number
}

/** Where the data folder (`dirs.appDir`) was, and the home folder of whoever used it; empty if that is unknown. */
export interface Places {
  data: string
  home: string
}

/** Whose account this is. The e-mail address is empty until the server has told it. */
export interface UserInfo {
  userId: string
  email: string
}

export interface ConfigValues extends SharedSettings {
  displayMediaId: string
  auth: AuthRecord | null
  userInfo?: UserInfo
  whisperGPUEngine: WhisperGPUEngine
  theme: Theme
  features: FeatureFlags
  defaultFileTranscriptionConcurrentLimit: number
  captureEngineSourceId?: string
  captureEngineSourceName?: string
  recordAppId?: string
  /** Digests of the archives that were last unpacked. */
  whisperScriptVulkanHash?: string
  whisperScriptHash?: string
  libHash?: string
  onnxModelPath?: string
  modelSaveLocation?: string
  /** Folders that the user picked in a dialog; only the path module reads and writes them. */
  pickedFolders?: string[]
  /** Each place that this data folder has been used in, the present one last. */
  places?: Places[]
  /** The tops of the disks that held folders in use. */
  watchedDisks?: string[]
  devtools?: boolean
  hasSeenWelcome?: boolean
  lastSeenVersion?: string
  gaClientId?: string
  /** JSON text of a record from credential key to its encrypted value. */
  credentials?: string
  ytdlpInstalledVersion?: string
  ytdlpLatestVersion?: string
  ytdlpLastCheckedAt?: number
}

/** In the file the sign-in record is encrypted text; a plain record is only met in files of older versions. */
type StoredValues = Omit<ConfigValues, 'auth'> & { auth: string | AuthRecord | null }

export const defaultConfigStore = {
  ...SHARED_SETTINGS,
  displayMediaId: '',
  auth: null,
  whisperGPUEngine: WhisperGPUEngine.Vulkan,
  theme: 'light',
  features: { dictation: false },
  defaultFileTranscriptionConcurrentLimit: 1,
} satisfies ConfigValues

const isListOfPaths = (value: unknown) => Array.isArray(value) && value.every((path) => typeof path === 'string')

/** Of the values without which the application could not start, or not show itself. */
const CHECKS: Partial<Record<string, (value: unknown) => boolean>> = {
  ...Object.fromEntries(
    SHARED_SETTING_NAMES.map((name) => [name, (value: unknown) => typeof value === typeof SHARED_SETTINGS[name]]),
  ),
  whisperGPUEngine: (value) => Object.values<unknown>(WhisperGPUEngine).includes(value),
  theme: (value) => typeof value === 'string',
  features: isRecord,
  defaultFileTranscriptionConcurrentLimit: Number.isFinite,
  pickedFolders: isListOfPaths,
  places: (value) =>
    Array.isArray(value) && value.every((one) => typeof one?.data === 'string' && typeof one.home === 'string'),
  watchedDisks: isListOfPaths,
}

/** The user's settings and the few facts that must survive a restart. The first use opens the file. */
export class ConfigStore {
  private store: ConfigFile<StoredValues> | undefined
  private auth: AuthRecord | null = null

  init(appDir: string = CONFIG.dirs.appDir): ConfigFile<StoredValues> {
    if (this.store) return this.store
    const store = new ConfigFile<StoredValues>(
      join(appDir, 'config.json'),
      defaultConfigStore,
      (key, value) => CHECKS[key]?.(value) ?? true,
    )
    this.store = store
    if (store.damagedCopy) {
      OBS_LOGGER.warn({
        event: 'config.file.damaged',
        message: 'The configuration file was damaged and has been set aside',
        context: { damagedCopy: store.damagedCopy },
      })
    }
    this.restoreAuth(store.get('auth'))
    return store
  }

  getValue<Key extends keyof ConfigValues>(key: Key): ConfigValues[Key] {
    const store = this.init()
    return (key === 'auth' ? this.auth : store.get(key)) as ConfigValues[Key]
  }

  /** No value removes the key, so that its default applies again. */
  setValue<Key extends keyof ConfigValues>(key: Key, value?: ConfigValues[Key] | null): void {
    if (key === 'auth') this.setAuthToken((value ?? null) as AuthRecord | null)
    else if (value === undefined || value === null) this.init().delete(key)
    else this.init().set(key, value as StoredValues[Key])
  }

  getModelSaveLocation(): string {
    const chosen = this.getValue('modelSaveLocation')
    return (typeof chosen === 'string' && chosen.trim()) || CONFIG.dirs.modelLocation
  }

  setModelSaveLocation(path?: string | null): void {
    this.setValue('modelSaveLocation', path?.trim() || null)
  }

  /** Without encryption the record stays in memory only, and the next start is signed out. */
  setAuthToken(auth: AuthRecord | null): void {
    const store = this.init()
    if (!auth) OBS_LOGGER.info({ event: 'config.auth.clear', message: 'Auth token cleared' })
    if (auth && secrets.isEncryptionAvailable()) {
      store.set('auth', Buffer.from(secrets.encryptString(JSON.stringify(auth))).toString('base64'))
    } else {
      store.delete('auth')
    }
    this.auth = auth
  }

  setUserInfo(userInfo: UserInfo | null): void {
    this.setValue('userInfo', userInfo)
  }

  getFeatureFlags(): FeatureFlags {
    return { ...defaultConfigStore.features, ...this.getValue('features') }
  }

  isFeatureEnabled(feature: keyof FeatureFlags): boolean {
    return this.getFeatureFlags()[feature]
  }

  updateFeature(feature: keyof FeatureFlags, value: boolean): void {
    this.setValue('features', { ...this.getFeatureFlags(), [feature]: value })
    OBS_LOGGER.info({ event: 'config.feature.update', message: 'Feature flag updated', context: { feature, value } })
  }

  getTheme(): Theme {
    return this.getValue('theme') || 'light'
  }

  setTheme(theme: Theme): void {
    this.setValue('theme', theme)
    OBS_LOGGER.info({ event: 'config.theme.update', message: 'Theme updated', context: { theme } })
  }

  getSharedSettings(): SharedSettings {
    const values = SHARED_SETTING_NAMES.map((name) => [name, this.getValue(name)])
    return Object.fromEntries(values)
  }

  getTrayEnabled(): boolean {
    return this.getValue('trayEnabled') === true
  }

  setTrayEnabled(enabled: boolean): void {
    this.setValue('trayEnabled', enabled)
    OBS_LOGGER.info({ event: 'config.tray.update', message: 'Tray visibility updated', context: { enabled } })
  }

  private restoreAuth(stored: StoredValues['auth'] | undefined): void {
    if (!stored) return
    if (typeof stored !== 'string') {
      this.setAuthToken(stored)
      return
    }
    try {
      this.auth = JSON.parse(secrets.decryptString(Buffer.from(stored, 'base64')))
    } catch {
      this.setAuthToken(null)
    }
  }
}

export const configStore = new ConfigStore()
