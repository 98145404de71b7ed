export type Flavour = 'release' | 'development'

/** Each setting, with the environment variable that gives it when the application is built. */
const BUILD_VARIABLES = {
  accountServerUrl: 'QM_API_URL',
  websiteUrl: 'QM_WEBSITE_URL',
  supportEmail: 'QM_SUPPORT_EMAIL',
  proxyTestUrls: 'QM_PROXY_TEST_URLS',
  githubApiUrl: 'QM_GITHUB_API_URL',
  modelServerUrl: 'QM_MODEL_SERVER_URL',
  cudaLibSha256: 'QM_CUDA_LIB_SHA256',
  opusMtUrl: 'QM_OPUS_MT_URL',
  translatorUrl: 'QM_TRANSLATOR_URL',
  updateFeedUrl: 'QM_UPDATE_FEED_URL',
  crashServiceDsn: 'QM_CRASH_DSN',
  gaMeasurementId: 'QM_GA_MEASUREMENT_ID',
  gaEnabled: 'QM_GA_ENABLED',
  gaDebug: 'QM_GA_DEBUG',
  gaApiSecret: 'QM_GA_API_SECRET',
  gaUrl: 'QM_GA_URL',
  appEnv: 'QM_APP_ENV',
  serverSecret: 'QM_SERVER_SECRET',
  engineHandshake: 'QM_ENGINE_HANDSHAKE',
} as const

export type BuildSetting = keyof typeof BUILD_VARIABLES

/** Pages are built without these. */
export const SECRET_SETTINGS: readonly BuildSetting[] = [
  'gaApiSecret',
  'serverSecret',
  'engineHandshake',
  'crashServiceDsn',
]

/** A setting that was not given is the empty text, and the function behind it is off. */
export type BuildSettings = Record<BuildSetting, string> & { flavour: Flavour; version: string }

/** What a setting is when nobody gives it. */
const DEFAULTS: Partial<BuildSettings> = { gaUrl: 'https://www.google-analytics.com' }

type Environment = Record<string, string | undefined>

/** The bundlers replace this name. Code that runs from source, as in tests, has none. */
declare const __QM_BUILD__: Partial<BuildSettings> | undefined

export function readBuildSettings(environment: Environment, built: Partial<BuildSettings>): BuildSettings {
  const settings = Object.entries(BUILD_VARIABLES).map(([name, variable]) => [
    name,
    environment[variable]?.trim() || built[name as BuildSetting] || DEFAULTS[name as BuildSetting] || '',
  ])
  return { flavour: built.flavour ?? 'development', version: built.version ?? '0.0.0', ...Object.fromEntries(settings) }
}

/** The same variables also count when the application starts, which is how tests point it at a loopback server. */
export const BUILD = readBuildSettings(
  (globalThis as { process?: { env: Environment } }).process?.env ?? {},
  typeof __QM_BUILD__ === 'undefined' ? {} : __QM_BUILD__,
)

export function toBool(text: string | undefined): boolean {
  return ['1', 'true', 'yes'].includes(text?.trim().toLowerCase() ?? '')
}
