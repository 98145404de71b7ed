/*
 * Keeps the global shortcuts the user has chosen, and records whether the main process managed to
 * bind them. A change goes into `configs` first; then the whole set is sent over IPC, and
 * `bindings` is rebuilt from the answer. The configs are saved in the page, while bindings are
 * worked out anew, so after a load each shortcut counts as unregistered until `initialize` has
 * synced. Screens read the data and the actions through separate selectors.
 */
import { ipcAction } from '@renderer/ipc/action'
import { observeOperation } from '@renderer/services/log'
import {
  ShortcutActionId,
  ShortcutCategory,
  type ShortcutConfig,
  ShortcutStatus,
  TriggerType,
} from '@shared/dictation/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isRecord } from '@shared/utils/is-record'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'

interface ShortcutBinding {
  config: ShortcutConfig
  status: ShortcutStatus
  error?: string
}

/**
 * Builds new objects at each call, so a reset can't hand back an edited default. The list also
 * decides which shortcuts exist: a saved one whose id is missing here is dropped on load.
 */
const getPlatformSupportedActions = (): ShortcutConfig[] => [
  {
    id: ShortcutActionId.DICTATION_TOGGLE,
    name: 'Toggle Dictation',
    description: 'Open or close dictation window',
    triggerType: TriggerType.FN_KEY,
    keys: [],
    enabled: false,
    category: ShortcutCategory.DICTATION,
    priority: 1,
  },
]

type Configs = ReadonlyMap<ShortcutActionId, ShortcutConfig>

interface ShortcutData {
  configs: Configs
  /**
   * Outcome of the latest sync. An id is missing here after a reset, which `getShortcutStatus`
   * reports as unregistered.
   */
  bindings: ReadonlyMap<ShortcutActionId, ShortcutBinding>
  isLoading: boolean
  error: string | null
}

const toMap = (configs: readonly ShortcutConfig[]): Configs => new Map(configs.map((config) => [config.id, config]))

/**
 * The status and error given apply to enabled shortcuts. A disabled one is unregistered whatever
 * the outcome: after a failed sync with one enabled and one disabled shortcut, the first is FAILED
 * with its error and the second is UNREGISTERED without one.
 */
const bindingsOf = (configs: Configs, status = ShortcutStatus.UNREGISTERED, error?: string) =>
  new Map(
    [...configs.values()].map((config) => [
      config.id,
      { config, ...(config.enabled ? { status, error } : { status: ShortcutStatus.UNREGISTERED }) },
    ]),
  )

const SYNC_FAILED = 'Sync failed'

type Change = (change: Partial<ShortcutData>) => void

function createActions(set: Change, get: () => ShortcutData) {
  /** Answers whether every key is bound now. Never rejects. */
  const syncToMain = (): Promise<boolean> =>
    observeOperation({
      event: 'shortcut.sync-main',
      handler: async (collector) => {
        set({ isLoading: true })
        // Taken before the wait, so the bindings describe the configs that were sent, even if the
        // user changes one before the answer arrives.
        const { configs } = get()
        try {
          // The whole set goes over, disabled shortcuts included, because the call rebinds
          // everything and has one answer for all.
          const isBound = await ipcAction.shortcut.rebindAllShortcuts([...configs.values()])
          set({
            bindings: isBound
              ? bindingsOf(configs, ShortcutStatus.REGISTERED)
              : bindingsOf(configs, ShortcutStatus.FAILED, SYNC_FAILED),
          })
          if (isBound) collector.end({ status: 'success', message: 'Shortcuts synced to main process' })
          else collector.end({ status: 'fail', message: 'Failed to sync shortcuts to main process' })
          return isBound
        } catch (failure) {
          const error = tryGetErrorMessage(failure)
          // A thrown failure also fills the store's `error`, which a plain refusal leaves alone.
          // The bindings get the fixed text in both cases.
          set({ error, bindings: bindingsOf(configs, ShortcutStatus.FAILED, SYNC_FAILED) })
          collector.end({ status: 'fail', message: 'Error syncing shortcuts to main process', extra: { error } })
          return false
        } finally {
          // Runs on each way out, so a failed call can't leave the store loading.
          set({ isLoading: false })
        }
      },
    })

  return {
    /** Answers false when a key was refused. The change is kept all the same. */
    updateShortcut: (id: ShortcutActionId, updates: Partial<ShortcutConfig>): Promise<boolean> =>
      observeOperation({
        event: 'shortcut.update',
        context: { id, updates },
        handler: async (collector) => {
          const config = get().configs.get(id)
          if (!config) {
            collector.end({ status: 'cancel', message: 'Shortcut config not found' })
            return false
          }
          // Has to come before the sync, which reads the configs from the store. The map is copied
          // because zustand compares references: changing the old one in place would not wake the
          // subscribers.
          set({ configs: new Map(get().configs).set(id, { ...config, ...updates }) })
          const isBound = await syncToMain()
          if (isBound) collector.end({ status: 'success', message: 'Shortcut updated' })
          else collector.end({ status: 'fail', message: 'Failed to update shortcut' })
          return isBound
        },
      }),
    getShortcut: (id: ShortcutActionId) => get().configs.get(id),
    getShortcutsByCategory: (category: ShortcutCategory) =>
      [...get().configs.values()].filter((config) => config.category === category),
    getShortcutStatus: (id: ShortcutActionId): ShortcutStatus =>
      get().bindings.get(id)?.status ?? ShortcutStatus.UNREGISTERED,
    updateShortcutStatus(id: ShortcutActionId, status: ShortcutStatus, error?: string): void {
      const binding = get().bindings.get(id)
      // Without a binding there is nothing to update, and none is created. Leaving out `error`
      // clears the earlier one.
      if (binding) set({ bindings: new Map(get().bindings).set(id, { ...binding, status, error }) })
    },
    /** Binds the saved keys when the page starts; dictation says whether its own counts. */
    initialize: (toggle: Partial<ShortcutConfig>): Promise<boolean> =>
      observeOperation({
        event: 'shortcut.initialize',
        handler: async (collector) => {
          const id = ShortcutActionId.DICTATION_TOGGLE
          const config = get().configs.get(id)
          // The toggle's fields are laid over the saved config, so they win over what the page had
          // stored.
          if (config) set({ configs: new Map(get().configs).set(id, { ...config, ...toggle }) })
          // Cleared before the sync, which can set an error but doesn't remove an old one.
          set({ error: null })
          const isBound = await syncToMain()
          collector.end({ status: isBound ? 'success' : 'fail', message: 'Shortcut store initialized' })
          return isBound
        },
      }),
    reset: () =>
      set({ configs: toMap(getPlatformSupportedActions()), bindings: new Map(), isLoading: false, error: null }),
  }
}

type ShortcutStore = ShortcutData & { actions: ReturnType<typeof createActions> }

/**
 * Checks the trigger type and keys of a saved entry. An entry that fails is ignored as a whole,
 * and its shortcut falls back to the default.
 */
const isShortcut = (saved: unknown): saved is ShortcutConfig =>
  isRecord(saved) &&
  Object.values(TriggerType).some((type) => type === saved.triggerType) &&
  Array.isArray(saved.keys) &&
  saved.keys.every((key) => typeof key === 'string')

/** Today's shortcuts, with the saved choices over their defaults. */
function readPairs(pairs: unknown): Configs {
  // The saved form is a list of `[id, config]` pairs. Anything other than a list counts as empty,
  // and `?.` lets a null pair fall through to the filter instead of throwing.
  const saved = Array.isArray(pairs) ? pairs.map((pair) => pair?.[1]).filter(isShortcut) : []
  const configs = getPlatformSupportedActions().map((config) => ({
    ...config,
    ...saved.find(({ id }) => id === config.id),
  }))
  return toMap(configs)
}

/** The keys that work everywhere on the desktop. The main process binds them. */
export const useShortcutStore = create<ShortcutStore>()(
  persist(
    (set, get): ShortcutStore => ({
      configs: toMap(getPlatformSupportedActions()),
      bindings: new Map(),
      isLoading: false,
      error: null,
      actions: createActions(set, get),
    }),
    {
      name: 'shortcut-storage',
      // A Map turns into `{}` in JSON, so its pairs are written out as an array. `readPairs`
      // expects this shape.
      partialize: ({ configs }) => ({ configs: [...configs] }),
      // Replaces the shallow merge of `persist`, which would put the saved array where the store
      // needs a Map. With no record, the defaults come out.
      merge: (saved, store) => {
        const configs = readPairs(isRecord(saved) ? saved.configs : undefined)
        return { ...store, configs, bindings: bindingsOf(configs) }
      },
    },
  ),
)

/**
 * The actions object stays the same through state changes, so a component that uses just this
 * doesn't render again when data changes.
 */
export const useShortcutActionsSelector = () => useShortcutStore((store) => store.actions)
/** @public */
export const useShortcutDataSelector = () => useShortcutStore(useShallow(({ actions, ...data }) => data))
