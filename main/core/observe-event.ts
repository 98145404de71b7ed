import type { Operation } from '@shared/log/observe'
import { observeOperation } from './observe'

/** For what the desktop reports: nobody waits for the work, so it is a trace of its own and a failure is only logged. */
export async function observeEvent(operation: Omit<Operation<unknown>, 'escape'>): Promise<void> {
  await observeOperation({ ...operation, escape: true }).catch(() => {})
}
