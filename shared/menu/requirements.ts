/*
 * Decides whether a command can be offered in the present state, and otherwise why not. Two tables
 * say which commands need permissions and which need a model. resolveTrayDisabledReason checks
 * them against a runtime snapshot and returns a key that the tray uses to look up the text beside
 * the entry.
 */
import { MenuActionId } from './menu-action'
import type { MenuRuntimeSnapshot } from './runtime-state'

export enum PermissionType {
  MICROPHONE = 'microphone',
  SCREEN_CAPTURE = 'screenCapture',
  FILE_ACCESS = 'fileAccess',
}

const { MICROPHONE, SCREEN_CAPTURE, FILE_ACCESS } = PermissionType

/** A command that is not listed needs no permission. */
export const MENU_PERMISSION_REQUIREMENTS: Partial<Record<MenuActionId, PermissionType[]>> = {
  [MenuActionId.FILE_OPEN]: [FILE_ACCESS],
  [MenuActionId.FILE_IMPORT_MEDIA]: [FILE_ACCESS],
  [MenuActionId.FILE_RECENT_FILES]: [FILE_ACCESS],
  [MenuActionId.FILE_EXPORT_TRANSCRIPTION]: [FILE_ACCESS],
  [MenuActionId.TRANSCRIPTION_RECORD_AUDIO]: [MICROPHONE],
  [MenuActionId.TRANSCRIPTION_RECORD_APP]: [SCREEN_CAPTURE, MICROPHONE],
  [MenuActionId.TRANSCRIPTION_REALTIME]: [MICROPHONE],
  [MenuActionId.TRANSCRIPTION_REALTIME_APP]: [SCREEN_CAPTURE, MICROPHONE],
  [MenuActionId.TRANSCRIPTION_VOICE_DICTATION]: [MICROPHONE],
  [MenuActionId.TRANSCRIPTION_GLOBAL]: [SCREEN_CAPTURE, MICROPHONE],
}

export const MODEL_DEPENDENT_MENU_ITEMS: readonly MenuActionId[] = [
  MenuActionId.TRANSCRIPTION_RECORD_AUDIO,
  MenuActionId.TRANSCRIPTION_RECORD_APP,
  MenuActionId.TRANSCRIPTION_REALTIME,
  MenuActionId.TRANSCRIPTION_REALTIME_APP,
  MenuActionId.TRANSCRIPTION_VOICE_DICTATION,
  MenuActionId.TRANSCRIPTION_GLOBAL,
]

export function hasRequiredPermissions(actionId: MenuActionId, runtime: MenuRuntimeSnapshot): boolean {
  // Keyed by permission type, so a new type needs its own line here. File access counts as
  // granted.
  const granted = {
    [MICROPHONE]: runtime.hasMicrophonePermission,
    [SCREEN_CAPTURE]: runtime.hasScreenPermission,
    [FILE_ACCESS]: true,
  }
  // An unlisted command has an empty list, for which "every" is true. With the microphone alone,
  // TRANSCRIPTION_REALTIME passes and TRANSCRIPTION_RECORD_APP does not.
  return (MENU_PERMISSION_REQUIREMENTS[actionId] ?? []).every((permission) => granted[permission])
}

export function resolveTrayDisabledReason(actionId: MenuActionId, runtime: MenuRuntimeSnapshot) {
  // Importing a file needs a model too, though it is not in the list.
  const needsModel = actionId === MenuActionId.FILE_IMPORT_MEDIA || MODEL_DEPENDENT_MENU_ITEMS.includes(actionId)
  // The order decides which reason shows when several apply: a missing permission hides a missing
  // model, and both hide a running task.
  if (!hasRequiredPermissions(actionId, runtime)) return 'permission'
  if (needsModel && !runtime.isModelAvailable) return 'model'
  if (runtime.hasActiveInteractiveTask) return 'busy'
  return undefined
}
