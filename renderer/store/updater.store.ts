/*
 * Holds the state of an update in the window, together with the user's preference for automatic
 * updates. Progress reports move the phase along and open the dialog, unless the user dismissed it
 * while a phase other than 'idle' was running. Waiting for the user, installing and resetting each
 * overwrite the runtime fields that matter to them. The preference also goes to the main process,
 * at `init` and after each change.
 */
import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { savedAs } from './persistence'

export type UpdatePhase = 'idle' | 'downloading' | 'postProcessing' | 'awaitingAction' | 'installing'

interface RunningUpdate {
  opened: boolean
  /** The user closed the dialog while the update was under way, so progress does not open it again. */
  backgrounded: boolean
  runtimePhase: UpdatePhase
  progressPercent: number
  /** The two sizes are ready to show. */
  transferred: string
  total: string
  updateVersion: string | null
}

interface UpdaterData extends RunningUpdate {
  autoUpdate: boolean
  latestVersion: string
}

type UpdaterStore = UpdaterData & { actions: ReturnType<typeof updaterActions> }

/**
 * Start state, target of `resetRuntime` and, through its keys, the list of transient fields: a
 * field added here counts in all three places.
 */
const noUpdate: RunningUpdate = {
  opened: false,
  backgrounded: false,
  runtimePhase: 'idle',
  progressPercent: 0,
  transferred: '',
  total: '',
  updateVersion: null,
}

function updaterActions(set: (changes: Partial<UpdaterData>) => void, get: () => UpdaterData) {
  // Reads the preference through `get`, so it has to run after `set`. A failed call is dropped,
  // and the store keeps its value.
  const tellMainProcess = () => void ipcAction.updater.setAutoUpdate(get().autoUpdate).catch(() => {})
  return {
    init(version?: string): void {
      set({ latestVersion: version ?? CONFIG.version })
      tellMainProcess()
    },
    setAutoUpdate(autoUpdate: boolean): void {
      set({ autoUpdate })
      tellMainProcess()
    },
    openModal: () => set({ opened: true, backgrounded: false }),
    // Dismissed at 40 percent, the dialog stays closed when 41 arrives. Dismissed in phase 'idle',
    // it opens again with the next download.
    dismissModal: () => set({ opened: false, backgrounded: get().runtimePhase !== 'idle' }),
    markDownloading: (progressPercent: number, transferred: string, total: string) =>
      set({
        progressPercent,
        transferred,
        total,
        runtimePhase: progressPercent >= 100 ? 'postProcessing' : 'downloading',
        opened: !get().backgrounded,
      }),
    markAwaitingAction: (version?: string) =>
      set({ opened: false, backgrounded: false, runtimePhase: 'awaitingAction', updateVersion: version ?? null }),
    markInstalling: () => set({ opened: true, backgrounded: false, runtimePhase: 'installing', progressPercent: 100 }),
    resetRuntime: () => set(noUpdate),
  }
}

export const useUpdaterStore = create<UpdaterStore>()(
  persist(
    (set, get): UpdaterStore => ({
      autoUpdate: true,
      latestVersion: '',
      ...noUpdate,
      actions: updaterActions((changes) => void set(changes), get),
    }),
    savedAs<UpdaterStore>('updater-storage', { transient: Object.keys(noUpdate) as (keyof RunningUpdate)[] }),
  ),
)

export const useUpdaterDataSelector = () => useUpdaterStore(useShallow(({ actions, ...data }) => data))
export const useUpdaterActionsSelector = () => useUpdaterStore((store) => store.actions)
