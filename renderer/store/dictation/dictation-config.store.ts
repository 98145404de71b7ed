/*
 * Keeps the dictation settings, saves them, and works out for each change whether a running engine
 * must start anew. Such a change raises `configVersion` and sets `pendingConfigApply`, and
 * `configSnapshot` keeps the settings the engine still has, so that going back to them cancels the
 * wait. Habits are sent to the main process at once. The runtime store is told when something is
 * pending or applied, the shortcut store when dictation is switched on or off. Until `system` has
 * been replaced for the first time, the spoken language follows that of the menus.
 */
import { isAsrModel } from '@renderer/config/model-rules'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import type { RealtimeWhisperAdvances } from '@shared/constants/live/defaults'
import type {
  RealtimeSherpaAdvances,
  RealtimeSherpaParams,
  RealtimeWhisperParams,
} from '@shared/constants/live/engine-params'
import type { RealtimeScene } from '@shared/constants/live/scenes'
import { ShortcutActionId } from '@shared/dictation/keys'
import type { DictationHabits, DictationWindowOptions } from '@shared/dictation/system'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { isWhisperModel } from '@shared/models/whisper-models'
import { type Language, RunningStatus, type WhisperLanguage, type WhisperModel } from '@shared/types/enums'
import { deepEqual } from '@shared/utils/deep-equal'
import { isRecord } from '@shared/utils/is-record'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { useConfigStore } from '../config.store'
import {
  DEFAULT_GENERAL,
  DEFAULT_SYSTEM,
  type DictationConfigState,
  type DictationGeneralConfig,
  DictationShortcutMode,
  type DictationSystemState,
  mergeSaved,
  withoutGaps,
} from './dictation-config-data'
import { useDictationRuntimeStore } from './dictation-runtime.store'
import { buildDictationParamsSnapshot } from './engine-params'
import { type DictationRealtimeConfig, type DictationRealtimeState, dictationRealtime } from './realtime-presets'
import { useShortcutStore } from './shortcut.store'

/** What the main process is told as soon as it changes. These count from the next dictation on. */
const habitsOf = ({ typingMethod, completeTranscription }: DictationGeneralConfig) =>
  ({ typingMethod, completeTranscription }) satisfies Record<keyof DictationHabits, unknown>

/**
 * Only the keys matter here; the defaults serve to get an object that has them. A habit added to
 * `habitsOf` is recognized without a second list.
 */
const isHabit = (key: keyof DictationGeneralConfig) => key in habitsOf(DEFAULT_GENERAL)

/** These count without a new start of the engine, as habits do. */
const NON_RESTART_GENERAL_KEYS: readonly (keyof DictationGeneralConfig)[] = ['saveOption', 'aiServiceId', 'aiPromptId']

/**
 * Leaves `configSnapshot` alone, since the engine still runs with the old settings.
 */
const bumpVersion = (system: DictationSystemState): DictationSystemState => ({
  ...system,
  configVersion: system.configVersion + 1,
  pendingConfigApply: true,
  lastConfigChangeTime: new Date().toISOString(),
})

type Change = (change: Partial<DictationConfigState>) => void

function createActions(set: Change, get: () => DictationConfigState) {
  // Looked up at each call, because a state kept from earlier would have an outdated status.
  const runtime = () => useDictationRuntimeStore.getState()

  function markRuntimePendingIfNeeded(): void {
    const { status, pending, actions } = runtime()
    // A closed engine reads the settings when it starts, so there is nothing to mark. One that is
    // already pending is not marked twice.
    if (get().system.isEnabled && status !== RunningStatus.Closed && !pending) actions.markPending()
  }

  function applyGeneralUpdate(update: Partial<DictationGeneralConfig>): void {
    const { general, system } = get()
    // A field given as undefined is removed, which is how an update clears the prompt or the
    // service.
    const merged = withoutGaps({ ...general, ...update })
    if (deepEqual(merged, general)) return
    // True when an edit leads back to what the engine already has, for instance from Base to Tiny
    // and to Base again.
    const matchesSnapshot = deepEqual(merged, system.configSnapshot)
    // Compares with the old settings, so a key that was passed with its present value does not
    // count.
    const changedKeys = (Object.keys(update) as (keyof DictationGeneralConfig)[]).filter(
      (key) => merged[key] !== general[key],
    )
    // With a snapshot on Base, choosing Tiny needs a new start and raises the version, say from 4
    // to 5. Choosing Base again matches the snapshot, so the version stays 5 and the wait ends.
    const requiresRestart =
      !matchesSnapshot && changedKeys.some((key) => !isHabit(key) && !NON_RESTART_GENERAL_KEYS.includes(key))
    // A light change may go into the snapshot only while nothing else is pending. Otherwise the
    // snapshot would also take in settings that the engine has not seen, and the way back to the
    // old ones would be lost.
    const isApplied = !requiresRestart && (matchesSnapshot || !system.pendingConfigApply)
    const lastConfigChangeTime = new Date().toISOString()
    if (requiresRestart) set({ general: merged, system: bumpVersion(system) })
    else if (isApplied) {
      const applied = { pendingConfigApply: false, configSnapshot: merged, lastConfigChangeTime }
      set({ general: merged, system: { ...system, ...applied } })
    } else set({ general: merged })

    // Comes after `set`, because the function reads the state anew.
    if (requiresRestart) markRuntimePendingIfNeeded()
    else if (isApplied) runtime().actions.markApplied(system.configVersion)
    // Independent of any restart. Nothing waits for the answer, and `sendHabits` deals with a
    // failure itself.
    if (changedKeys.some(isHabit)) void sendHabits(merged)
    OBS_LOGGER.info({
      event: 'dictation.config.update-general',
      message: 'Dictation config updated',
      context: { requiresRestart, changedKeys },
      extra: { previous: general, next: merged },
    })
  }

  /** `isUsed` tells whether the present model's engine reads what is changed. */
  const change =
    <Values extends unknown[]>(
      mutate: (state: DictationRealtimeState, ...values: Values) => void,
      isUsed: (model: string) => boolean = () => true,
    ) =>
    (...values: Values): void => {
      const { general, system, realtime } = get()
      // The mutations change their argument in place. Working on a clone leaves the stored object
      // as it was and gives the selectors a new reference to notice.
      const changed = structuredClone(realtime)
      mutate(changed, ...values)
      // Settings of the engine not in use are saved without a new version: Sherpa parameters
      // changed under a Whisper model wait until such a model is chosen, and that choice needs a
      // new start anyway.
      const counts = isUsed(general.model)
      set({ realtime: changed, ...(counts && { system: bumpVersion(system) }) })
      if (counts) markRuntimePendingIfNeeded()
    }
  const { mutations } = dictationRealtime

  /** A running engine has taken the present settings over. */
  function applyPendingConfig(): void {
    const { general, system } = get()
    if (!system.pendingConfigApply) return
    // The version stays, as it counts changes and not starts. Only the general settings have a
    // snapshot.
    set({ system: { ...system, pendingConfigApply: false, configSnapshot: general } })
    OBS_LOGGER.info({ event: 'dictation.config.apply-pending', message: 'Dictation pending config applied' })
  }

  return {
    updateConfig: applyGeneralUpdate,
    updateGeneral: applyGeneralUpdate,
    setModel: (model: string) => applyGeneralUpdate({ model }),
    setEngineMemoryMode: (engineMemoryMode: DictationGeneralConfig['engineMemoryMode']) =>
      applyGeneralUpdate({ engineMemoryMode }),

    setRealtimeBase: change<[Partial<DictationRealtimeConfig>]>(mutations.setBase),
    setRealtimeSherpaPreset: change<[RealtimeScene]>(mutations.setSherpaPreset, isSherpaOnnxModel),
    setRealtimeWhisperPreset: change<[RealtimeScene]>(mutations.setWhisperPreset, isWhisperModel),
    resetRealtime: change<[]>(mutations.reset),
    setRealtimeWhisperParams: change<[Partial<RealtimeWhisperParams>]>(mutations.setWhisperParams, isWhisperModel),
    setRealtimeWhisperAdvances: change<[RealtimeWhisperAdvances]>(mutations.setWhisperAdvances, isWhisperModel),
    resetRealtimeWhisper: change<[]>(mutations.resetWhisper, isWhisperModel),
    setRealtimeSherpaParams: change<[Partial<RealtimeSherpaParams>]>(mutations.setSherpaParams, isSherpaOnnxModel),
    setRealtimeSherpaAdvances: change<[RealtimeSherpaAdvances]>(mutations.setSherpaAdvances, isSherpaOnnxModel),
    resetRealtimeSherpa: change<[]>(mutations.resetSherpa, isSherpaOnnxModel),

    /** Whoever switches dictation on also creates its window. Answers whether the key follows. */
    async setEnabled(isEnabled: boolean): Promise<boolean> {
      // Must come before `updateShortcut`, since `getToggleState` reads the flag from the store.
      // It also replaces `DEFAULT_SYSTEM`, so from here on the language no longer follows the
      // menus.
      set({ system: { ...get().system, isEnabled } })
      OBS_LOGGER.info({
        event: 'dictation.config.set-enabled',
        message: 'Dictation enabled state updated',
        context: { enabled: isEnabled },
      })
      // Whatever was still waiting is taken over by the engine that is about to start.
      if (isEnabled) applyPendingConfig()
      const closing = isEnabled ? undefined : ipcAction.dictationSystem.closeDictationWindow()
      // The window closes while the shortcut is being changed. `allSettled` keeps a failure to
      // close from hiding the result for the key, and accepts the undefined that stands there when
      // dictation is switched on.
      const [binding] = await Promise.allSettled([
        useShortcutStore.getState().actions.updateShortcut(ShortcutActionId.DICTATION_TOGGLE, getToggleState()),
        closing,
      ])
      // False both when the change of the shortcut failed and when it was answered with false.
      return binding.status === 'fulfilled' && binding.value
    },
    // Moves the flag alone; version and snapshot stay, and the runtime store is not told.
    setPendingConfigApply: (pendingConfigApply: boolean) => set({ system: { ...get().system, pendingConfigApply } }),
    // Takes the present general settings as the snapshot, so `hasConfigChanged` answers false
    // afterwards. Neither the version nor the pending flag moves.
    markConfigChanged() {
      const { general, system } = get()
      set({ system: { ...system, lastConfigChangeTime: new Date().toISOString(), configSnapshot: general } })
    },
    // Covers the general settings only, so a realtime change does not show here. While the
    // snapshot is still null, the answer is true.
    hasConfigChanged: () => !deepEqual(get().general, get().system.configSnapshot),
    applyPendingConfig,
  }
}

/**
 * The actions are made once and live beside the data; `partialize` leaves them out of what is
 * saved.
 */
type DictationConfigStore = DictationConfigState & { actions: ReturnType<typeof createActions> }

/** What the user chose for dictation. The engine is started and restarted by others. */
export const useDictationConfigStore = create<DictationConfigStore>()(
  persist(
    (set, get): DictationConfigStore => ({
      general: DEFAULT_GENERAL,
      realtime: dictationRealtime.createDefaultState(),
      system: DEFAULT_SYSTEM,
      actions: createActions(set, get),
    }),
    {
      name: 'dictation-config-storage-v2',
      version: 2,
      // While nobody has chosen anything, there is no `system`, and the next start knows that.
      partialize: ({ general, realtime, system }) =>
        system === DEFAULT_SYSTEM ? { general, realtime } : { general, realtime, system },
      // Runs for a record saved under another version. Only the realtime group is converted; the
      // others go on to `merge`, which mends them. Something that is no record counts as empty.
      migrate: (saved) => {
        const { realtime, ...groups } = isRecord(saved) ? saved : {}
        return { ...groups, realtime: dictationRealtime.mergeState(isRecord(realtime) ? realtime : undefined) }
      },
      // The store is spread first to keep its actions, which a saved record lacks. If no `system`
      // was saved, `mergeSaved` returns `DEFAULT_SYSTEM` itself, so the comparison by reference
      // still works after a restart.
      merge: (saved, store) => (isRecord(saved) ? { ...store, ...mergeSaved(saved, store.realtime) } : store),
    },
  ),
)

/** Until dictation is set up or switched on for the first time, it expects the language of the menus. */
function followMenus({ language }: { language: Language }): void {
  const { general, system } = useDictationConfigStore.getState()
  // The double cast holds only for languages that both enums spell alike.
  const spoken = language as string as WhisperLanguage
  // This runs at every change of the config store, whatever field it concerns, so the second test
  // spares a needless write.
  if (system !== DEFAULT_SYSTEM || general.language === spoken) return
  // Goes around `updateGeneral` on purpose: that would replace `system`, and the language would
  // stop following after the first time.
  useDictationConfigStore.setState({ general: { ...general, language: spoken } })
}
// `subscribe` reports only later changes, so the language that is already set needs this call.
followMenus(useConfigStore.getState())
useConfigStore.subscribe(followMenus)

export const getDictationRealtimeConfigSnapshot = (): DictationRealtimeConfig =>
  dictationRealtime.getBaseSnapshot(useDictationConfigStore.getState().realtime)

export const getDictationEffectiveParams = () => buildDictationParamsSnapshot(useDictationConfigStore.getState())

/** What the main process needs to switch dictation on, or to start its engine anew. */
export function getDictationWindowOptions(): DictationWindowOptions {
  // The language is not passed on by itself here; the engine gets its settings through
  // `engineParams`.
  const { realtimeDictation, model, engineMemoryMode } = useDictationConfigStore.getState().general
  return {
    realtimeDictation,
    engineType: isAsrModel(model as WhisperModel) ? 'sherpa' : 'whisper',
    model,
    engineMemoryMode,
    engineParams: { ...getDictationEffectiveParams(), realtime: getDictationRealtimeConfigSnapshot() },
  }
}

/**
 * Inside the store the merged settings are passed in; without an argument the present ones are
 * sent. A failed call is swallowed, so the promise does not reject for that.
 */
export function sendHabits(general = useDictationConfigStore.getState().general): Promise<void> {
  return ipcAction.dictationSystem.setHabits(habitsOf(general)).catch(() => {})
}

/**
 * Both times are in milliseconds and reach the shortcut through `getToggleState`.
 */
const LONG_PRESS_MS = 400
const DOUBLE_CLICK_MS = 400

/** How the key has to be pressed, and whether it counts at all. */
export function getToggleState() {
  // At most one of the two times is above 0, and a short press leaves both at 0. For LONG_PRESS
  // the answer has `longPress: 400` and `doubleClick: 0`.
  const { general, system } = useDictationConfigStore.getState()
  return {
    enabled: system.isEnabled,
    longPress: general.shortcutMode === DictationShortcutMode.LONG_PRESS ? LONG_PRESS_MS : 0,
    doubleClick: general.shortcutMode === DictationShortcutMode.DOUBLE_CLICK ? DOUBLE_CLICK_MS : 0,
  }
}

/**
 * The actions object stays the same for the life of the store, so a component that takes only this
 * is not drawn again when settings change.
 */
export const useDictationConfigActionsSelector = () => useDictationConfigStore((store) => store.actions)
/**
 * The selector builds a new object each time. `useShallow` compares its fields, so a change in
 * `realtime` alone does not count as new data.
 */
export const useDictationConfigDataSelector = () =>
  useDictationConfigStore(
    useShallow(({ general, system }) => ({
      config: general,
      isEnabled: system.isEnabled,
      configVersion: system.configVersion,
      pendingConfigApply: system.pendingConfigApply,
      lastConfigChangeTime: system.lastConfigChangeTime,
      configSnapshot: system.configSnapshot,
    })),
  )

/** @public */
export const useDictationRealtimeConfigSelector = () =>
  useDictationConfigStore(
    useShallow(({ realtime }) => ({
      currentSherpaPreset: realtime.currentSherpaPreset,
      currentWhisperPreset: realtime.currentWhisperPreset,
      silenceThresholdMs: realtime.silenceThresholdMs,
      maxSegmentDurationMs: realtime.maxSegmentDurationMs,
      finalIdleTotalTimeoutMs: realtime.finalIdleTotalTimeoutMs,
      finalIdleThresholdMs: realtime.finalIdleThresholdMs,
    })),
  )
/** @public */
export const useDictationRealtimeConfigActionsSelector = () =>
  useDictationConfigStore(
    useShallow(({ actions }) => ({
      setBase: actions.setRealtimeBase,
      setSherpaPreset: actions.setRealtimeSherpaPreset,
      setWhisperPreset: actions.setRealtimeWhisperPreset,
      reset: actions.resetRealtime,
    })),
  )
/** @public */
export const useDictationRealtimeWhisperParamsSelector = () =>
  useDictationConfigStore(({ realtime }) => realtime.engines.whisper)
/** @public */
export const useDictationRealtimeSherpaParamsSelector = () =>
  useDictationConfigStore(({ realtime }) => realtime.engines.sherpa)
/** @public */
export const useDictationRealtimeWhisperActionsSelector = () =>
  useDictationConfigStore(
    useShallow(({ actions }) => ({
      setParams: actions.setRealtimeWhisperParams,
      setParamsAdvances: actions.setRealtimeWhisperAdvances,
      reset: actions.resetRealtimeWhisper,
    })),
  )
/** @public */
export const useDictationRealtimeSherpaActionsSelector = () =>
  useDictationConfigStore(
    useShallow(({ actions }) => ({
      setParams: actions.setRealtimeSherpaParams,
      setParamsAdvances: actions.setRealtimeSherpaAdvances,
      reset: actions.resetRealtimeSherpa,
    })),
  )
/**
 * Returns a single field, so it needs no `useShallow`, unlike the selectors that put an object
 * together.
 */
export const useDictationRealtimeSherpaPresetSelector = () =>
  useDictationConfigStore(({ realtime }) => realtime.currentSherpaPreset)
/** @public */
export const useDictationRealtimeWhisperPresetSelector = () =>
  useDictationConfigStore(({ realtime }) => realtime.currentWhisperPreset)
