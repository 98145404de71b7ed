import { useNotification } from '@renderer/components/notification/use-notification'
import { I18nKey } from '@shared/i18n/keys'
import { useState } from 'react'
import { restartDictation, type SwitchOutcome } from '../switch/dictation-switch'

/** One toast that says what is being done, and then what became of it. */
export function useEngineNotice() {
  const notice = useNotification(I18nKey.notification.dictation)
  return async (work: () => Promise<SwitchOutcome>): Promise<void> => {
    notice.sendStartMessage()
    const outcome = await work()
    if (outcome.type === 'done') notice.sendSuccessMessage()
    else if (outcome.type === 'failed') notice.sendFailedMessage(outcome.reason)
    else notice.closeStartMessage()
  }
}

/** Brings changed settings into effect, and tries again after an error. */
export function useRestart() {
  const [isApplying, setApplying] = useState(false)
  const tell = useEngineNotice()

  async function restart(): Promise<void> {
    setApplying(true)
    await tell(restartDictation)
    setApplying(false)
  }
  return { isApplying, restart }
}
