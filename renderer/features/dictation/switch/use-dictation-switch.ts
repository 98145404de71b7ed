import { useDictationConfigStore } from '@renderer/store/dictation/dictation-config.store'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import { RunningStatus } from '@shared/types/enums'
import { useState } from 'react'
import { type SwitchOutcome, switchDictation } from './dictation-switch'

/** The switch of dictation, as every screen that has one shows it. */
export function useDictationSwitch() {
  const isEnabled = useDictationConfigStore((store) => store.system.isEnabled)
  const isStarting = useDictationRuntimeStore((store) => store.engineStarting)
  const failure = useDictationRuntimeStore(({ status, errorMessage }) =>
    status === RunningStatus.Error ? errorMessage : undefined,
  )
  const [isSwitching, setSwitching] = useState(false)
  const [reason, setReason] = useState<string>()

  async function toggle(enabled: boolean): Promise<SwitchOutcome> {
    setSwitching(true)
    setReason(undefined)
    const outcome = await switchDictation(enabled)
    if (outcome.type === 'failed') setReason(outcome.reason)
    setSwitching(false)
    return outcome
  }

  /** Why it went off again, or what ended the last dictation. May be a translation key. */
  const error = reason ?? (isEnabled ? failure : undefined)
  return { isEnabled, isBusy: isSwitching || isStarting, error, toggle }
}
