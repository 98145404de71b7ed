/*
 * Holds the debug switches in a closure that only the returned functions can reach. Each setter
 * goes through `change`, which puts a new object in place of the old one and answers with a copy
 * of it.
 */
import type { CaptureEngineOverride, RuntimeSwitches } from '@shared/devtools/diagnostics'

export const DEFAULT_RUNTIME_DEBUG_STATE: RuntimeSwitches = {
  sqlLogsEnabled: false,
  vadPerSegment: false,
  captureEngineOverride: 'auto',
}

export function createRuntimeDebugStateManager(initial?: Partial<RuntimeSwitches>) {
  let state: RuntimeSwitches = { ...DEFAULT_RUNTIME_DEBUG_STATE, ...initial }
  // A copy, so that a caller who alters the answer does not alter the switches.
  const getState = (): RuntimeSwitches => ({ ...state })
  const change = (fields: Partial<RuntimeSwitches>) => {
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
    // Called without an argument it stores undefined, which takes an earlier override back.
    setAsrModeOverride: (asrModeOverride?: string) => change({ asrModeOverride }),
    setVadPerSegment: (vadPerSegment: boolean) => change({ vadPerSegment }),
    setCaptureEngineOverride: (captureEngineOverride: CaptureEngineOverride) => change({ captureEngineOverride }),
  }
}

export type RuntimeDebugStateManager = ReturnType<typeof createRuntimeDebugStateManager>

export const runtimeDebugState = createRuntimeDebugStateManager()
