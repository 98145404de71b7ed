import { ipcAction } from '@renderer/ipc/action'
import { API_KEY_FIELDS, KEYED_SERVICES, type KeyedService } from '@shared/translation/services'
import type { SavedRecord } from '../persistence'

/** By service, a digest of the key that the main process keeps. A service without a key has none. */
export type KeyFingerprints = Partial<Record<KeyedService, string>>

/** Records of earlier versions still hold the keys themselves. */
const foundInRecord = new Map<KeyedService, string>()

export function takeKeysOutOf(saved: SavedRecord): SavedRecord {
  for (const service of KEYED_SERVICES) {
    const key = saved[API_KEY_FIELDS[service]]
    if (typeof key === 'string' && key.trim()) foundInRecord.set(service, key)
  }
  return saved
}

export async function readKeyFingerprints(): Promise<KeyFingerprints> {
  for (const [service, key] of foundInRecord) {
    if (!(await ipcAction.translator.hasServiceKey(service))) await ipcAction.translator.storeServiceKey(service, key)
    foundInRecord.delete(service)
  }
  const entries = KEYED_SERVICES.map(async (service) => [
    service,
    await ipcAction.translator.getServiceKeyFingerprint(service),
  ])
  return Object.fromEntries(await Promise.all(entries))
}
