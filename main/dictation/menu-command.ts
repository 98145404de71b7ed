/*
 * Lets one menu command toggle dictation, choosing between stop and start by the manager's status
 * when the command is given. The outcome goes only to the operation's collector; the caller gets
 * no text or error back.
 */
import { observeOperation } from '@main/core/observe'
import { tryGetErrorMessage } from '@shared/log/errors'
import { DictationSystemManager } from './system/dictation-system-manager'
import { DictationWindowManager } from './window/dictation-window-manager'

/** There is a window for as long. */
export const isDictationSwitchedOn = () => DictationWindowManager.shared.isCreated()

/** The menu's command starts a dictation, or ends the one in progress. */
export function handleDictationAction(manager = DictationSystemManager.getInstance()): Promise<void> {
  const status = manager.getStatus()
  return observeOperation({
    event: 'menu.dictation-action',
    context: { status },
    handler: async (collector) => {
      const fail = (message: string, error?: string) => collector.end({ status: 'fail', message, extra: { error } })
      if (status === 'dictating') {
        collector.addMessage('Stopping dictation')
        // A rejected stop takes the same path as one that answers without success, so both end as
        // a reported failure.
        const { success, error, text = '', fallbackToClipboard } = await manager.stop().catch(toFailure)
        if (!success) return fail('Dictation stop failed', error)
        const context = { textLength: text.length, fallbackToClipboard }
        return collector.end({ status: 'success', message: 'Dictation completed', context })
      }
      // Refuses the states in between, such as "loading" or "processing", where there is nothing
      // to stop and a new start would interfere.
      if (status !== 'idle' && status !== 'ready') return fail('Dictation action not allowed in current status')
      collector.addMessage('Starting dictation')
      const { success, error } = await manager.start().catch(toFailure)
      if (!success) return fail('Dictation start failed', error)
      collector.end({ status: 'success', message: 'Dictation started' })
    },
  })
}

/**
 * Carries the text fields as undefined so that one destructuring fits both outcomes; the text then
 * defaults to an empty string of length 0.
 */
const toFailure = (error: unknown) => ({
  success: false,
  error: tryGetErrorMessage(error),
  text: undefined,
  fallbackToClipboard: undefined,
})
