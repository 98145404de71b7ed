import { SHARED_SETTINGS } from '@shared/constants/shared-settings'
import type { BridgeGlobals } from '@shared/types/bridge'
import type { PageConfig } from '@shared/types/config'
import type { IpcMainSendType } from '@shared/types/ipc'

type Answer = (...args: never[]) => unknown
type Listener = (...payload: unknown[]) => void

export interface BridgeDouble {
  /** By request path, such as "file.exists". Add or replace answers at any time. */
  answers: Record<string, Answer>
  /** The arguments of every request so far to this path. */
  callsTo(path: string): unknown[][]
  /** The one-way messages that the page sent: channel, then arguments. */
  sent: unknown[][]
  /** Delivers an event as the main process would. A test may leave out what its page does not read. */
  emit(channel: IpcMainSendType, ...payload: unknown[]): void
}

/** What `initConfig` answers: the fields that windows read. */
export const TEST_CONFIG = {
  isPacked: false,
  isDev: true,
  isDevelopment: true,
  isStaging: false,
  isProduction: false,
  hasAccount: false,
  websiteUrl: '',
  opusMtUrl: 'https://models.test',
  isMac: false,
  isWindows: false,
  isLinux: true,
  platform: 'linux',
  version: '1.2.3',
  settings: SHARED_SETTINGS,
  server: { localServerPort: 1117 },
  supportMediaFile: { audio: ['mp3', 'wav'], video: ['mp4'] },
  whisperCpp: { outputJsonDir: '/data/json', vadModelPath: '/data/vad.bin' },
  dirs: {
    homeDir: '/home/user',
    audioLocation: '/data/audio',
    cacheDir: '/data/cache',
    modelLocation: '/data/models',
    staticResources: '/app/static',
  },
  moves: [],
} as unknown as PageConfig

/** Puts a fresh bridge on the test's window. A request without an answer fails, as it would in the main process. */
export function installBridge(answers: Record<string, Answer> = {}, config: Partial<PageConfig> = {}): BridgeDouble {
  const requests: { path: string; args: unknown[] }[] = []
  const subscriptions = new Set<{ channel: string; listener: Listener }>()
  const double: BridgeDouble = {
    answers: { ...answers },
    sent: [],
    callsTo: (path) => requests.filter((request) => request.path === path).map(({ args }) => args),
    emit(channel, ...payload) {
      for (const one of [...subscriptions]) if (one.channel === channel) one.listener(...payload)
    },
  }
  const request = async (path: string, ...args: unknown[]) => {
    requests.push({ path, args })
    const answer = double.answers[path]
    if (!answer) throw new Error(`Invalid action: ${path}`)
    return answer(...(args as never[]))
  }
  const bridge: BridgeGlobals = {
    api: { action: request, database: request, sync: request, config: async () => ({ ...TEST_CONFIG, ...config }) },
    shellBridge: {
      invoke: (_channel, path, ...args) => request(String(path), ...args),
      send: (...message) => void double.sent.push(message),
      on(channel, listener) {
        const subscription = { channel, listener: listener as Listener }
        subscriptions.add(subscription)
        return () => void subscriptions.delete(subscription)
      },
    },
    utils: { webUtils: { getPathForFile: async (file) => `/dropped/${file.name}` } },
    __QM_E2E__: false,
    __QM_PROCESS_ARCH__: 'x64',
  }
  Object.assign(window, bridge)
  return double
}
