const CONTENT_SIZE = 32
const SHADOW_PADDING = 2
const WINDOW_SIZE = CONTENT_SIZE + 2 * SHADOW_PADDING

/** The pill, shown beside the text cursor. */
export const DICTATION_BATCH_WINDOW = {
  width: WINDOW_SIZE,
  height: WINDOW_SIZE,
  contentWidth: CONTENT_SIZE,
  contentHeight: CONTENT_SIZE,
  padding: SHADOW_PADDING,
}

/** The bar that shows the text while it is spoken. The window is always as high as the bar can grow. */
export const DICTATION_SPOTLIGHT_WINDOW = {
  width: 400,
  minHeight: 48,
  maxHeight: 140,
  headerHeight: 40,
  lineHeight: 24,
  maxVisibleLines: 3,
  contentPadding: 8,
  borderRadius: 12,
  shadowPadding: 6,
  topOffset: 80,
}

/** A bar without room for the text below its one line. */
export function getDictationNoticeSize(): { width: number; height: number } {
  const { width, headerHeight, shadowPadding } = DICTATION_SPOTLIGHT_WINDOW
  return { width: width + 2 * shadowPadding, height: headerHeight + 2 * shadowPadding }
}

export function getDictationWindowSize(isRealtime: boolean): { width: number; height: number } {
  const { width, height } = DICTATION_BATCH_WINDOW
  if (!isRealtime) return { width, height }
  const { shadowPadding, ...bar } = DICTATION_SPOTLIGHT_WINDOW
  return { width: bar.width + 2 * shadowPadding, height: bar.maxHeight + 2 * shadowPadding }
}
