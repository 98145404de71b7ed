/*
 * Mirrors the warmup state reported over IPC and adds the user's saved wish for a loaded model.
 * Requests go through follow, which stores the answer and then starts or ends the polling to suit
 * the new status. init asks for the state first and only then starts the wished model. With the
 * feature off no request is sent, and enabled keeps its saved value.
 */
import { ipcAction } from '@renderer/ipc/action'
import { EMPTY_REALTIME_WARMUP_PUBLIC_STATE, REALTIME_WARMUP_ENABLED, type WarmupState } from '@shared/live/warmup'
import type { ActionResult } from '@shared/types/ipc'
import { create, type StoreApi } from 'zustand'
import { persist } from 'zustand/middleware'
import { savedAs } from '../persistence'

const POLL_INTERVAL_MS = 2500

interface RealtimeWarmupData extends WarmupState {
  /** The user wants a model kept loaded, and this one. */
  enabled: boolean
  selectedModel: string
  initialized: boolean
  /** A start is under way. */
  isMutating: boolean
}

type RealtimeWarmupStore = RealtimeWarmupData & { actions: ReturnType<typeof warmupActions> }

function warmupActions(set: StoreApi<RealtimeWarmupStore>['setState'], get: StoreApi<RealtimeWarmupStore>['getState']) {
  let polling: ReturnType<typeof setInterval> | undefined
  let initialization: Promise<void> | undefined

  /** The model's memory, and its end, are only learned by asking. */
  function refreshPolling(): void {
    if (['warming', 'ready'].includes(get().status)) {
      // Each poll comes back here through follow; ??= keeps the running timer instead of adding
      // another.
      polling ??= setInterval(() => void syncState(), POLL_INTERVAL_MS)
      return
    }
    clearInterval(polling)
    polling = undefined
  }

  async function follow(ask: () => Promise<ActionResult<WarmupState>>): Promise<void> {
    const empty = EMPTY_REALTIME_WARMUP_PUBLIC_STATE
    const answer = REALTIME_WARMUP_ENABLED ? await ask() : { type: 'success' as const, value: empty }
    // A failure resets the reported fields first, so no model of an earlier answer still looks
    // active; its status also ends the polling.
    set(answer.type === 'success' ? answer.value : { ...empty, status: 'error', error: answer.message })
    refreshPolling()
  }

  const syncState = () => follow(() => ipcAction.realtimeWarmup.getState())

  async function startWarmup(model = get().selectedModel): Promise<void> {
    if (!model || !REALTIME_WARMUP_ENABLED) return
    set({ enabled: true, selectedModel: model, isMutating: true, error: null })
    // Cleared in finally, so a request that rejects cannot leave the store marked as busy.
    await follow(() => ipcAction.realtimeWarmup.start(model)).finally(() => set({ isMutating: false }))
  }

  async function stopWarmup(): Promise<void> {
    // Changed only with the feature on: otherwise switching off here would erase a wish saved
    // earlier.
    if (REALTIME_WARMUP_ENABLED) set({ enabled: false })
    await follow(() => ipcAction.realtimeWarmup.stop())
  }

  async function initialize(): Promise<void> {
    await syncState()
    set({ initialized: true })
    // Not awaited: init is done once the state is known, though the model may still be loading.
    if (get().enabled) void startWarmup()
  }

  return {
    // Later callers share the first promise, so the model is not started twice.
    init: () => (initialization ??= initialize()),
    syncState,
    startWarmup,
    stopWarmup,
    setEnabled: (isOn: boolean) => (isOn ? startWarmup() : stopWarmup()),
    async setSelectedModel(model: string): Promise<void> {
      set({ selectedModel: model, error: null })
      const { enabled, activeModel } = get()
      // With 'parakeet' active, choosing 'zipformer' starts it at once; with nothing active the
      // choice is only stored.
      if (enabled && activeModel && activeModel !== model) await startWarmup(model)
    },
  }
}

/** Keeps a live model loaded for the next session, as far as this release offers that. */
export const useRealtimeWarmupStore = create<RealtimeWarmupStore>()(
  persist(
    (set, get): RealtimeWarmupStore => ({
      ...EMPTY_REALTIME_WARMUP_PUBLIC_STATE,
      enabled: false,
      selectedModel: '',
      initialized: false,
      isMutating: false,
      actions: warmupActions(set, get),
    }),
    savedAs<RealtimeWarmupStore>('realtime-warmup-storage', {
      transient: ['status', 'activeModel', 'error', 'memoryBytes', 'initialized', 'isMutating'],
    }),
  ),
)
