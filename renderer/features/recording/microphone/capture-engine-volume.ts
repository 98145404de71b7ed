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

/** The level of a microphone that the capture engine listens to. */
export function useCaptureEngineVolume({ enabled = true, scope }: VolumeSource) {
  const [level, setLevel] = useState(SILENT)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)

  function fallSilent() {
    clearTimeout(timer.current)
    setLevel(SILENT)
  }

  useListenManyIPC(
    () =>
      enabled
        ? {
            [IpcMainSendType.CaptureEngineMicVolume](event: CaptureMicVolume) {
              if (event.scope !== scope) return
              setLevel({ volume: mapCaptureEngineLevelToVolume(event), isActive: true })
              clearTimeout(timer.current)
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
  useEffect(
    () => () => {
      clearTimeout(timer.current)
      setLevel(SILENT)
    },
    [enabled, scope],
  )
  return level
}

interface VolumeSync extends Required<VolumeSource> {
  setRunningInfo(change: { volume: number }): void
}

/** Writes that level into a live session's store, whenever it changes. */
export function useCaptureEngineVolumeSync({ enabled, scope, setRunningInfo }: VolumeSync): void {
  const { volume, isActive } = useCaptureEngineVolume({ enabled, scope })
  const shown = enabled && isActive ? volume : 0
  const write = useRef(setRunningInfo)
  write.current = setRunningInfo
  useEffect(() => write.current({ volume: shown }), [shown])
}
