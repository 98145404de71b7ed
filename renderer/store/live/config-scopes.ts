/*
 * Keeps the realtime settings of three live scopes in separate persisted zustand stores, and
 * passes a chosen model to the settings of the engine that runs it. The state factory supplies the
 * default state, the mutations and the merge; every store action runs a mutation on a clone of the
 * state. Whatever comes from storage goes through one merge that completes it before it lands in
 * the store. Components read through the hooks, other callers through the snapshots, and session
 * stores use the last two functions to switch a model or to repair a saved one.
 */
import { languageForModel } from '@renderer/config/model-rules'
import { LOG } from '@renderer/services/log'
import type { RealtimeWhisperAdvances } from '@shared/constants/live/defaults'
import {
  createPresetSherpaParams,
  createPresetWhisperParams,
  type RealtimeSherpaAdvances,
  type RealtimeSherpaParams,
  type RealtimeWhisperParams,
} from '@shared/constants/live/engine-params'
import {
  DEFAULT_SHERPA_REALTIME_CONFIG,
  REALTIME_SCENE_PRESETS,
  type RealtimeScene,
} from '@shared/constants/live/scenes'
import {
  createWhisperRealtimeRuntimeConfig,
  resolveSherpaRealtimeStrategyId,
  SHERPA_REALTIME_STRATEGIES,
  SHERPA_REALTIME_STRATEGY_IDS,
  type SherpaRealtimeConfig,
} from '@shared/constants/live/strategies'
import { isMlEngineAsrModel, resolveMlEngineAsrModelLanguage } from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel, SherpaOnnxModelToLanguage } from '@shared/models/streaming-models'
import { isWhisperModel } from '@shared/models/whisper-models'
import { type WhisperLanguage, WhisperModel } from '@shared/types/enums'
import type { LiveScope } from '@shared/types/live-scope'
import { isRecord } from '@shared/utils/is-record'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { without } from '../without'
import { createRealtimeStateFactory, type RealtimeState } from './state-factory'

/**
 * Spread first into the defaults, so DEFAULT_SHERPA_REALTIME_CONFIG wins where both name a field.
 * The keys of the result become the factory's base parameters: setBase ignores a field that is in
 * neither.
 */
const energy = SHERPA_REALTIME_STRATEGIES[SHERPA_REALTIME_STRATEGY_IDS.energyVadTwoLineV1].runtimeDefaults

/** Each strategy finds its own fields here, whichever the scene used last. */
const BASE_DEFAULTS: SherpaRealtimeConfig = { ...energy, ...DEFAULT_SHERPA_REALTIME_CONFIG }

/**
 * Leaves voiceEnhance out of the presets, so choosing a fixed scene does not write that field.
 */
const scenes = Object.entries(REALTIME_SCENE_PRESETS.mlEngine).map(([name, { voiceEnhance, ...base }]) => [name, base])

const factory = createRealtimeStateFactory<
  SherpaRealtimeConfig,
  RealtimeScene,
  RealtimeWhisperParams,
  RealtimeSherpaParams
>({
  defaults: BASE_DEFAULTS,
  presets: Object.fromEntries(scenes) as Record<RealtimeScene, SherpaRealtimeConfig>,
  createWhisperParams: createPresetWhisperParams,
  createSherpaParams: createPresetSherpaParams,
  initialPreset: { whisper: 'general', sherpa: 'general' },
  customPresetKey: 'custom',
})
const { mutations } = factory

type ConfigState = RealtimeState<SherpaRealtimeConfig, RealtimeScene, RealtimeWhisperParams, RealtimeSherpaParams>
/**
 * Open to other keys, because an old record can hold names that the state no longer has, such as
 * customBaseConfig.
 */
type Saved = Partial<ConfigState> & Record<string, unknown>

/**
 * Returns a copy that has a sherpaStrategyId even if the input had none.
 */
const withKnownStrategy = <Base extends Partial<SherpaRealtimeConfig>>(base: Base) => ({
  ...base,
  sherpaStrategyId: resolveSherpaRealtimeStrategyId(base),
})

/**
 * Persist calls this as migrate when the saved version differs, and then again through merge, so
 * it has to accept its own output. Anything that is not a record gives the default state.
 */
function mergeRealtimeState(saved: unknown): ConfigState {
  if (!isRecord(saved)) return factory.createDefaultState()
  const state = withKnownStrategy(saved as Saved)
  // The factory reads customBaseConfig when customBaseSnapshot is missing, so the strategy is
  // resolved under both names. A missing one stays missing, or it would hide the other.
  for (const name of ['customBaseSnapshot', 'customBaseConfig']) {
    if (isRecord(state[name])) Object.assign(state, { [name]: withKnownStrategy(state[name]) })
  }
  return factory.mergeState(state)
}

/** Earlier versions had one configuration for all scopes. A scope without its own starts from it. */
function readLegacyRealtimeState(): unknown {
  try {
    // Persist wraps what it saves as { state, version }, so the inner state is taken if there is
    // one. Without a record the text 'null' parses to null, which later gives the defaults.
    const saved: unknown = JSON.parse(localStorage.getItem('realtime-config-storage') ?? 'null')
    return isRecord(saved) && isRecord(saved.state) ? saved.state : saved
  } catch {
    // A record that can't be parsed counts as none, so the merge goes on with the defaults.
    return undefined
  }
}

interface ConfigActions {
  setBase(patch: Partial<SherpaRealtimeConfig>): void
  setSherpaPreset(name: RealtimeScene): void
  setWhisperPreset(name: RealtimeScene): void
  reset(): void
  setWhisperParams(patch: Partial<RealtimeWhisperParams>): void
  setWhisperAdvances(patch: RealtimeWhisperAdvances): void
  resetWhisper(): void
  setSherpaParams(patch: Partial<RealtimeSherpaParams>): void
  setSherpaAdvances(patch: RealtimeSherpaAdvances): void
  resetSherpa(): void
}

type ConfigStore = ConfigState & { actions: ConfigActions }

function createStore(name: string) {
  return create<ConfigStore>()(
    persist(
      (set): ConfigStore => {
        // Turns a mutation that writes into its argument into a store action with the same
        // remaining parameters.
        const change =
          <Values extends unknown[]>(mutate: (state: ConfigState, ...values: Values) => void) =>
          (...values: Values) =>
            set((store) => {
              // The actions must go first, since structuredClone throws on functions. The clone
              // keeps the mutation away from the state that subscribers still hold, and set merges
              // the result shallowly, so the actions survive.
              const state = structuredClone(without(store, 'actions')) as ConfigState
              mutate(state, ...values)
              return state
            })
        const setBase = change(mutations.setBase)
        const actions: ConfigActions = {
          // The strategy is resolved only if the patch names one. Otherwise a patch of a single
          // other field would also carry an id and could replace the strategy in use.
          setBase: (patch) => setBase(patch.sherpaStrategyId === undefined ? patch : withKnownStrategy(patch)),
          setSherpaPreset: change(mutations.setSherpaPreset),
          setWhisperPreset: change(mutations.setWhisperPreset),
          reset: change(mutations.reset),
          setWhisperParams: change(mutations.setWhisperParams),
          setWhisperAdvances: change(mutations.setWhisperAdvances),
          resetWhisper: change(mutations.resetWhisper),
          setSherpaParams: change(mutations.setSherpaParams),
          setSherpaAdvances: change(mutations.setSherpaAdvances),
          resetSherpa: change(mutations.resetSherpa),
        }
        return { ...factory.createDefaultState(), actions }
      },
      {
        name,
        version: 2,
        partialize: (store) => without(store, 'actions'),
        migrate: mergeRealtimeState,
        // The old shared record is read only while this scope has none of its own. Spreading the
        // store first keeps the actions, which the merged state lacks.
        merge: (saved, store) => ({ ...store, ...mergeRealtimeState(saved ?? readLegacyRealtimeState()) }),
      },
    ),
  )
}

const baseOf = (state: ConfigState) => factory.getBaseSnapshot(state)

/** One source's settings: hooks for its screens, copies for whoever starts and saves sessions. */
function createScopedRealtimeConfigStore(storageKey: string) {
  const store = createStore(storageKey)
  const useActions = () => store(({ actions }) => actions)
  const hooks = {
    // The selector builds a new object on each run. useShallow hands back the previous one while
    // the fields are equal, so unrelated changes cause no render.
    useConfig: () =>
      store(
        useShallow((state) => ({
          ...baseOf(state),
          currentSherpaPreset: state.currentSherpaPreset,
          currentWhisperPreset: state.currentWhisperPreset,
        })),
      ),
    useActions,
    useSherpaPreset: () => store(({ currentSherpaPreset }) => currentSherpaPreset),
    useWhisperPreset: () => store(({ currentWhisperPreset }) => currentWhisperPreset),
    // Each action clones the whole state, so this reference also changes when only a base field or
    // the other engine's settings did.
    useSherpaParams: () => store(({ engines }) => engines.sherpa),
    useWhisperParams: () => store(({ engines }) => engines.whisper),
  }
  const snapshots = {
    getSherpaParams: () => factory.getSherpaSnapshot(store.getState()),
    // The language is fitted to the model on the copy; the stored choice stays as it was.
    getWhisperParams() {
      const params = factory.getWhisperSnapshot(store.getState())
      return { ...params, language: languageForModel(params.model, params.language) }
    },
    getRealtimeConfig: () => baseOf(store.getState()),
    getWhisperRuntimeConfig: createWhisperRealtimeRuntimeConfig,
  }
  return { store, hooks, snapshots }
}

export type RealtimeConfigScope = ReturnType<typeof createScopedRealtimeConfigStore>

/**
 * The stores are created when the module loads. A different storage key would leave a scope's
 * saved settings behind.
 */
export const realtimeConfigScopes: Readonly<Record<LiveScope, RealtimeConfigScope>> = {
  microphone: createScopedRealtimeConfigStore('realtime-config-microphone-storage'),
  app: createScopedRealtimeConfigStore('realtime-config-app-storage'),
  global: createScopedRealtimeConfigStore('realtime-config-global-storage'),
}

/** Gives a chosen model to the engine that runs it. `onUpdate` lets the session remember the choice. */
export function switchRealtimeModel(
  model: string,
  onUpdate: (model: string, isAsrModel: boolean) => void,
  { setSherpaParams, setWhisperParams }: Pick<ConfigActions, 'setSherpaParams' | 'setWhisperParams'>,
): void {
  // Both kinds of streaming model go into sherpaOnnxModel; they differ in where the language comes
  // from. The session hears of the choice before the settings change.
  if (isMlEngineAsrModel(model)) {
    onUpdate(model, true)
    const language = resolveMlEngineAsrModelLanguage(model) as WhisperLanguage
    setSherpaParams({ sherpaOnnxModel: model, language })
  } else if (isSherpaOnnxModel(model)) {
    onUpdate(model, true)
    setSherpaParams({ sherpaOnnxModel: model, language: SherpaOnnxModelToLanguage[model] })
  } else if (isWhisperModel(model)) {
    onUpdate(model, false)
    // The mutation uses Object.assign, which copies the undefined too and so clears an earlier
    // sherpaOnnxModel.
    setWhisperParams({ model, sherpaOnnxModel: undefined })
  } else {
    // Neither the session nor the settings change for a name that no engine knows.
    LOG.warn('[RealtimeSession] Unknown model:', model)
  }
}

/** Brings the model that a session store saved in an earlier version into today's fields. */
export function migrateLegacyRealtimeModelState(saved: unknown): Record<string, unknown> | undefined {
  if (!isRecord(saved)) return undefined
  // Drops params and takes the old flag out under another name, so neither is saved again.
  const { params, isSherpaOnnxModel: wasAsrModel, ...state } = saved
  // The old flag counts only where the present one is missing.
  if (state.isAsrModel === undefined && wasAsrModel !== undefined) state.isAsrModel = wasAsrModel
  const { model } = state
  // A model name that no engine knows becomes Tiny with the flag off. An empty or missing model
  // passes unchanged.
  if (model && !isWhisperModel(model) && !isSherpaOnnxModel(model) && !isMlEngineAsrModel(model)) {
    return { ...state, model: WhisperModel.Tiny, isAsrModel: false }
  }
  return state
}
