import { chmodSync, existsSync, mkdirSync } from 'node:fs'
import { type } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { app } from '@platform'
import { BUILD, toBool } from '@shared/build-settings'
import { MEDIA_EXTENSIONS } from '@shared/constants/media-extensions'
import { MODEL_HUB_URL } from '@shared/models/locations'
import type { AppConfig, PageConfig } from '@shared/types/config'
import { appLanguage } from './language'
import { programLayout, toPlatform } from './layout'

const PAGE_PERMISSIONS = [
  'clipboard-sanitized-write',
  'media',
  'openExternal',
  'window-management',
  'fileSystem',
  'notifications',
  'fullscreen',
  'display-capture',
  'speaker-selection',
]

/** The first candidate with the database migrations in it, else the first that exists. */
function chooseStaticResources(candidates: [string, ...string[]]): string {
  const hasMigrations = (folder: string) => existsSync(join(folder, 'migrations', 'meta', '_journal.json'))
  return candidates.find(hasMigrations) ?? candidates.find((folder) => existsSync(folder)) ?? candidates[0]
}

/** Also a folder that is there already: set-up, or whoever copied it here, may have left it open to all. */
function makePrivate(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  try {
    chmodSync(folder, 0o700)
  } catch {
    // Some disks know no rights.
  }
}

const namedFolder = process.env.QM_APP_USER_DATA_DIR
const userData = resolve(namedFolder || join(app.getPath('appData'), 'quillmere'))
app.setPath('userData', userData)

const appDataPath = join(userData, 'data')
// Whoever could write to the folder around them could put others in their place. One that was named may hold more.
if (!namedFolder) makePrivate(userData)
// Transcripts and recordings are nobody else's business, wherever the folder lies.
for (const folder of [appDataPath, join(userData, 'recovery')]) makePrivate(folder)

// In a build this code lies in "<build>/main"; run from source, as in tests, it lies one folder deeper.
const appPath = dirname(dirname(fileURLToPath(import.meta.url)))
const staticResourcesPath = chooseStaticResources([join(appPath, 'static'), join(dirname(appPath), 'static')])

const platform = toPlatform(process.platform)
const isRelease = BUILD.flavour === 'release'
const gaConfigured = Boolean(BUILD.gaMeasurementId && BUILD.gaApiSecret)

/** Worked out once, at load. Only `moves` and the local server's port change later, before the first window opens. */
export const CONFIG: AppConfig & { server: { secret: string } } = {
  isDev: !isRelease,
  isDevelopment: !isRelease,
  isStaging: false,
  isProduction: isRelease,
  isPacked: isRelease,
  hasCrashService: isRelease && Boolean(BUILD.crashServiceDsn) && process.env.QM_E2E !== '1',
  hasAccount: [BUILD.accountServerUrl, BUILD.websiteUrl].every((address) => /^https?:\/\//i.test(address)),
  websiteUrl: BUILD.websiteUrl,
  opusMtUrl: BUILD.opusMtUrl || MODEL_HUB_URL,
  isMac: platform === 'darwin',
  isWindows: platform === 'win32',
  isLinux: platform === 'linux',
  osType: type(),
  osArch: process.arch,
  platform,
  version: BUILD.version,
  database: { dbPath: join(appDataPath, 'media-note.db'), migrationPath: join(staticResourcesPath, 'migrations') },
  server: { secret: BUILD.serverSecret, localServerPort: 1117, ytdlpProxyUrl: BUILD.accountServerUrl },
  limits: { translation: 10, download: 1 },
  analytics: {
    ga: {
      enabled: toBool(BUILD.gaEnabled) && gaConfigured,
      debug: toBool(BUILD.gaDebug),
      measurementId: BUILD.gaMeasurementId,
    },
  },
  permission: PAGE_PERMISSIONS,
  supportMediaFile: MEDIA_EXTENSIONS,
  ...programLayout({
    platform,
    arch: process.arch,
    appDir: appDataPath,
    staticResources: staticResourcesPath,
    modelServerUrl: BUILD.modelServerUrl,
  }),
  dirs: {
    // Some accounts have it with a slash at its end, which would make another folder of it.
    homeDir: resolve(app.getPath('home')),
    documentDir: app.getPath('documents'),
    appDir: appDataPath,
    binDir: join(appDataPath, 'bin'),
    scriptsDir: join(appDataPath, 'scripts'),
    cacheDir: join(appDataPath, 'caches'),
    logDir: join(appDataPath, 'logs'),
    appPath,
    modelLocation: join(appDataPath, 'models'),
    audioLocation: join(app.getPath('music'), 'Quillmere'),
    staticResources: staticResourcesPath,
  },
  moves: [],
}

/** All but the settings, which `configStore` has. */
export function configForPages(): Omit<PageConfig, 'settings'> {
  const { secret, ...server } = CONFIG.server
  return { ...CONFIG, server, language: appLanguage.current, systemLocale: app.getLocale() }
}
