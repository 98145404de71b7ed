import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import type { StandardShortcut } from '@shared/dictation/keys'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { useEffect, useEffectEvent, useState } from 'react'

const DELAY_MS = 500
const { conflict, validation } = I18nKey.dictation.keyboardShortcut

export interface ShortcutCheck {
  state: 'none' | 'checking' | 'valid' | 'invalid'
  /** The translation key of the reason. */
  error?: string
}

const MODIFIER = /^(?:Control|Shift|Alt|Option|Win|Cmd|Fn)$/
/** Not F5 or Pause, but whatever writes, or moves about in what is written. */
const TYPING_KEY = /^(?:.|Enter|Tab|Backspace|Delete|Home|End|Page\w+|Arrow\w+)$/u

/** What would be lost to every program, or to dictation itself. The preset keys have been thought about. */
function findMisuse({ keys }: StandardShortcut): string | undefined {
  if (keys.length === 0) return undefined
  // Escape alone cancels a dictation already.
  if (keys.join() === 'Escape') return conflict.appConflict
  if (keys.every((key) => MODIFIER.test(key))) return conflict.invalidConfig
  // With Shift alone, a key still types.
  return keys.every((key) => key === 'Shift' || TYPING_KEY.test(key)) ? conflict.typingKey : undefined
}

/** Asks whether another program, or the desktop, holds the shortcut. */
async function findConflict(shortcut: StandardShortcut): Promise<string | undefined> {
  const misuse = findMisuse(shortcut)
  if (misuse) return misuse
  try {
    const { hasConflict } = await ipcAction.shortcut.checkShortcutConflict(shortcut)
    return hasConflict ? conflict.systemConflict : undefined
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.error({ event: 'shortcut.check-conflict', message: 'Failed to check a shortcut', extra })
    return validation.checkError
  }
}

/** Checks the shortcut once it has stayed the same for a moment. Without one there is nothing to check. */
export function useShortcutValidation(shortcut: StandardShortcut | undefined): ShortcutCheck {
  const subject = shortcut && JSON.stringify(shortcut)
  const [answer, setAnswer] = useState<{ subject: string; error?: string }>()
  const check = useEffectEvent(() => shortcut && findConflict(shortcut))

  useEffect(() => {
    if (!subject) return
    let isCurrent = true
    const timer = setTimeout(async () => {
      const error = await check()
      if (isCurrent) setAnswer({ subject, error })
    }, DELAY_MS)
    return () => {
      isCurrent = false
      clearTimeout(timer)
    }
  }, [subject])

  if (!subject) return { state: 'none' }
  if (answer?.subject !== subject) return { state: 'checking' }
  return answer.error ? { state: 'invalid', error: answer.error } : { state: 'valid' }
}
