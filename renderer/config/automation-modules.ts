/**
 * Gives a test harness modules of the running window by fixed string keys. Each key maps to a
 * function that imports on demand, so nothing listed is loaded before it is asked for. Where one
 * key stands for several modules, their exports are copied into one plain object: on equal names
 * the later module wins, and a binding reassigned afterwards keeps its old value in the copy.
 */
const merged = async (...modules: Promise<object>[]) => Object.assign({}, ...(await Promise.all(modules)))

/** What a test harness may reach inside a window. Harnesses rely on these keys, wherever the modules move. */
const MODULES: Record<string, () => Promise<unknown>> = {
  '@renderer/config': () => import('./config'),
  '@renderer/ipc/action': () => import('@renderer/ipc/action'),
  '@renderer/ipc/db': () => import('@renderer/ipc/db'),
  '@renderer/router': () => import('@renderer/router/router'),
  '@renderer/router-path': () => import('@renderer/router-path'),
  '@renderer/store/animation.store': () => import('@renderer/store/animation.store'),
  '@renderer/store/config.store': () => import('@renderer/store/config.store'),
  '@renderer/store/devices.store': () => import('@renderer/store/devices.store'),
  '@renderer/store/media.store': () => import('@renderer/store/media.store'),
  '@renderer/store/space.store': () => import('@renderer/store/space.store'),
  '@renderer/store/tasks.store': () => import('@renderer/store/tasks.store'),
  '@renderer/store/translation.store': () => import('@renderer/store/translation.store'),
  '@renderer/store/windows.store': () => import('@renderer/store/windows.store'),
  '@renderer/utils/notification': () => import('@renderer/utils/notification'),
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
  '@shared/types/whisper': () =>
    merged(
      import('@shared/types/enums'),
      import('@shared/types/whisper'),
      import('@shared/models/ml-engine-models'),
      import('@shared/models/streaming-models'),
      import('@shared/models/whisper-models'),
      import('./model-rules'),
    ),
  '@shared/types/windows': () => import('@shared/types/windows'),
  i18next: () => import('i18next'),
}

export async function importForAutomation(key: string): Promise<unknown> {
  // A plain lookup would also find what every object inherits, such as `constructor`, and call it
  // as a loader.
  const load = Object.hasOwn(MODULES, key) ? MODULES[key] : undefined
  // As the function is async, an unknown key rejects the promise and does not throw at the call.
  // The tests compare this message word for word.
  if (!load) throw new Error(`[E2E] 未注册模块: ${key}`)
  // A module is evaluated once per window, so asking again yields the same stores with their
  // current state. Merged keys build a new object each time.
  return load()
}
