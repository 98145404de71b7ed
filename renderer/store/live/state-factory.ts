/*
 * Builds the settings state for two engines, whisper and sherpa, and the mutations that a store
 * may run on it. The state holds the values in effect beside snapshots of the user's own preset.
 * While that preset is current, setters write the value in effect first and then copy it to the
 * snapshot, so the two agree. Mutations change the state they are given, so a caller that needs
 * the old one must pass a clone. Saved data enters through mergeState, which rebuilds a complete
 * state from it.
 */
import { deepEqual } from '@shared/utils/deep-equal'

interface EngineParams {
  advances: object
}

interface FactoryOptions<
  Base extends object,
  Preset extends string,
  Whisper extends EngineParams,
  Sherpa extends EngineParams,
> {
  /** Its keys are the base parameters. */
  defaults: Base
  presets: Record<Preset, Partial<Base>>
  /**
   * Results are copied before they enter the state, so this may return a shared object.
   */
  createWhisperParams: (preset: Preset) => Whisper
  createSherpaParams: (preset: Preset) => Sherpa
  initialPreset: { whisper: Preset; sherpa: Preset }
  customPresetKey: Preset
}

export type RealtimeState<Base, Preset, Whisper, Sherpa> = Base & {
  /** Also governs the base parameters. */
  currentSherpaPreset: Preset
  currentWhisperPreset: Preset
  /** The values of the user's own preset. */
  customBaseSnapshot: Base
  customWhisperSnapshot: Whisper
  customSherpaSnapshot: Sherpa
  /** The values in effect. */
  engines: { whisper: Whisper; sherpa: Sherpa }
}

/** Older versions saved the snapshots under these names. */
const LEGACY_NAMES = {
  customBaseSnapshot: 'customBaseConfig',
  customWhisperSnapshot: 'customWhisperParams',
  customSherpaSnapshot: 'customSherpaParams',
} as const

const copy = <Value>(value: Value): Value => structuredClone(value)

/** A preset brings its own advanced values. The model, the language and the like stay as the user chose them. */
const preserveUserOwnedEngineFields = <Params extends EngineParams>(preset: Params, current: Params): Params => ({
  ...preset,
  ...copy(current),
  advances: preset.advances,
})

/**
 * The advanced values are merged one level deeper, since the outer spread would replace them
 * whole. With fallback advances { a: 1, b: 2 } and saved { b: 3 } the result is { a: 1, b: 3 }.
 * Without saved values the copy is undefined, and spreading it adds nothing.
 */
const mergeEngineParams = <Params extends EngineParams>(fallback: Params, saved?: Partial<Params>): Params => ({
  ...copy(fallback),
  ...copy(saved),
  advances: { ...copy(fallback.advances), ...copy(saved?.advances) },
})

/** Makes the state of a live engine's settings, and the changes that a store may make to it. */
export function createRealtimeStateFactory<
  Base extends object,
  Preset extends string,
  Whisper extends EngineParams,
  Sherpa extends EngineParams,
>(options: FactoryOptions<Base, Preset, Whisper, Sherpa>) {
  type State = RealtimeState<Base, Preset, Whisper, Sherpa>
  const { defaults, presets, createWhisperParams, createSherpaParams, initialPreset, customPresetKey: custom } = options
  const paramKeys = Object.keys(defaults) as (keyof Base & string)[]

  const getBaseSnapshot = (state: Base) => Object.fromEntries(paramKeys.map((key) => [key, state[key]])) as Base

  // Undefined means "not given", so a patch can't clear a base parameter. Keys outside the
  // defaults are ignored.
  function applyParams(state: State, values: Partial<Base>): void {
    for (const key of paramKeys) {
      const value = values[key]
      if (value !== undefined) Object.assign(state, { [key]: value })
    }
  }

  const createDefaultState = (): State =>
    ({
      ...defaults,
      ...presets[initialPreset.sherpa],
      currentSherpaPreset: initialPreset.sherpa,
      currentWhisperPreset: initialPreset.whisper,
      customBaseSnapshot: { ...defaults },
      customWhisperSnapshot: copy(createWhisperParams(custom)),
      customSherpaSnapshot: copy(createSherpaParams(custom)),
      engines: {
        whisper: copy(createWhisperParams(initialPreset.whisper)),
        sherpa: copy(createSherpaParams(initialPreset.sherpa)),
      },
    }) as State

  // The copy keeps the snapshot apart from the live object, which setWhisperParams changes in
  // place.
  function keepOwnWhisper(state: State): void {
    if (state.currentWhisperPreset === custom) state.customWhisperSnapshot = copy(state.engines.whisper)
  }
  function keepOwnSherpa(state: State): void {
    if (state.currentSherpaPreset === custom) state.customSherpaSnapshot = copy(state.engines.sherpa)
  }

  const mutations = {
    /** On a fixed preset the values last until a preset is chosen again. */
    setBase(state: State, patch: Partial<Base>): void {
      applyParams(state, patch)
      // Must follow applyParams, or the snapshot would miss the patch.
      if (state.currentSherpaPreset === custom) state.customBaseSnapshot = getBaseSnapshot(state)
    },
    /** Who has no preset of their own yet begins it with the values that were in effect. */
    setSherpaPreset(state: State, preset: Preset): void {
      // Judged before anything changes. Of the engine's settings only the advanced values count,
      // because the model and the language can change under any preset.
      const isOwnUntouched =
        deepEqual(state.customBaseSnapshot, defaults) &&
        deepEqual(state.customSherpaSnapshot.advances, createSherpaParams(custom).advances)
      // Saves the values in effect in two cases: when the custom preset is current, and when it is
      // entered for the first time. If a user on a fixed preset picks custom and has changed
      // nothing there, custom starts with that preset's values; if it was changed before, the
      // older snapshot is kept and applied below.
      if (state.currentSherpaPreset === custom || (preset === custom && isOwnUntouched)) {
        state.customBaseSnapshot = getBaseSnapshot(state)
        state.customSherpaSnapshot = copy(state.engines.sherpa)
      }
      state.currentSherpaPreset = preset
      if (preset === custom) {
        applyParams(state, state.customBaseSnapshot)
        // Advanced values come from the snapshot, the other fields from the engine as it stands,
        // so a model chosen under another preset stays.
        state.engines.sherpa = preserveUserOwnedEngineFields(copy(state.customSherpaSnapshot), state.engines.sherpa)
        // Writes the mixed result back, so the snapshot also gets the present model and language.
        keepOwnSherpa(state)
      } else {
        applyParams(state, presets[preset] ?? {})
        state.engines.sherpa = preserveUserOwnedEngineFields(copy(createSherpaParams(preset)), state.engines.sherpa)
      }
    },
    setWhisperPreset(state: State, preset: Preset): void {
      const isOwnUntouched = deepEqual(state.customWhisperSnapshot.advances, createWhisperParams(custom).advances)
      if (state.currentWhisperPreset === custom || (preset === custom && isOwnUntouched)) {
        state.customWhisperSnapshot = copy(state.engines.whisper)
      }
      state.currentWhisperPreset = preset
      const values = preset === custom ? state.customWhisperSnapshot : createWhisperParams(preset)
      state.engines.whisper = preserveUserOwnedEngineFields(copy(values), state.engines.whisper)
      // Has an effect only if the preset just chosen is the custom one.
      keepOwnWhisper(state)
    },
    // Writes into the same object, so keys that the default state lacks stay.
    reset: (state: State): void => void Object.assign(state, createDefaultState()),
    setWhisperParams(state: State, patch: Partial<Whisper>): void {
      // A shallow write: advances in the patch would replace all advanced values.
      // setWhisperAdvances merges them instead.
      Object.assign(state.engines.whisper, patch)
      keepOwnWhisper(state)
    },
    setWhisperAdvances(state: State, patch: Partial<Whisper['advances']>): void {
      state.engines.whisper.advances = { ...state.engines.whisper.advances, ...patch }
      keepOwnWhisper(state)
    },
    resetWhisper(state: State): void {
      const preset = state.currentWhisperPreset
      // Replaces the whole object, model and language included, unlike choosing a preset, which
      // keeps those.
      state.engines.whisper = copy(preset === custom ? state.customWhisperSnapshot : createWhisperParams(preset))
    },
    setSherpaParams(state: State, patch: Partial<Sherpa>): void {
      Object.assign(state.engines.sherpa, patch)
      keepOwnSherpa(state)
    },
    setSherpaAdvances(state: State, patch: Partial<Sherpa['advances']>): void {
      state.engines.sherpa.advances = { ...state.engines.sherpa.advances, ...patch }
      keepOwnSherpa(state)
    },
    resetSherpa(state: State): void {
      const preset = state.currentSherpaPreset
      state.engines.sherpa = copy(preset === custom ? state.customSherpaSnapshot : createSherpaParams(preset))
    },
  }

  /** Completes what was saved, also by an older version. A fixed preset always has today's values. */
  function mergeState(saved?: Partial<State> & Record<string, unknown>): State {
    const state = createDefaultState()
    if (!saved) return state
    // The present name wins; the old one is read only if the first is null or undefined.
    const snapshotOf = <Name extends keyof typeof LEGACY_NAMES>(name: Name) =>
      (saved[name] ?? saved[LEGACY_NAMES[name]]) as Partial<State[Name]> | undefined
    // An unknown name falls back to the initial preset. The custom key passes only if presets has
    // an entry for it too. Object.hasOwn also refuses inherited names such as 'toString'.
    const presetOf = (name: unknown, fallback: Preset) =>
      typeof name === 'string' && Object.hasOwn(presets, name) ? (name as Preset) : fallback
    // Saved values are spread over the defaults first, and the lines after them replace those that
    // need checking or completing.
    const merged: State & Record<string, unknown> = {
      ...state,
      ...saved,
      currentSherpaPreset: presetOf(saved.currentSherpaPreset, initialPreset.sherpa),
      currentWhisperPreset: presetOf(saved.currentWhisperPreset, initialPreset.whisper),
      customBaseSnapshot: { ...state.customBaseSnapshot, ...snapshotOf('customBaseSnapshot') },
      customWhisperSnapshot: mergeEngineParams(state.customWhisperSnapshot, snapshotOf('customWhisperSnapshot')),
      customSherpaSnapshot: mergeEngineParams(state.customSherpaSnapshot, snapshotOf('customSherpaSnapshot')),
    }
    // Without this the spread above would carry the old names into the next save.
    for (const name of Object.values(LEGACY_NAMES)) delete merged[name]

    const { currentSherpaPreset: sherpaPreset, currentWhisperPreset: whisperPreset } = merged
    const [whisper, sherpa] = [
      mergeEngineParams(state.engines.whisper, saved.engines?.whisper),
      mergeEngineParams(state.engines.sherpa, saved.engines?.sherpa),
    ]
    // Saved top-level base values lose here: they are rewritten from the custom snapshot or from
    // the preset. Defaults lie beneath a fixed preset, so a field that it leaves out gets its
    // default.
    applyParams(merged, sherpaPreset === custom ? merged.customBaseSnapshot : { ...defaults, ...presets[sherpaPreset] })
    // Under the custom preset the completed snapshot becomes the engine's settings, and the saved
    // engine values are not used. Under a fixed one the advanced values come from the preset as it
    // is now, while the model and the language come from the saved engine.
    merged.engines = {
      whisper:
        whisperPreset === custom
          ? copy(merged.customWhisperSnapshot)
          : preserveUserOwnedEngineFields(copy(createWhisperParams(whisperPreset)), whisper),
      sherpa:
        sherpaPreset === custom
          ? copy(merged.customSherpaSnapshot)
          : preserveUserOwnedEngineFields(copy(createSherpaParams(sherpaPreset)), sherpa),
    }
    return merged
  }

  return {
    createDefaultState,
    mutations,
    paramKeys,
    getBaseSnapshot,
    // A deep copy, so a caller that changes it does not alter the store's state.
    getWhisperSnapshot: (state: State) => copy(state.engines.whisper),
    getSherpaSnapshot: (state: State) => copy(state.engines.sherpa),
    mergeState,
  }
}
