/*
 * Describes the dictation settings in three groups and restores them from a saved record.
 * `mergeSaved` treats the groups differently: general and system are mended field by field, while
 * the realtime group is taken whole or replaced whole. The defaults serve both as the first state
 * and as the pattern that saved fields are compared with.
 */
import { languageForModel } from '@renderer/config/model-rules'
import { OFFICIAL_AI_SERVICE_ID } from '@shared/ai/records'
import { WhisperLanguage, WhisperModel } from '@shared/types/enums'
import { isRecord } from '@shared/utils/is-record'
import { type FieldChecks, isOneOf, type SavedRecord } from '../persistence'
import type { DictationRealtimeState } from './realtime-presets'

/**
 * The values of these objects, not their keys, are what gets saved and checked.
 * `DictationTypingMethod.Instant`, for example, is stored as 'clipboard', so a changed value no
 * longer matches older records.
 */
export const EngineMemoryMode = { OnDemand: 'on_demand', Resident: 'resident' } as const
export const DictationSaveOption = { NONE: 'NONE', SAVE: 'SAVE' } as const
export const DictationTypingMethod = { Direct: 'direct', Instant: 'clipboard' } as const
export const DictationShortcutMode = {
  SHORT_PRESS: 'SHORT_PRESS',
  LONG_PRESS: 'LONG_PRESS',
  DOUBLE_CLICK: 'DOUBLE_CLICK',
} as const

/**
 * Turns such an object into the union of its values: for `EngineMemoryMode` that is 'on_demand' |
 * 'resident'.
 */
type OneOf<Values> = Values[keyof Values]

export interface DictationGeneralConfig {
  /**
   * A plain string, tested only for its type when it is loaded.
   */
  model: string
  /** What the user chose. See `languageOfDictation`. */
  language: WhisperLanguage
  shortcutMode: OneOf<typeof DictationShortcutMode>
  /** The whole dictation is decoded anew once it has ended. */
  completeTranscription: boolean
  typingMethod: OneOf<typeof DictationTypingMethod>
  saveOption: OneOf<typeof DictationSaveOption>
  /** Absent and 0 both mean the built-in service. */
  aiServiceId?: number
  /** What becomes of the text before it is typed. */
  aiPromptId?: number
  realtimeDictation: boolean
  engineMemoryMode: OneOf<typeof EngineMemoryMode>
}

export interface DictationSystemState {
  isEnabled: boolean
  /** Counts the changes for which the engine has to start anew. */
  configVersion: number
  /**
   * True from a change that needs a new start until the engine has taken it over, or until the
   * settings are back at `configSnapshot`.
   */
  pendingConfigApply: boolean
  /** ISO-8601. */
  lastConfigChangeTime: string | null
  /** The general settings as the engine knows them. */
  configSnapshot: DictationGeneralConfig | null
}

export interface DictationConfigState {
  general: DictationGeneralConfig
  realtime: DictationRealtimeState
  system: DictationSystemState
}

export const DEFAULT_GENERAL: DictationGeneralConfig = {
  model: WhisperModel.Base,
  language: WhisperLanguage.English,
  shortcutMode: DictationShortcutMode.SHORT_PRESS,
  completeTranscription: false,
  typingMethod: DictationTypingMethod.Direct,
  saveOption: DictationSaveOption.NONE,
  aiServiceId: OFFICIAL_AI_SERVICE_ID,
  realtimeDictation: false,
  engineMemoryMode: EngineMemoryMode.OnDemand,
}

/**
 * The object itself has a meaning: the store compares by reference with it to tell whether
 * dictation was ever set up. A copy with the same values would count as a choice of the user.
 */
export const DEFAULT_SYSTEM: DictationSystemState = {
  isEnabled: false,
  configVersion: 0,
  pendingConfigApply: false,
  lastConfigChangeTime: null,
  configSnapshot: null,
}

/** A model that knows only one language is run with that, and the chosen language stays for the next model. */
export const languageOfDictation = ({ model, language }: DictationGeneralConfig): WhisperLanguage =>
  languageForModel(model, language)

/**
 * Undefined passes because both ids may be absent.
 */
const isId = (saved: unknown) => saved === undefined || Number.isInteger(saved)

const GENERAL_CHECKS: FieldChecks<DictationGeneralConfig> = {
  language: isOneOf(WhisperLanguage),
  shortcutMode: isOneOf(DictationShortcutMode),
  typingMethod: isOneOf(DictationTypingMethod),
  saveOption: isOneOf(DictationSaveOption),
  engineMemoryMode: isOneOf(EngineMemoryMode),
  aiServiceId: isId,
  aiPromptId: isId,
}
/**
 * Both defaults are null, and `typeof null` is 'object', so comparing types would refuse a saved
 * time. Hence the checks of their own.
 */
const SYSTEM_CHECKS: FieldChecks<DictationSystemState> = {
  lastConfigChangeTime: (saved) => saved === null || typeof saved === 'string',
  configSnapshot: (saved) => saved === null || isRecord(saved),
}

/** A damaged value falls back to its default alone. */
function mergeGroup<Group extends object>(defaults: Group, saved: unknown, checks: FieldChecks<Group>): Group {
  // Hands back the very same object, which keeps `DEFAULT_SYSTEM` recognizable when no system
  // group was saved.
  if (!isRecord(saved)) return defaults
  // The names come from the checks as well, since `aiPromptId` has no default and would otherwise
  // be lost. Saved fields that neither side names are dropped.
  const fields = Object.keys({ ...defaults, ...checks }) as (keyof Group & string)[]
  // `??` reaches the comparison of types only for a field without a check, as a check that answers
  // false stays false. So `completeTranscription: 'yes'` is refused as a string where the default
  // is a boolean, and the other fields are still kept.
  const usable = fields.filter(
    (field) => checks[field]?.(saved[field]) ?? typeof saved[field] === typeof defaults[field],
  )
  // A missing `aiServiceId` passes its check and replaces the default with undefined, which is
  // then removed. Absent thus stays absent.
  return withoutGaps({ ...defaults, ...Object.fromEntries(usable.map((field) => [field, saved[field]])) })
}

/**
 * Drops undefined only; null, 0, false and empty strings stay. An update can therefore remove an
 * optional field by setting it to undefined.
 */
export const withoutGaps = <Fields extends object>(fields: Fields): Fields =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Fields

export function mergeSaved(saved: SavedRecord, defaultRealtime: DictationRealtimeState): DictationConfigState {
  const { general, system, realtime } = saved
  // Looks no deeper than `engines`. Older shapes are brought into form by the store's `migrate`
  // before they get here.
  const isWhole = isRecord(realtime) && isRecord(realtime.engines)
  return {
    general: mergeGroup(DEFAULT_GENERAL, general, GENERAL_CHECKS),
    system: mergeGroup(DEFAULT_SYSTEM, system, SYSTEM_CHECKS),
    realtime: isWhole ? (realtime as unknown as DictationRealtimeState) : defaultRealtime,
  }
}
