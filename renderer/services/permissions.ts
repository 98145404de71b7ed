import { ipcAction } from '@renderer/ipc/action'

export type HomePermission = 'microphone' | 'screenRecording'

/** Names the place that asks, for the log. It changes no answer. */
export const PERMISSION_DEBUG_SOURCE = {
  useInitDevicesStartup: 'useInitDevices:startup',
  useInitDevicesDeviceChange: 'useInitDevices:devicechange',
  microphonePicker: 'microphonePicker:open',
  microphoneRecording: 'microphoneRecording:start',
  menuStoreTrayRuntimeSync: 'menuStore:trayRuntimeSync',
  startupReadinessApp: 'startupReadiness:app',
  startupReadinessHomeBanner: 'startupReadiness:homeBanner',
  ensureHomePermissionsOrGuide: 'ensureHomePermissionsOrGuide',
  homePermissionGuideRecheck: 'homePermissionGuide:recheck',
} as const

const IS_GRANTED: Record<HomePermission, (source: string) => Promise<boolean>> = {
  microphone: (source) => ipcAction.recording.checkMicrophonePermission(source),
  screenRecording: (source) => ipcAction.recording.checkScreenCaptureAccess(source),
}

/** Asks only about the given permissions, so that trouble with another one can block nothing. Keeps their order. */
export async function readMissingPermissions(
  required: readonly HomePermission[],
  source: string,
): Promise<HomePermission[]> {
  const granted = await Promise.all(required.map((permission) => IS_GRANTED[permission](source)))
  return required.filter((_permission, index) => !granted[index])
}
