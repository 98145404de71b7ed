import { prefersReducedMotion } from '@renderer/styles/motion'
import type { Segment } from '@shared/types/segment'
import type { KeyboardEvent } from 'react'

/** The virtualised list puts `data-index` on wrappers of its own, so that mark alone does not find a row. */
export const ROW_SELECTOR = '[data-transcription-row]'

const BOTTOM_TOLERANCE_PX = 4
/** The space that a row keeps to the edge to which it is brought. */
const ROW_MARGIN_PX = 8

export interface RowScroll {
  behavior: 'smooth' | 'instant'
  align: 'start' | 'center' | 'end'
}

export const indexOfRow = (row: Element) => Number(row.getAttribute('data-index'))

export const findRow = (list: Element | null, index: number) =>
  list?.querySelector<HTMLElement>(`${ROW_SELECTOR}[data-index="${index}"]`) ?? null

/** Does not hold the index: a field keeps its focus, and its row, when rows above it are merged. */
export function rowKey(segments: readonly Segment[], index: number): string {
  const { id, start } = segments[index] ?? {}
  let twins = 0
  while (index > twins && segments[index - twins - 1]?.start === start) twins++
  return id ?? `${start}:${twins}`
}

export const isScrolledToBottom = ({ scrollHeight, scrollTop, clientHeight }: Element) =>
  Math.abs(scrollHeight - scrollTop - clientHeight) <= BOTTOM_TOLERANCE_PX

function reachesInto(view: DOMRect, row: Element): boolean {
  const box = row.getBoundingClientRect()
  return box.bottom > view.top && box.top < view.bottom
}

export function isRowInView(viewport: Element | null, row: Element | null): boolean {
  return viewport && row ? reachesInto(viewport.getBoundingClientRect(), row) : false
}

export function rowsInView(viewport: Element | null): HTMLElement[] {
  if (!viewport) return []
  const view = viewport.getBoundingClientRect()
  return [...viewport.querySelectorAll<HTMLElement>(ROW_SELECTOR)].filter((row) => reachesInto(view, row))
}

/** Only the list moves: `scrollIntoView` would also shift the clipped panels around it. A row not built is ignored. */
export function scrollRowIntoView(viewport: Element | null, index: number, { behavior, align }: RowScroll): void {
  const row = findRow(viewport, index)
  if (!viewport || !row) return
  const [view, box] = [viewport.getBoundingClientRect(), row.getBoundingClientRect()]
  const distance = {
    start: box.top - view.top - ROW_MARGIN_PX,
    center: (box.top + box.bottom - view.top - view.bottom) / 2,
    // Only the last row goes there, and the space below it belongs to the end.
    end: viewport.scrollHeight,
  }[align]
  viewport.scrollTo({ top: viewport.scrollTop + distance, behavior: prefersReducedMotion() ? 'instant' : behavior })
}

export function isTypingIn(viewport: Element | null): boolean {
  const focused = document.activeElement
  return Boolean(focused?.hasAttribute('data-edit-index') && viewport?.contains(focused))
}

/**
 * The arrow keys walk the rows, so that Tab can leave a list of thousands in one step. Keys that enter the list begin
 * at what is in view, not at the first row that happens to be built.
 */
export function walkRows(event: KeyboardEvent, viewport: Element | null): void {
  const { target, key, shiftKey } = event
  const step = { ArrowUp: -1, ArrowDown: 1 }[key]
  let next: HTMLElement | null | undefined
  if (target === viewport && key === 'Tab' && !shiftKey) {
    next = rowsInView(viewport)[0]?.querySelector<HTMLElement>('[data-edit-index]')
    if (!next) return
  } else if (step && target === viewport) next = rowsInView(viewport)[0]
  else if (step && target instanceof Element && target.matches(ROW_SELECTOR)) {
    next = findRow(viewport, indexOfRow(target) + step)
  } else return
  event.preventDefault()
  // The page would take an arrow key for the volume.
  event.stopPropagation()
  next?.focus({ preventScroll: true })
  next?.scrollIntoView({ block: 'nearest' })
}
