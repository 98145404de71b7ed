/*
 * Turns the capture engine's loudness events into a 0 to 100 level for one scope. A shared
 * listener does the work, and two hooks wrap it: one keeps the level in React state, the other
 * passes it to a callback. Silence is reported when events stop, when the microphone's state
 * changes, and when the listener is torn down.
 */
import { useListenManyIPC } from '@renderer/ipc/listen'
import { IpcMainSendType } from '@shared/types/ipc'
import type { LiveScope } from '@shared/types/live-scope'
import type { CaptureMicState, CaptureMicVolume } from '@shared/types/recording'
import { useEffect, useRef, useState } from 'react'

const SILENCE_AFTER_MS = 500
const SILENT_LEVEL = 0.0008
/** Decibels that read as 0. */
const FLOOR_DB = -55

export const clampUnitLevel = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) ? Math.min(1, Math.max(0, value)) : 0

/** From the engine's loudness, 0 to 1, to the level that meters show. */
export function mapCaptureEngineLevelToVolume({ rms, peak }: { rms: number; peak: number }): number {
  // Peak counts for half, so a short click lifts the meter less than steady sound. With rms 0.1
  // and peak 0.1 the level is 0.1, or -20 dB. That is 35/55 of the range, and raised to 0.85 it
  // reads 68.
  const level = Math.max(clampUnitLevel(rms), clampUnitLevel(peak) / 2)
  if (level <= SILENT_LEVEL) return 0
  const decibels = Math.max(FLOOR_DB, 20 * Math.log10(level))
  return Math.round(((decibels - FLOOR_DB) / -FLOOR_DB) ** 0.85 * 100)
}

interface VolumeSource {
  enabled?: boolean
  scope: LiveScope
}

const SILENT = { volume: 0, isActive: false }

/** Tells the level of a microphone that the capture engine listens to, some 30 times a second. */
function useLevelListener({ enabled = true, scope }: VolumeSource, tell: (level: typeof SILENT) => void): void {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const latest = useRef(tell)
  // Renewed on each render, so the timer and the IPC handlers call the newest callback without
  // subscribing again.
  latest.current = tell

  function fallSilent() {
    clearTimeout(timer.current)
    latest.current(SILENT)
  }

  useListenManyIPC(
    () =>
      enabled
        ? {
            [IpcMainSendType.CaptureEngineMicVolume](event: CaptureMicVolume) {
              if (event.scope !== scope) return
              latest.current({ volume: mapCaptureEngineLevelToVolume(event), isActive: true })
              clearTimeout(timer.current)
              // Each event restarts the wait, so silence comes only after 500 ms without one.
              timer.current = setTimeout(fallSilent, SILENCE_AFTER_MS)
            },
            [IpcMainSendType.CaptureEngineMicStateChanged](event: CaptureMicState) {
              if (event.scope === scope) fallSilent()
            },
          }
        : {},
    [enabled, scope],
    [IpcMainSendType.CaptureEngineMicVolume],
  )
  useEffect(() => fallSilent, [enabled, scope])
}

export function useCaptureEngineVolume(source: VolumeSource) {
  const [level, setLevel] = useState(SILENT)
  // SILENT is one shared object, so falling silent twice in a row causes no second render.
  useLevelListener(source, setLevel)
  return level
}

interface VolumeSync extends Required<VolumeSource> {
  setRunningInfo(change: { volume: number }): void
}

/** Writes that level into a live session's store. The dialog that calls this isn't drawn anew for it. */
export function useCaptureEngineVolumeSync({ setRunningInfo, ...source }: VolumeSync): void {
  useLevelListener(source, ({ volume }) => setRunningInfo({ volume }))
}
