/*
 * Gathers the state of the permissions for a debug view, and opens the system settings that belong
 * to one of them. The helper reports three permissions in one call, while the browser session has
 * a check of its own that runs on macOS only.
 */
import { recordingAction } from '@main/capture/recording.action'
import { CONFIG } from '@main/core/config'
import { CliAction } from '@main/dictation/cli/cli.action'
import { browserSessionPermission } from '@main/link/browser-session-permission'
import type { PermissionDebugItem, PermissionDebugState, PermissionTarget } from '@shared/devtools/diagnostics'

/** What the helper does not mention, nobody knows. */
const toPermissionItem = (isGranted?: boolean): PermissionDebugItem => ({
  status: isGranted === undefined ? 'unknown' : isGranted ? 'granted' : 'denied',
  supported: true,
})

export async function readPermissions(browser: string): Promise<PermissionDebugState> {
  const { accessibility, microphone, screenRecording } = await CliAction.shared.checkAllPermissions()
  const session = CONFIG.isMac
    ? await browserSessionPermission.checkPermission(browser)
    : { status: 'not-applicable' as const }
  // In the browser entry supported comes after the spread, so the platform decides it whatever the
  // session record holds.
  return {
    browserSession: { browser, ...session, supported: CONFIG.isMac },
    accessibility: toPermissionItem(accessibility),
    microphone: toPermissionItem(microphone),
    screenRecording: toPermissionItem(screenRecording),
  }
}

const SETTINGS_OPENERS: Record<PermissionTarget, () => Promise<void>> = {
  browserSession: () => browserSessionPermission.openPermissionSettings(),
  accessibility: () => CliAction.shared.openAccessibilitySettings(),
  microphone: () => recordingAction.openMicrophonePermissionSettings(),
  screenRecording: () => recordingAction.openScreenRecordingPermissionSettings(),
}

/** Opens nothing where the system has no such settings. */
export async function openPermissionSettings(target: string): Promise<void> {
  // The target is any string at run time. An own-key check also turns down inherited names such as
  // "toString", which a plain lookup would find.
  if (!Object.hasOwn(SETTINGS_OPENERS, target)) throw new Error(`Unknown permission target: ${target}`)
  await SETTINGS_OPENERS[target as PermissionTarget]()
}
