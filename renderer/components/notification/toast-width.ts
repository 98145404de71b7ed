import type { CSSProperties } from 'react'
import { buildFontString } from '../text/font'

export type ToastVariant = 'native' | 'hud'

const HUD_TEXT_FONT = buildFontString({ fontSize: 14, fontWeight: 500 })

/** In pixels. */
const SIZES = {
  hud: { padding: 64, min: 120, max: 360, variable: '--qm-hud-width' },
  native: { padding: 84, min: 260, max: 420, variable: '--qm-toast-width' },
}

let ruler: OffscreenCanvasRenderingContext2D | null | undefined

/** One line needs no line breaking, so the text-layout engine stays out of what every window loads first. */
function oneLineWidth(text: string): number {
  ruler ??= typeof OffscreenCanvas === 'undefined' ? null : new OffscreenCanvas(1, 1).getContext('2d')
  if (!ruler) return 0
  ruler.font = HUD_TEXT_FONT
  return ruler.measureText(text.trim().replace(/[ \t\n\r\f]+/g, ' ')).width
}

/** The style that makes a toast as wide as its text, within its variant's limits. */
export function toastWidthStyle(text: string, variant: ToastVariant): CSSProperties {
  const { padding, min, max, variable } = SIZES[variant]
  return { [variable]: `${Math.min(max, Math.max(min, Math.ceil(oneLineWidth(text)) + padding))}px` }
}
