import { OBS_LOGGER } from '@main/core/logger'
import { CliAction } from '@main/dictation/cli/cli.action'
import { clipboard } from '@platform'
import type { DictationHabits } from '@shared/dictation/system'
import { tryGetErrorMessage } from '@shared/log/errors'
import pLimit from 'p-limit'

const CJK = String.raw`[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u303f\uff00-\uffef]`
const BREAK_IN_CJK = new RegExp(String.raw`(?<=${CJK})\s*[\r\n]+\s*(?=${CJK})`, 'gu')

/** On one line, since a line break would send off half a message. Chinese and Japanese have no blanks between words. */
export const toOneLine = (text: string) =>
  text
    .trim()
    .replace(BREAK_IN_CJK, '')
    .replace(/\s*[\r\n]+\s*/g, ' ')

interface Target {
  windowId?: string
  typingMethod: DictationHabits['typingMethod']
  /** Resolves when the user's hands leave the keyboard to us. */
  whenFree(): Promise<void>
  /** The window that shall have the focus afterwards, if it is another one. */
  getNextWindowId?(): string | undefined
}

/** One text after the other, or the second would take the focus from the first. */
const enqueue = pLimit(1)

/**
 * Types into that window, or into the focused one when none is known. What can't be typed goes to the clipboard, and
 * never into another window. Rejects when not even that worked.
 */
export const typeOrCopy = (text: string, target: Target): Promise<{ fallbackToClipboard: boolean }> =>
  enqueue(async () => {
    await target.whenFree()
    const isTyped = await typeInto(text, target)
    if (!isTyped) await clipboard.writeText(text)
    const next = target.getNextWindowId?.()
    if (next && next !== target.windowId) await CliAction.shared.restoreFocus(next)
    return { fallbackToClipboard: !isTyped }
  })

async function typeInto(text: string, { windowId, typingMethod }: Target): Promise<boolean> {
  const cli = CliAction.shared
  try {
    const focus = windowId ? await cli.restoreFocus(windowId) : { success: true }
    if (focus.success) await cli.inputText(text, typingMethod === 'direct', true)
    return focus.success
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ event: 'dictation.system.type-failed', message: 'Text goes to the clipboard', extra })
    return false
  }
}
