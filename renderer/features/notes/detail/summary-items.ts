/*
 * Turns what is known about a transcript into the chips shown above it. Each of the three builders
 * gathers values under the chip keys and passes them to `summarize`, which puts them in the order
 * of `CHIPS` and drops the unknown ones. The values for run history arrive as finished text,
 * whereas links and watch tasks go through `describe` for formatting. Watch tasks first have their
 * stored parameters read, which may fail without losing the other chips.
 */
import type { Translate } from '@renderer/components/text/use-i18n'
import { resolveTranscribeModelLabel } from '@renderer/features/downloads/recommendation/model-label'
import { languageNamesIn } from '@renderer/services/i18n/language-names'
import { formatDataBaseDate, formatSecond } from '@renderer/utils/date'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { I18nKey } from '@shared/i18n/keys'
import {
  isMlEngineAsrTranscribeParamsV2,
  isSherpaOnnxTranscribeParamsV2,
  type TranscribeParams,
} from '@shared/types/whisper'
import i18next from 'i18next'
import { CalendarClock, Clock, Cpu, Languages, type LucideIcon } from 'lucide-react'

export interface SummaryItem {
  key: string
  labelKey: string
  value: string
  icon?: LucideIcon
  valueClassName?: string
}

/**
 * Stands for an unknown value in both directions: `formatLanguageLabel` returns it by default, and
 * `createSummaryItem` drops a chip that has it.
 */
const NO_VALUE = '--'
const { header } = I18nKey.runningHistory

/** In the order in which they are shown. */
const CHIPS = [
  { key: 'language', labelKey: I18nKey.params.language, icon: Languages },
  { key: 'model', labelKey: I18nKey.params.model, icon: Cpu },
  { key: 'time', labelKey: header.createdDate, icon: CalendarClock },
  { key: 'duration', labelKey: header.duration, icon: Clock },
  { key: 'status', labelKey: header.status, icon: Clock },
  { key: 'runtime', labelKey: header.useGPU, icon: Cpu },
] as const

type ByChip<Value> = Partial<Record<(typeof CHIPS)[number]['key'], Value>>

/**
 * Answers undefined for null, blank text and '--', so callers can pass values without checking
 * them. ' Tiny ' becomes 'Tiny'.
 */
export function createSummaryItem(chip: Omit<SummaryItem, 'value'>, text?: string | null): SummaryItem | undefined {
  const value = text?.trim()
  return value && value !== NO_VALUE ? { ...chip, value } : undefined
}

function summarize(values: ByChip<string | null>, changes: ByChip<Partial<SummaryItem>> = {}): SummaryItem[] {
  // `flatMap` adds a single item as it is and an empty array as nothing, so unknown chips leave no
  // gap. `changes` is spread after the chip and can replace its label or add a class.
  return CHIPS.flatMap((chip) => createSummaryItem({ ...chip, ...changes[chip.key] }, values[chip.key]) ?? [])
}

export function formatLanguageLabel(
  language: string | null | undefined,
  locale: string,
  t: Translate,
  fallback = NO_VALUE,
): string {
  const text = language?.trim() ?? ''
  // Only the part before the first hyphen is looked up: 'zh-CN' gives 'zh'. Text such as '-CN'
  // leaves an empty code and gets the fallback.
  const code = text.split('-')[0]?.toLowerCase()
  if (!code) return fallback
  if (code === 'auto') return t(I18nKey.params.languageAuto)
  try {
    // A code without a name, or one that makes the lookup throw, is shown as it was given, apart
    // from the trimming.
    return languageNamesIn(locale)(code) ?? text
  } catch {
    return text
  }
}

/** The ML engine decides by itself where it runs, so its parameters don't tell. */
function runtimeLabel(params?: TranscribeParams | null): 'GPU' | 'CPU' | undefined {
  if (!params || isMlEngineAsrTranscribeParamsV2(params)) return undefined
  // The two kinds of parameters name the flag differently. A flag that is false or absent reads
  // 'CPU'.
  return (isSherpaOnnxTranscribeParamsV2(params) ? params.useGPU : params.isUseGPU) ? 'GPU' : 'CPU'
}

type RunSummary = Partial<Record<'language' | 'model' | 'createdAt' | 'duration' | 'status' | 'runtime', string | null>>

/** The values arrive formatted. */
export const buildRunHistoryTranscriptSummaryItems = ({ createdAt, ...values }: RunSummary) =>
  summarize({ ...values, time: createdAt })

interface LinkSummary {
  language?: string | null
  updatedAt?: string | null
  /** Seconds. */
  duration?: number | null
  params?: TranscribeParams | null
}

function describe({ language, updatedAt, duration, params }: LinkSummary, locale: string, t: Translate) {
  return {
    language: formatLanguageLabel(language, locale, t),
    model: resolveTranscribeModelLabel(params?.model, t),
    time: formatDataBaseDate(updatedAt),
    duration: formatSecond(duration),
    runtime: runtimeLabel(params),
  }
}

/**
 * Durations here get the common label in place of the one from the run history header.
 */
export const buildLinkTranscriptSummaryItems = (link: LinkSummary, locale: string, t: Translate) =>
  summarize(describe(link, locale, t), { duration: { labelKey: I18nKey.common.duration } })

/**
 * Accepts an object or its JSON. Null, an empty string and the JSON text 'null' give undefined, as
 * does anything that fails to parse or to normalize.
 */
function readStoredParams(stored?: TranscribeParams | string | null): TranscribeParams | undefined {
  try {
    const params = typeof stored === 'string' ? JSON.parse(stored) : stored
    return params ? normalizeFileEngineParamsForStorage(params) : undefined
  } catch {
    return undefined
  }
}

export function buildWatchTranscriptSummaryItems(
  task: { createdAt: string; status: string; duration?: number | null },
  storedParams: TranscribeParams | string | null | undefined,
  statusLabel: string | undefined,
  t: Translate,
): SummaryItem[] {
  const params = readStoredParams(storedParams)
  // The creation date goes in as `updatedAt`, because `describe` makes the time chip from that
  // field.
  const facts = { language: params?.language, updatedAt: task.createdAt, duration: task.duration, params }
  // An empty label falls back to the raw status as well. The red colour depends on the raw status,
  // so it doesn't change with the language of the label.
  return summarize(
    { ...describe(facts, i18next.language, t), status: statusLabel || task.status },
    {
      duration: { labelKey: I18nKey.common.duration },
      runtime: { labelKey: header.runtime },
      status: task.status === 'failed' ? { valueClassName: 'text-destructive' } : {},
    },
  )
}
