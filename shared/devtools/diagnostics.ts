/** What the developer's tools show of permissions and switches. */

export type PermissionTarget = 'browserSession' | 'microphone' | 'screenRecording' | 'accessibility'
export type PermissionDebugStatus = 'granted' | 'denied' | 'unknown' | 'not-applicable'

export interface PermissionDebugItem {
  status: PermissionDebugStatus
  /** False where the system asks for no such permission. */
  supported: boolean
}

export interface PermissionDebugState extends Record<PermissionTarget, PermissionDebugItem> {
  browserSession: PermissionDebugItem & {
    browser: string
    /** The file whose access was tried. */
    checkedPath?: string
  }
}

export type CaptureEngineOverride = 'force-webview' | 'force-capture-engine' | 'auto'

/** Developer switches. They are never stored: every start begins with the defaults. */
export interface RuntimeSwitches {
  sqlLogsEnabled: boolean
  /** A streaming strategy that replaces the configured one. */
  asrModeOverride?: string
  /** Whisper detects voice per segment, whatever a run's parameters say. */
  vadPerSegment: boolean
  captureEngineOverride: CaptureEngineOverride
}

export interface RuntimeDebugState extends RuntimeSwitches {
  /** The switches last as long as the application runs. */
  sessionScoped: true
  mainWindowDevToolsOpened: boolean
}
