/**
 * Decides from an operation's `group.method` path how a call is observed: whether it is recorded,
 * whether it counts as long-running, and which screen asked for a permission. The paths are
 * compared exactly, so an operation that is renamed in the registry loses its treatment here until
 * its entry follows.
 */
const STREAM_GROUPS = [
  'whisperMicrophone',
  'sherpaRealtimeMicrophone',
  'whisperRealtimeApp',
  'sherpaRealtimeApp',
  'whisperGlobalRealtime',
  'sherpaGlobalRealtime',
]

const paths = (group: string, ...methods: string[]) => methods.map((method) => `${group}.${method}`)

/** These arrive many times a second; a record for each would drown the log. */
const IGNORE_OBSERVE_OPS = new Set([
  ...paths('dictationSystem', 'sendSound', 'pushStreamingText'),
  ...['dictationSherpa', 'dictationWhisper'].flatMap((group) =>
    paths(group, 'sendData', 'sendBuffers', 'sendPcmData', 'sendPcmBuffers'),
  ),
  ...STREAM_GROUPS.flatMap((group) => paths(group, 'sendData', 'sendSaveData', 'pause', 'resume')),
  'realtimeSessionControl.dispatchCommand',
  'recording.sendData',
  'microphoneRecording.sendData',
  'realtimeTranslation.request',
  ...paths('aiRelay', 'read', 'write'),
])

const LONG_RUNNING = ['dictationSystem.start']
const PERMISSION_CHECKS = paths('recording', 'checkMicrophonePermission', 'checkScreenCaptureAccess')

export const shouldObserve = (path: string) => !IGNORE_OBSERVE_OPS.has(path)

export const isLongRunningOperation = (path: string) => LONG_RUNNING.includes(path)

/** A permission check names the screen that asks in its first argument. */
export function getPermissionTraceSource(path: string, [source]: unknown[]): string | undefined {
  // The source comes back untrimmed; missing, blank or non-text values give undefined, as does a
  // path that is no permission check.
  return PERMISSION_CHECKS.includes(path) && typeof source === 'string' && source.trim() ? source : undefined
}
