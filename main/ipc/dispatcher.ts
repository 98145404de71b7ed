import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import type { Sender } from '@platform'
import { extractI18nKeyFromMessage } from '@shared/i18n/key-in-message'
import { I18nKey } from '@shared/i18n/keys'
import { isDiskFull, tryGetErrorMessage } from '@shared/log/errors'
import type { Registry } from './group'
import { getPermissionTraceSource, isLongRunningOperation, shouldObserve } from './observation'

export interface RequestChannel {
  registry: Registry
  /** What the names of its observed operations begin with. */
  eventPrefix: string
  /** The error for a path that names nothing. */
  refusal: string
}

export function parsePath(path: unknown): { handles: string; key: string } {
  const [handles = '', key = ''] = typeof path === 'string' ? path.split('.') : []
  return { handles, key }
}

const own = <Value>(table: Record<string, Value> | undefined, name: string) =>
  table && Object.hasOwn(table, name) ? table[name] : undefined

/**
 * Of a failure that names a translation key the page gets only the key. Any operation can meet a full disk, and the
 * user can do something about it: it gets words of its own.
 */
function explainFailure(error: unknown): never {
  const key = isDiskFull(error) ? I18nKey.error.diskFull : extractI18nKeyFromMessage(tryGetErrorMessage(error))
  throw key ? new Error(key, { cause: error }) : error
}

export function createDispatcher({ registry, eventPrefix, refusal }: RequestChannel) {
  const dispatch = async (sender: Sender, path?: unknown, ...args: unknown[]): Promise<unknown> => {
    const { handles, key } = parsePath(path)
    const operation = own(own(registry, handles), key)
    if (!operation) {
      OBS_LOGGER.error({ event: `ipc_handler.${refusal.toLowerCase().replaceAll(' ', '-')}`, context: { path } })
      throw new Error(refusal)
    }
    const name = `${handles}.${key}`
    if (!shouldObserve(name)) return operation.call(args, sender)
    return observeOperation({
      event: eventPrefix + name,
      escape: isLongRunningOperation(name),
      context: { path, source: getPermissionTraceSource(name, args) },
      handler: () => operation.call(args, sender),
    })
  }
  return (...request: Parameters<typeof dispatch>) => dispatch(...request).catch(explainFailure)
}
