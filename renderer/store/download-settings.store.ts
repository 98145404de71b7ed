/*
 * Holds the download settings for the window and passes each change to the main process, which
 * applies them. Nearly every action goes through `logged`, which records the outcome and turns a
 * failure into a toast, and `apply`, which updates the state and then sends the change. At launch
 * `init` reconciles the saved settings with those in force and sends the result. The proxy
 * password is treated apart throughout: it is sent when given, but stripped from the state and
 * left out of the saved record. Revealing it, reading the credential state and testing the proxy
 * have their own paths.
 */
import { i18nT } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { observeOperation } from '@renderer/services/log'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { Fields } from '@shared/log/logger'
import type {
  CredentialStorageState,
  LinkBrowserSession,
  LinkDownloadConfig,
  ProxyConfig,
} from '@shared/types/download-config'
import { movedPath } from '@shared/utils/moved-path'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import {
  completeSavedDownloadConfig,
  DEFAULT_DOWNLOAD_CONFIG,
  DEFAULT_PROXY_CREDENTIAL_STORAGE,
  downloadConfigOf,
  omitDownloadConfigProxyPassword,
  reconcileDownloadConfig,
  sanitizeDownloadConfigForLogging,
  stripProxyPasswordForState,
} from './download/settings-record'
import { savedAs } from './persistence'

interface DownloadConfigData extends LinkDownloadConfig {
  /** These two tell of the main process's credential store, once it has been asked. */
  proxyCredentialStorage: CredentialStorageState
  /**
   * Follows a proxy change just when that change carries a `password` field.
   * `refreshProxyCredentialState` reads the real answer from the main process.
   */
  hasSavedProxyPassword: boolean
}

/**
 * The browser session may be partial here, since `apply` fills in the rest from the state. A proxy
 * has to be given whole.
 */
type Change = Partial<Omit<LinkDownloadConfig, 'browserSession'>> & { browserSession?: Partial<LinkBrowserSession> }
type Wording = [event: string, success: string, failure: string]

/** Never rejects: the window keeps what the user set, and says that it is not in force. */
function logged([event, success, failure]: Wording, context: Fields, work: () => Promise<void>): Promise<void> {
  return observeOperation({
    event: `download-config.${event}`,
    context,
    handler: async (collector) => {
      try {
        await work()
        collector.end({ status: 'success', message: success })
      } catch (thrown) {
        const error = tryGetErrorMessage(thrown)
        // A number field saves at every key, so all failures share one toast.
        sendError(error, { id: 'download-config', title: i18nT(I18nKey.download.settingNotApplied) })
        collector.end({ status: 'fail', message: failure, extra: { error } })
      }
    },
  })
}

/**
 * `updateOf('set-timeout', 'Timeout')` gives the event `set-timeout` with the messages "Timeout
 * updated" and "Failed to update timeout".
 */
function updateOf(event: string, subject: string): Wording {
  return [event, `${subject} updated`, `Failed to update ${subject.toLowerCase()}`]
}

function downloadConfigActions(get: () => DownloadConfigData, set: (change: Partial<DownloadConfigData>) => void) {
  // Changes the state first and sends afterwards, so the window answers at once. If the main
  // process refuses, this rejects and the state keeps the new value; telling the user is left to
  // `logged`.
  async function apply(change: Change): Promise<void> {
    // These two need care of their own: the session is merged, so that a partial change keeps its
    // other fields, and the proxy loses its password. The other fields are copied as they are.
    const { proxy, browserSession, ...fields } = change
    set({
      ...fields,
      ...(browserSession && { browserSession: { ...get().browserSession, ...browserSession } }),
      ...(proxy && { proxy: stripProxyPasswordForState(proxy) }),
      ...(proxy && 'password' in proxy && { hasSavedProxyPassword: Boolean(proxy.password) }),
    })
    // Sends the change as it was given, not the stripped state, because this is how the password
    // reaches the main process.
    await ipcAction.linkTranscription.updateDownloadConfig(change)
  }

  // The value itself goes into the log context. A field with a secret in it therefore needs its
  // own setter, as the proxy has, which logs just whether it is enabled.
  const setterOf =
    <Field extends keyof LinkDownloadConfig>(field: Field, event: string, subject: string) =>
    (value: LinkDownloadConfig[Field]) =>
      logged(updateOf(event, subject), { [field]: value }, () => apply({ [field]: value }))

  // Sends the whole session with one field replaced. `apply` would complete the state by itself,
  // but it forwards the change to the main process unfilled.
  const sessionSetterOf =
    <Field extends 'mode' | 'browser'>(field: Field) =>
    (value: LinkBrowserSession[Field]) =>
      logged(updateOf(`set-browser-session-${field}`, `Browser session ${field}`), { [field]: value }, () =>
        apply({ browserSession: { ...get().browserSession, [field]: value } }),
      )

  // Rejects on failure and relies on `logged` around it. Needs `CONFIG` to be loaded, for the
  // audio folder and the moved paths.
  async function pushSavedSettings(): Promise<void> {
    const inForce = await ipcAction.linkTranscription.getDownloadConfig()
    // `||` rather than `??`, so an empty path also gives way to the audio folder.
    const downloadPath = inForce.downloadPath || CONFIG.dirs.audioLocation
    // A saved folder that has since been moved is translated to its new place before the two
    // configs are compared.
    const saved = { ...get(), downloadPath: movedPath(get().downloadPath, CONFIG.moves) }
    // The state holds an empty password after a launch, and sending that would delete the stored
    // one. With the field left out, the main process keeps it and `apply` leaves the flag alone.
    const config = omitDownloadConfigProxyPassword(reconcileDownloadConfig(saved, { ...inForce, downloadPath }))
    try {
      await apply(config)
    } catch (error) {
      // A refused folder fails the whole update, and downloads would then go past the user's proxy.
      if (tryGetErrorMessage(error) !== I18nKey.error.pathNotAllowed) throw error
      // The state already shows the refused folder, so this second pass also puts it back to the
      // one in force. A failure here is not retried.
      await apply({ ...config, downloadPath })
    }
  }

  return {
    // The log gets a sanitized copy, while `apply` gets the real config, password included.
    updateConfig: (config: Change) =>
      logged(updateOf('update', 'Download config'), { config: sanitizeDownloadConfigForLogging(config) }, () =>
        apply(config),
      ),

    /** Keeps the download folder, and removes the saved proxy password. */
    resetToDefaults: () =>
      logged(['reset', 'Download config reset to defaults', 'Failed to reset download config'], {}, () =>
        apply({ ...DEFAULT_DOWNLOAD_CONFIG, downloadPath: get().downloadPath }),
      ),

    setDownloadPath: setterOf('downloadPath', 'set-download-path', 'Download path'),
    setTimeoutSeconds: setterOf('timeoutSeconds', 'set-timeout', 'Timeout'),
    setRecognitionTimeoutSeconds: setterOf(
      'recognitionTimeoutSeconds',
      'set-recognition-timeout',
      'Recognition timeout',
    ),
    setConcurrentRecognitions: setterOf(
      'concurrentRecognitions',
      'set-concurrent-recognitions',
      'Concurrent recognitions',
    ),
    setConcurrentDownloads: setterOf('concurrentDownloads', 'set-concurrent-downloads', 'Concurrent downloads'),

    /** An empty `password` removes the saved one. To keep it, leave the field out (`omitProxyPassword`). */
    setProxyConfig: (proxy: ProxyConfig) =>
      logged(updateOf('set-proxy', 'Proxy config'), { proxyEnabled: proxy.enabled }, () => apply({ proxy })),

    /** The one way in which the password enters the state. It is not saved from there. */
    async revealProxyPassword(): Promise<string> {
      const result = await ipcAction.linkTranscription.revealProxyPassword()
      // Rejects, unlike the setters, so the caller has to handle a failure itself.
      if (result.type === 'error') throw new Error(result.message)
      // The proxy is read after the wait, so edits made in the meantime are kept and just the
      // password is added.
      set({ proxy: { ...get().proxy, password: result.value }, hasSavedProxyPassword: result.value !== '' })
      return result.value
    },

    // Overwrites both credential fields with the main process's answer. It has no error handling
    // of its own, so a failed call reaches the caller.
    async refreshProxyCredentialState(): Promise<void> {
      const { storage, hasSavedPassword } = await ipcAction.linkTranscription.getProxyCredentialState()
      set({ proxyCredentialStorage: storage, hasSavedProxyPassword: hasSavedPassword })
    },

    setDownloadSpeedLimitMBps: setterOf('downloadSpeedLimitMBps', 'set-speed-limit', 'Download speed limit'),
    setMaxRetryAttempts: setterOf('maxRetryAttempts', 'set-max-retries', 'Max retry attempts'),
    setUserAgent: setterOf('userAgent', 'set-user-agent', 'User agent'),
    setContinueDownloads: setterOf('continueDownloads', 'set-continue-downloads', 'Continue downloads'),
    setDefaultDownloadFormat: setterOf(
      'defaultDownloadFormat',
      'set-default-download-format',
      'Default download format',
    ),
    setBrowserSessionMode: sessionSetterOf('mode'),
    setBrowserSessionBrowser: sessionSetterOf('browser'),

    /** The main window runs this once at its start. */
    init: () =>
      logged(['init', 'Download config initialized', 'Failed to initialize download config'], {}, pushSavedSettings),

    // Tests the proxy as the state holds it, and doesn't reject: a failed call becomes a result
    // with `success: false`. The log context says whether host and port are filled in, not what
    // they are.
    testProxyConnection(): Promise<{ success: boolean; message: string; error?: string }> {
      const { proxy } = get()
      return observeOperation({
        event: 'download-config.test-proxy',
        context: { enabled: proxy.enabled, hasHost: Boolean(proxy.host), hasPort: Boolean(proxy.port) },
        handler: async (collector) => {
          try {
            const result = await ipcAction.download.testProxyConnection(proxy)
            const message = result.success ? 'Proxy test succeeded' : 'Proxy test failed'
            collector.end({ status: result.success ? 'success' : 'fail', message, extra: { result } })
            return result
          } catch (thrown) {
            const [message, error] = ['Failed to test proxy connection', tryGetErrorMessage(thrown)]
            collector.end({ status: 'fail', message, extra: { error } })
            // The message is a translation key for the screen; the English wording above goes to
            // the log.
            return { success: false, message: I18nKey.linkTranscription.settings.proxyTest.unanswered, error }
          }
        },
      })
    },
  }
}

interface DownloadConfigStore extends DownloadConfigData {
  actions: ReturnType<typeof downloadConfigActions>
}

/** The download settings as the user edits them. Each change is kept here at once, then sent to the main process. */
export const useDownloadConfigStore = create<DownloadConfigStore>()(
  persist(
    (set, get): DownloadConfigStore => ({
      ...DEFAULT_DOWNLOAD_CONFIG,
      proxyCredentialStorage: DEFAULT_PROXY_CREDENTIAL_STORAGE,
      hasSavedProxyPassword: false,
      actions: downloadConfigActions(get, (change) => void set(change)),
    }),
    {
      ...savedAs<DownloadConfigStore>('download-config-storage', {
        transient: ['proxyCredentialStorage', 'hasSavedProxyPassword'],
        repair: completeSavedDownloadConfig,
      }),
      // Stands after the spread so that it wins over a `partialize` from `savedAs`. The password
      // and the credential fields stay out of localStorage.
      partialize: (state): Record<string, unknown> => ({ ...downloadConfigOf(state) }),
    },
  ),
)

/**
 * Taking `actions` out makes a new object at each call. `useShallow` hands back the former one
 * while no field has changed, which prevents needless renders.
 */
export const useDownloadConfigDataSelector = () => useDownloadConfigStore(useShallow(({ actions, ...data }) => data))
export const useDownloadConfigActionsSelector = () => useDownloadConfigStore((store) => store.actions)
