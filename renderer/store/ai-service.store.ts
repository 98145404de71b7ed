/*
 * Keeps the list of AI services and the user's choice among them, and passes both on to the shared
 * `AiServiceProvider`, which has to agree with the store. Changes go to the database first and are
 * followed by `loadList`, which finds the chosen service again by its id. List and choice are also
 * persisted, and saved values are checked for their shape.
 */
import { CONFIG } from '@renderer/config/config'
import { ipcDB } from '@renderer/ipc/db'
import { AiServiceProvider } from '@renderer/services/ai/registry'
import { OBS_LOGGER } from '@renderer/services/log'
import type { AiServiceChanges, AiServiceRecord, NewAiService } from '@shared/ai/records'
import { isRecord } from '@shared/utils/is-record'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { savedAs } from './persistence'

interface AiServiceData {
  /** What the user has set up, the newest first. */
  aiServices: AiServiceRecord[]
  /** The choice for new chats. None stands for the built-in service. */
  aiService: AiServiceRecord | null
}

type AiServiceStore = AiServiceData & { actions: ReturnType<typeof serviceActions> }
type SetServices = (data: Partial<AiServiceData>) => void

/**
 * Looks at the id and the name only; the other fields of a saved record are not checked.
 */
const isService = (saved: unknown) => isRecord(saved) && typeof saved.id === 'number' && typeof saved.name === 'string'

function log(name: string, message: string, serviceId: number | null, extra?: object): void {
  OBS_LOGGER.info({ event: `ai.service.${name}`, message, context: { serviceId }, extra: { ...extra } })
}

/** Only the answer to the newest question counts. */
let newestLoad = 0

function serviceActions(set: SetServices, get: () => AiServiceData) {
  async function loadList(): Promise<void> {
    const load = ++newestLoad
    const aiServices = await ipcDB.aiService.getAll()
    // Two loads can overlap. If the first is answered after the second has begun, it stops here
    // and touches neither the store nor the provider.
    if (load !== newestLoad) return
    // The choice is read after the wait, so one made during the load counts. It is replaced by the
    // fresh record, which carries changed settings; if its id is gone, the choice becomes null.
    const aiService = aiServices.find(({ id }) => id === get().aiService?.id) ?? null
    // Not awaited, so the list appears without waiting for the provider, and a provider that fails
    // to start does not make the load fail.
    void AiServiceProvider.shared.initProvider(aiServices, aiService).catch(() => {})
    set({ aiServices, aiService })
  }

  async function useAiService(service: AiServiceRecord | null): Promise<void> {
    log('use', 'AI service selected', service?.id ?? null)
    AiServiceProvider.shared.useProvider(service)
    set({ aiService: service })
  }

  return {
    loadList,
    useAiService,

    async updateAiService(id: number, changes: AiServiceChanges): Promise<void> {
      // Only the names of the changed fields are logged, not their values.
      log('update', 'AI service updated', id, { fields: Object.keys(changes) })
      await ipcDB.aiService.update(id, changes)
      await loadList()
    },

    async removeAiService(id: number): Promise<void> {
      log('remove', 'AI service removed', id)
      await ipcDB.aiService.removeOne(id)
      // Cleared before the reload, so that the removed service is not still the choice while the
      // list is being read.
      if (get().aiService?.id === id) set({ aiService: null })
      await loadList()
    },

    async addAiService(service: NewAiService): Promise<AiServiceRecord> {
      log('add', 'AI service added', null, { service: service.service })
      const added = await ipcDB.aiService.addOne(service)
      await loadList()
      // Only this is a choice: when one goes, none of the others may get what was meant for it.
      if (!CONFIG.hasAccount && !get().aiService) await useAiService(added)
      // The caller gets the new record whether or not it became the choice. It does so only
      // without an account and with nothing chosen, so a second service leaves the first one
      // selected.
      return added
    },
  }
}

/** The AI services that can answer, and the one that the user likes best. */
export const useAiServiceStore = create<AiServiceStore>()(
  persist((set, get) => ({ aiServices: [], aiService: null, actions: serviceActions(set, get) }) as AiServiceStore, {
    ...savedAs<AiServiceStore>('ai-service-storage', {
      checks: {
        // A single malformed entry fails the whole list, while an empty list passes.
        aiServices: (saved) => Array.isArray(saved) && saved.every(isService),
        // Null is a valid choice here, as it stands for the built-in service.
        aiService: (saved) => saved === null || isService(saved),
      },
    }),
  }),
)

/** @public */
export const useAiServiceDataSelector = () =>
  useAiServiceStore(useShallow(({ aiServices, aiService }) => ({ aiServices, aiService })))
/** @public */
export const useAiServiceActionsSelector = () => useAiServiceStore((store) => store.actions)
