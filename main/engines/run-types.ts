/** From 0 to 100. */
export type OnProgress = (percent: number) => void

/** Null for a run that the engine does not know, or has forgotten. */
export interface RunLogs {
  runLog: string | null
  failedLog: string | null
}
