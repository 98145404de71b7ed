import { isRecord } from '@shared/utils/is-record'

/** "karaoke" makes what is being said glow. */
type CaptionVisualStyle = 'focus' | 'karaoke'

export interface CaptionConfig {
  /** In pixels. Kept for saved records only, as the type now follows the window's height. */
  fontSize: number
  fontWeight: number
  /** In font sizes. */
  lineHeight: number
  /** Kept for saved records only: as many lines show as fit. */
  maxLines: number
  /** Kept for saved records and for desktops with transparent windows. */
  backgroundOpacity: number
  /** Of the whole window. It shows where a compositor runs. */
  windowOpacity: number
  alwaysOnTop: boolean
  visualStyle: CaptionVisualStyle
}

export const DEFAULT_CAPTION_CONFIG: CaptionConfig = {
  fontSize: 32,
  fontWeight: 700,
  lineHeight: 1.2,
  maxLines: 3,
  backgroundOpacity: 0.2,
  windowOpacity: 1,
  alwaysOnTop: true,
  visualStyle: 'focus',
}

const RANGES = {
  fontSize: [20, 56],
  fontWeight: [500, 800],
  lineHeight: [1, 1.8],
  maxLines: [2, 8],
  backgroundOpacity: [0.2, 0.95],
  windowOpacity: [0.5, 1],
} as const

/** Makes a whole configuration of whatever was saved or asked for. */
export function normalizeCaptionConfig(candidate?: unknown): CaptionConfig {
  const given = isRecord(candidate) ? candidate : {}
  const numberOf = (field: keyof typeof RANGES) => {
    const number = Number(given[field])
    const [least, most] = RANGES[field]
    return Math.min(Math.max(Number.isFinite(number) ? number : DEFAULT_CAPTION_CONFIG[field], least), most)
  }
  return {
    fontSize: numberOf('fontSize'),
    fontWeight: numberOf('fontWeight'),
    lineHeight: numberOf('lineHeight'),
    maxLines: numberOf('maxLines'),
    backgroundOpacity: numberOf('backgroundOpacity'),
    windowOpacity: numberOf('windowOpacity'),
    alwaysOnTop: typeof given.alwaysOnTop === 'boolean' ? given.alwaysOnTop : DEFAULT_CAPTION_CONFIG.alwaysOnTop,
    visualStyle: given.visualStyle === 'karaoke' ? 'karaoke' : 'focus',
  }
}
