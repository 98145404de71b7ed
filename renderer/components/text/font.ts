/** The same families as `--font-sans` in the design tokens. */
export const MAIN_FONT_STACK =
  'ui-sans-serif, system-ui, -apple-system, BlinkMacSystemFont, "Segoe UI", Roboto, "Helvetica Neue", Arial, "Noto Sans SC", sans-serif'

export const CAPTION_FONT_STACK = '-apple-system, BlinkMacSystemFont, "Segoe UI", Roboto, sans-serif'

interface Font {
  /** In pixels. */
  fontSize: number
  fontWeight?: number
  fontFamily?: string
}

/**
 * The CSS font shorthand wants the weight before the size: size 14 with weight 600 starts with
 * "600 14px".
 */
export function buildFontString({ fontSize, fontWeight, fontFamily = MAIN_FONT_STACK }: Font): string {
  // 400 is what CSS assumes anyway, so it is left out like a missing weight.
  const weight = fontWeight && fontWeight !== 400 ? `${fontWeight} ` : ''
  return `${weight}${fontSize}px ${fontFamily}`
}
