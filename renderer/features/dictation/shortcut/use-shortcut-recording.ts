import { ipcAction } from '@renderer/ipc/action'
import { useShortcutStore } from '@renderer/store/dictation/shortcut.store'
import type { ShortcutConfig } from '@shared/dictation/keys'
import { useEffect, useEffectEvent, useState } from 'react'
import { recordKeys, toShortcutKeys } from './record-keys'

/** While a combination is recorded, the one in use must not start a dictation or be kept from this window. */
function suspendShortcuts(): () => void {
  // The main process logs what fails.
  const bind = (configs: ShortcutConfig[]) => void ipcAction.shortcut.rebindAllShortcuts(configs).catch(() => {})
  bind([])
  return () => bind([...useShortcutStore.getState().configs.values()])
}

/** `pressedKeys` is absent while nothing is recorded. */
export function useShortcutRecording(onRecorded: (keys: string[]) => void) {
  const [pressedKeys, setPressedKeys] = useState<string[]>()
  const isRecording = pressedKeys !== undefined

  function finish(keys: string[]): void {
    setPressedKeys(undefined)
    if (keys.length > 0) onRecorded(keys)
  }
  const onFinish = useEffectEvent(finish)

  useEffect(() => {
    if (!isRecording) return
    const resumeShortcuts = suspendShortcuts()
    const stopRecording = recordKeys({ onChange: setPressedKeys, onFinish })
    return () => {
      stopRecording()
      resumeShortcuts()
    }
  }, [isRecording])

  return {
    pressedKeys,
    isRecording,
    /** Starts, or ends with what was pressed so far. */
    toggleRecording: () => (isRecording ? finish(toShortcutKeys(pressedKeys)) : setPressedKeys([])),
    dropRecording: () => setPressedKeys(undefined),
  }
}
