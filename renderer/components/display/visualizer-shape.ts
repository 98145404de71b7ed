export const MIN_BAR_COUNT = 3
export const MAX_BAR_COUNT = 12

export type VisualizerProfile = 'voiceCenter' | 'classic'

export interface VisualizerShape {
  profile: VisualizerProfile
  barCount: number
  /** A bar's height at rest, as a share of the full one. */
  minScale: number
  /** How much louder a voice must be before the outer bars move. */
  spreadThreshold: number
  /** Levels up to this one count as silence. */
  silenceThreshold: number
}

// Five values each, spread over however many bars there are.
const VOICE_BAR_BASELINE_WEIGHTS = [0.5, 0.8, 1, 0.75, 0.55]
const VOICE_BAR_TEXTURE_OFFSETS = [0.06, -0.02, 0.01, 0.04, -0.05]
const CLASSIC_BAR_TEXTURE_OFFSETS = [0.02, 0.05, 0, -0.03, -0.06]

const BAR_RANDOM_OFFSETS = [0.05, -0.03, 0.02, -0.04, 0.03, -0.02, 0.04, -0.05, 0.02, -0.03, 0.04, -0.02]

export const clamp = (value: number, lowest: number, highest: number) => Math.min(highest, Math.max(lowest, value))
export const clampBarCount = (count: number): number => clamp(Math.round(count), MIN_BAR_COUNT, MAX_BAR_COUNT)

function spread(table: number[], count: number): number[] {
  return Array.from({ length: count }, (_, index) => {
    const position = (index / (count - 1)) * (table.length - 1)
    const left = Math.floor(position)
    const from = table[left] ?? 0
    return from + ((table[left + 1] ?? from) - from) * (position - left)
  })
}

export const buildVoiceBarWeights = (count: number): number[] =>
  spread(VOICE_BAR_BASELINE_WEIGHTS, count).map((weight) => Math.round(weight * 10_000) / 10_000)

const distanceFromCentre = (index: number, count: number) => Math.abs((2 * index) / (count - 1) - 1)

/** From a level of 0 to 100 to a loudness of 0 to 1. */
function normalizeVolume(volume: number, silenceThreshold: number): number {
  const level = clamp(volume, 0, 100)
  return level <= silenceThreshold ? 0 : (level - silenceThreshold) / Math.max(1, 100 - silenceThreshold)
}

function classicThreshold(index: number, count: number, spreadThreshold: number): number {
  const offset = BAR_RANDOM_OFFSETS[index % BAR_RANDOM_OFFSETS.length] ?? 0
  const threshold = distanceFromCentre(index, count) * spreadThreshold + (offset * spreadThreshold) / 0.5
  return clamp(threshold, 0, spreadThreshold + 0.1)
}

/** The bars' heights as shares of the full one. They rise quickly when a voice gets louder, and fall back slowly. */
export function buildEnvelopeDrivenBarRatios(shape: VisualizerShape, volume: number, previousVolume: number): number[] {
  const { barCount, minScale, spreadThreshold, silenceThreshold } = shape
  const isClassic = shape.profile === 'classic'
  const now = normalizeVolume(volume, silenceThreshold)
  if (now === 0) return Array.from({ length: barCount }, () => minScale)

  const before = normalizeVolume(previousVolume, silenceThreshold)
  const envelope = before + (now - before) * (now > before ? 0.55 : 0.18)
  const rise = Math.max(0, now - before)
  const fall = Math.max(0, before - now)
  const weights = buildVoiceBarWeights(barCount)
  const texture = spread(isClassic ? CLASSIC_BAR_TEXTURE_OFFSETS : VOICE_BAR_TEXTURE_OFFSETS, barCount)

  return weights.map((weight, index) => {
    const distance = distanceFromCentre(index, barCount)
    const threshold = isClassic
      ? classicThreshold(index, barCount, spreadThreshold * 0.85)
      : Math.max(0, 1 - weight) * spreadThreshold + distance * 0.035
    const reached = envelope <= threshold ? 0 : (envelope - threshold) / Math.max(0.001, 1 - threshold)
    const steady = reached * (isClassic ? 0.6 + weight * 0.4 : 0.48 + weight * 0.52)
    const burst = rise * (0.12 + weight * 0.2) * Math.max(0.35, 1 - distance * (isClassic ? 0.22 : 0.55))
    const grain = (texture[index] ?? 0) * (0.04 + envelope * 0.08)
    const energy = clamp(steady + burst + grain - fall * distance * 0.05, 0, 1)
    return minScale + (1 - minScale) * energy
  })
}
