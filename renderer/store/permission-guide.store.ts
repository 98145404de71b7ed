import { ipcAction } from '@renderer/ipc/action'
import { type HomePermission, PERMISSION_DEBUG_SOURCE, readMissingPermissions } from '@renderer/services/permissions'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'

type RetryAction = () => unknown

interface GuideData {
  opened: boolean
  /** True while a recheck runs. */
  loading: boolean
  missingPermissions: HomePermission[]
  /** What the user was about to do; run once, after a recheck that finds nothing missing. */
  retryAction?: RetryAction | undefined
}

const closedGuide: GuideData = { opened: false, loading: false, missingPermissions: [], retryAction: undefined }

function guideActions(set: (changes: Partial<GuideData>) => void, get: () => GuideData) {
  return {
    openGuide: (missingPermissions: HomePermission[], retryAction?: RetryAction) =>
      set({ opened: true, loading: false, missingPermissions, retryAction }),
    closeGuide: () => set(closedGuide),

    openSettings: (permission: HomePermission) =>
      permission === 'microphone'
        ? ipcAction.recording.openMicrophonePermissionSettings()
        : ipcAction.recording.openScreenRecordingPermissionSettings(),

    async recheckAndRetry(): Promise<void> {
      const { missingPermissions: asked, retryAction } = get()
      set({ loading: true })
      const source = PERMISSION_DEBUG_SOURCE.homePermissionGuideRecheck
      const missingPermissions = await readMissingPermissions(asked, source).catch(() => asked)
      // The guide was cancelled, or opened for something else, while the system was being asked.
      if (get().missingPermissions !== asked) return
      if (missingPermissions.length > 0) return set({ missingPermissions, loading: false })
      set(closedGuide)
      await retryAction?.()
    },
  }
}

export const useHomePermissionGuideStore = create<GuideData & { actions: ReturnType<typeof guideActions> }>()(
  (set, get) => ({ ...closedGuide, actions: guideActions(set, get) }),
)

export const useHomePermissionGuideData = () =>
  useHomePermissionGuideStore(useShallow(({ actions, retryAction, ...data }) => data))
export const useHomePermissionGuideActions = () => useHomePermissionGuideStore((store) => store.actions)

/** Answers true when the action may go on; otherwise the guide is open. Fails when the system cannot be asked. */
export async function ensureHomePermissionsOrGuide(
  required: readonly HomePermission[],
  retryAction?: RetryAction,
): Promise<boolean> {
  const missing = await readMissingPermissions(required, PERMISSION_DEBUG_SOURCE.ensureHomePermissionsOrGuide)
  if (missing.length > 0) useHomePermissionGuideStore.getState().actions.openGuide(missing, retryAction)
  return missing.length === 0
}
