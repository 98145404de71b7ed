import { ipcAction } from '@renderer/ipc/action'
import { API_KEY_FIELDS, KEYED_SERVICES, type KeyedService } from '@shared/translation/services'
import type { SavedRecord } from '../persistence'

/** By service, a digest of the key that the main process keeps. A service without a key has none. */
export type KeyFingerprints = Partial<Record<KeyedService, string>>

/** Records of earlier versions still hold the keys themselves. */
let foundInRecord: [KeyedService, string][] = []

export function takeKeysOutOf(saved: SavedRecord): SavedRecord {
  foundInRecord = KEYED_SERVICES.flatMap((service) => {
    const key = saved[API_KEY_FIELDS[service]]
    return typeof key === 'string' && key.trim() ? [[service, key] as [KeyedService, string]] : []
  })
  return saved
}

export async function readKeyFingerprints(): Promise<KeyFingerprints> {
  for (const [service, key] of foundInRecord.splice(0)) {
    if (!(await ipcAction.translator.hasServiceKey(service))) await ipcAction.translator.storeServiceKey(service, key)
  }
  const entries = KEYED_SERVICES.map(async (service) => [
    service,
    await ipcAction.translator.getServiceKeyFingerprint(service),
  ])
  return Object.fromEntries(await Promise.all(entries))
}
