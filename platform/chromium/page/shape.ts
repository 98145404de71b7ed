import type { Control } from './socket'

const MARK = '[data-window-shape]'

/**
 * Stands in for transparency, which the browser's windows lack: no more of the window shows than the element that the
 * page marks, wherever that moves.
 */
export function cutToShape(control: Control): void {
  const backdrop = new CSSStyleSheet()
  let marked: Element | null = null

  const report = () => {
    if (!marked) return
    const { x, y, width, height } = marked.getBoundingClientRect()
    const { borderTopLeftRadius, backgroundColor } = getComputedStyle(marked)
    const [red = 0, green = 0, blue = 0] = (backgroundColor.match(/\d+/g) ?? []).map(Number)
    const color = (red << 16) | (green << 8) | blue
    void control('cut', { x, y, width, height }, Number.parseFloat(borderTopLeftRadius), color)
  }
  const sizes = new ResizeObserver(report)
  const moves = new MutationObserver(report)

  const follow = () => {
    const found = document.querySelector(MARK)
    if (found === marked) return
    sizes.disconnect()
    moves.disconnect()
    marked = found
    if (!marked) return
    // Behind smooth corners, and around an element that is still growing, white would shine through.
    backdrop.replaceSync(`html { background: ${getComputedStyle(marked).backgroundColor} !important }`)
    if (!document.adoptedStyleSheets.includes(backdrop)) document.adoptedStyleSheets.push(backdrop)
    sizes.observe(marked)
    moves.observe(marked, { attributeFilter: ['style', 'class'] })
  }
  new MutationObserver(follow).observe(document, { childList: true, subtree: true })
}
