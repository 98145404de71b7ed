/**
 * Lets test automation load a window's modules by fixed string keys. `importForAutomation` looks a
 * key up in a table of loader functions and runs the one it finds, so nothing in the table is
 * imported until it is asked for. Some loaders import one module, some pick a single export from
 * the shared stores module, and some merge several modules into one object. The keys are a
 * contract of their own: when a module moves, its loader changes and its key stays.
 */
type Stores = typeof import('./automation-stores')

/**
 * Importing the stores module evaluates it as a whole, whichever store is wanted. Later calls get
 * the same module instance, so automation sees the live store that the window uses.
 */
const store = async (name: keyof Stores) => (await import('./automation-stores'))[name]
/**
 * The imports are already under way when they arrive here, and one failure rejects the whole
 * merge. Where two modules export the same name, the later argument wins, so the order of a list
 * matters. The result is a fresh plain object on each call, holding the exports' values at that
 * moment.
 */
const merged = async (...modules: Promise<object>[]) => Object.assign({}, ...(await Promise.all(modules)))

/** What a test harness may reach inside a window. Harnesses rely on these keys, wherever the modules move. */
const MODULES: Record<string, () => Promise<unknown>> = {
  '@renderer/child-windows/caption/store/caption.store': () => import('@renderer/features/live/captions/caption.store'),
  '@renderer/config': () => import('../config/config'),
  '@renderer/features/dictation/utils/dictationMicrophone': () =>
    import('@renderer/features/dictation/microphone/dictation-microphone'),
  '@renderer/ipc/action': () => import('@renderer/ipc/action'),
  '@renderer/ipc/db': () => import('@renderer/ipc/db'),
  '@renderer/router': () => import('@renderer/windows/main/router/router'),
  '@renderer/router-path': () => import('@renderer/config/router-path'),
  '@renderer/services/ai/AiDomainService': () => store('aiSummary'),
  '@renderer/store/ai.store': () => store('ai'),
  '@renderer/store/aiservice.store': () => store('aiService'),
  '@renderer/store/animation.store': () => store('animation'),
  '@renderer/store/config.store': () => store('config'),
  '@renderer/store/devices.store': () => store('devices'),
  '@renderer/store/dictation/dictation-config.store': () => store('dictationConfig'),
  '@renderer/store/dictation/dictation-runtime.store': () => store('dictationRuntime'),
  '@renderer/store/link-transcription': () => store('link'),
  '@renderer/store/link-transcription/history.store': () => store('linkHistory'),
  '@renderer/store/media.store': () => store('media'),
  '@renderer/store/realtime/config.store': () => store('realtimeConfig'),
  '@renderer/store/space.store': () => store('space'),
  '@renderer/store/tasks.store': () => store('tasks'),
  '@renderer/store/translation.store': () => store('translation'),
  '@renderer/store/user.store': () => store('user'),
  '@renderer/store/watch.store': () => store('watch'),
  '@renderer/store/windows.store': () => store('windows'),
  '@renderer/store/ytdlp.store': () => store('ytdlp'),
  '@renderer/utils/notification': () => import('@renderer/utils/notification'),
  '@renderer/utils/recorder/AppRecorder': () => import('@renderer/features/recording/recorder/app-recorder'),
  '@renderer/utils/recorder/MicrophoneRecorder': () =>
    import('@renderer/features/recording/recorder/microphone-recorder'),
  '@renderer/windows/global/global-realtime.store': () => store('globalRealtime'),
  '@renderer/windows/home/components/qm-realtime-microphone/realtime-microphone.store': () =>
    store('realtimeMicrophone'),
  '@shared/constants/features': () => import('@renderer/config/recording'),
  '@shared/constants/transcribe': () =>
    merged(
      import('@shared/constants/transcribe/asr-advances'),
      import('@shared/constants/transcribe/scenes'),
      import('@shared/constants/transcribe/stored-params'),
      import('@shared/constants/transcribe/whisper-params'),
      import('@shared/constants/transcribe/whisper-scenes'),
    ),
  '@shared/types/enums': () => import('@shared/types/enums'),
  '@shared/types/ipc': () => import('@shared/types/ipc'),
  '@shared/types/shortcut': () => import('@shared/dictation/keys'),
  '@shared/types/whisper': () =>
    merged(
      import('@shared/types/enums'),
      import('@shared/types/whisper'),
      import('@shared/models/ml-engine-models'),
      import('@shared/models/streaming-models'),
      import('@shared/models/whisper-models'),
      import('../config/model-rules'),
    ),
  '@shared/types/windows': () => import('@shared/types/windows'),
  i18next: () => import('i18next'),
}

/**
 * Being async, it reports an unknown key as a rejected promise rather than a direct throw.
 */
export async function importForAutomation(key: string): Promise<unknown> {
  // Checks own keys because a plain object also inherits members: "toString" would otherwise find
  // a function and be called as a loader.
  const load = Object.hasOwn(MODULES, key) ? MODULES[key] : undefined
  if (!load) throw new Error(`[E2E] 未注册模块: ${key}`)
  return load()
}
