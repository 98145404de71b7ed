import { OBS_LOGGER } from '@main/core/logger'
import { CliAction, type DictationStartProbe } from '@main/dictation/cli/cli.action'
import { clipboard } from '@platform'
import { NO_TIME_TO_PASTE } from '@shared/dictation/helper-protocol'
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
  /** Resolves when no key is held to dictate, with the number of dictations that a held key has begun so far. */
  whenFree(): Promise<number>
  /** The window that shall have the focus afterwards, if it is another one. */
  getNextWindowId?(): string | undefined
}

/** A text has taken the focus to another window than the user's, until then. */
let errand: { from: string; to: string; until: number } | undefined

/** Where the user could type now, and not where a text is being typed at this moment. */
export async function findPlace(): Promise<DictationStartProbe> {
  const askedAt = Date.now()
  const place = await CliAction.shared.execDictationStart()
  const { focusedWindow } = place
  if (!focusedWindow || focusedWindow.appId !== errand?.to || errand.until < askedAt) return place
  return { ...place, focusedWindow: { ...focusedWindow, appId: errand.from } }
}

/** One text after the other, or the second would take the focus from the first. */
const enqueue = pLimit(1)

/**
 * Types into that window, or into the focused one when none is known. What can't be typed goes to the clipboard, and
 * never into another window. Rejects when not even that worked.
 */
export const typeOrCopy = (text: string, target: Target): Promise<{ fallbackToClipboard: boolean }> =>
  enqueue(async () => {
    try {
      const isTyped = await typeInto(text, target)
      if (!isTyped) await clipboard.writeText(text)
      // Whoever works elsewhere by now goes on there.
      const next = target.getNextWindowId?.() ?? (isTyped ? errand?.from : undefined)
      if (next && next !== target.windowId) await CliAction.shared.restoreFocus(next)
      return { fallbackToClipboard: !isTyped }
    } finally {
      if (errand) errand.until = Date.now()
    }
  })

async function typeInto(text: string, target: Target): Promise<boolean> {
  const { windowId, typingMethod, whenFree } = target
  const cli = CliAction.shared
  const holds = await whenFree()
  try {
    const focus = windowId ? await cli.restoreFocus(windowId) : undefined
    const from = focus?.previousId
    errand = windowId && from ? { from, to: windowId, until: Number.POSITIVE_INFINITY } : undefined
    if (focus?.success === false) return false
    await cli.inputText(text, typingMethod === 'direct', true)
    return true
  } catch (error) {
    const reason = tryGetErrorMessage(error)
    // Whoever dictates again and again leaves the keyboard to us in the end.
    if (reason.includes(NO_TIME_TO_PASTE) && (await whenFree()) > holds) return typeInto(text, target)
    const extra = { error: reason }
    OBS_LOGGER.warn({ event: 'dictation.system.type-failed', message: 'Text goes to the clipboard', extra })
    return false
  }
}
