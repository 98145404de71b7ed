import { ipcAction } from '@renderer/ipc/action'
import { BROWSER_DEFAULT } from '@renderer/services/microphones'
import type { LiveScope } from '@shared/types/live-scope'
import { useEffect, useRef } from 'react'

export const isCaptureEnginePath = (path?: string | null): boolean => path === 'capture-engine'

interface MicrophoneRouting {
  active: boolean
  /** Who captures the sound. */
  audioPath?: string | null
  isCloseMicrophone: boolean
  getCurrentDeviceId(): string
  /** The chosen entry. The device behind it may change while it stays, as when a headset is unplugged. */
  inputDevice: string
  recorderApp: { switchMicrophone(deviceId?: string): unknown }
  scope: LiveScope
}

/** Gives a running capture the microphone that the user has chosen, or none while it is switched off. */
export function useMicrophoneRouting(routing: MicrophoneRouting): void {
  const { active, audioPath, isCloseMicrophone, inputDevice, scope } = routing
  const currentId = routing.getCurrentDeviceId()
  const recorder = useRef(routing.recorderApp)
  recorder.current = routing.recorderApp

  // Also when another entry is chosen, since that decides which device is the current one.
  useEffect(() => {
    if (!active) return
    const deviceId = (!isCloseMicrophone && currentId) || undefined
    if (isCaptureEnginePath(audioPath)) void routeEngineMicrophone(scope, isCloseMicrophone, deviceId)
    else void recorder.current.switchMicrophone(deviceId)
  }, [active, audioPath, currentId, inputDevice, isCloseMicrophone, scope])
}

async function routeEngineMicrophone(scope: LiveScope, isOff: boolean, deviceId?: string): Promise<void> {
  const { captureEngine } = ipcAction
  try {
    if (isOff) return await captureEngine.muteMicrophone(scope)
    // Both are sent at once: one that was sent later could open the microphone after the user has switched it off.
    await Promise.all([
      captureEngine.unmuteMicrophone(scope),
      // By itself it listens to the system's default one.
      deviceId && deviceId !== BROWSER_DEFAULT && captureEngine.switchMicrophone(scope, deviceId),
    ])
  } catch {
    // The capture goes on with what it had, and the level meter shows it.
  }
}
