export type CaptureEngineOverride = 'force-window' | 'force-capture-engine' | 'auto'

/** Developer switches. They are never stored: every start begins with the defaults. */
export interface RuntimeDebugState {
  sqlLogsEnabled: boolean
  /** A streaming strategy that replaces the configured one. */
  asrModeOverride?: string
  /** Whisper detects voice per segment, whatever a run's parameters say. */
  vadPerSegment: boolean
  captureEngineOverride: CaptureEngineOverride
}

export const DEFAULT_RUNTIME_DEBUG_STATE: RuntimeDebugState = {
  sqlLogsEnabled: false,
  vadPerSegment: false,
  captureEngineOverride: 'force-window',
}

export function createRuntimeDebugStateManager(initial?: Partial<RuntimeDebugState>) {
  let state: RuntimeDebugState = { ...DEFAULT_RUNTIME_DEBUG_STATE, ...initial }
  const getState = (): RuntimeDebugState => ({ ...state })
  const change = (fields: Partial<RuntimeDebugState>) => {
    state = { ...state, ...fields }
    return getState()
  }
  return {
    getState,
    isSqlLogsEnabled: () => state.sqlLogsEnabled,
    getAsrModeOverride: () => state.asrModeOverride,
    isVadPerSegment: () => state.vadPerSegment,
    getCaptureEngineOverride: () => state.captureEngineOverride,
    setSqlLogsEnabled: (sqlLogsEnabled: boolean) => change({ sqlLogsEnabled }),
    setAsrModeOverride: (asrModeOverride?: string) => change({ asrModeOverride }),
    setVadPerSegment: (vadPerSegment: boolean) => change({ vadPerSegment }),
    setCaptureEngineOverride: (captureEngineOverride: CaptureEngineOverride) => change({ captureEngineOverride }),
  }
}

export type RuntimeDebugStateManager = ReturnType<typeof createRuntimeDebugStateManager>

export const runtimeDebugState = createRuntimeDebugStateManager()
