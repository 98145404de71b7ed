import { DEFAULT_DICTATION_REALTIME_CONFIG } from '@shared/constants/live/defaults'
import { WhisperLanguage } from '@shared/types/enums'

/** What a page sent: nothing in it is sure. */
export type Unchecked = Readonly<Record<string, unknown>>

export const recordOf = (value: unknown): Unchecked =>
  typeof value === 'object' && value !== null ? (value as Unchecked) : {}

/** None of the settings can be negative. */
export const numberOf = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0 ? value : undefined

export const languageOf = ({ language }: Unchecked): WhisperLanguage =>
  Object.values(WhisperLanguage).find((known) => known === language) ?? WhisperLanguage.Auto

/** The base parameters that every engine shares: defaults, with each usable number of the page over them. */
export function realtimeOf({ realtime }: Unchecked): typeof DEFAULT_DICTATION_REALTIME_CONFIG {
  const given = recordOf(realtime)
  const merged = Object.entries(DEFAULT_DICTATION_REALTIME_CONFIG).map(([name, value]) => [
    name,
    numberOf(given[name]) ?? value,
  ])
  return Object.fromEntries(merged)
}
