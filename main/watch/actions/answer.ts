import { observeOperation } from '@main/core/observe'
import { normalizeIpcErrorMessage } from '@shared/i18n/ipc-message'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { ActionResult } from '@shared/types/ipc'

/** Runs what a page has asked for. Whatever fails is answered as a translation key, and logged as it is. */
export async function answer<Value>(
  event: string,
  context: Record<string, unknown>,
  work: () => Value | Promise<Value>,
): Promise<ActionResult<Value>> {
  try {
    return { type: 'success', value: await observeOperation({ event, context, handler: async () => work() }) }
  } catch (error) {
    return { type: 'error', message: normalizeIpcErrorMessage(tryGetErrorMessage(error)) }
  }
}
