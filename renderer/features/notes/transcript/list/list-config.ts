import type { ListMode } from './list-types'

export interface VirtualizationConfig {
  /** More rows than this are virtualised. */
  threshold: number
  /** In pixels, for as long as nothing is measured. */
  itemHeight: { base: number; withTranslation: number }
  overscan: number
  initialItemCount: number
}

export const VIRTUALIZATION_CONFIG: VirtualizationConfig = {
  threshold: 100,
  itemHeight: { base: 80, withTranslation: 100 },
  overscan: 20,
  initialItemCount: 20,
}

export const EDITING_VIRTUALIZATION_CONFIG: VirtualizationConfig = {
  threshold: 50,
  itemHeight: { base: 100, withTranslation: 120 },
  overscan: 10,
  initialItemCount: 20,
}

/** A transcript that still grows stays in the simple list up to here. Beyond, each new row would stall the page. */
export const MOST_GROWING_SIMPLE_ROWS = 300

/** Above `enter` rows give way to placeholders; below `exit` they return. */
export const SCROLL_CONFIG = { seekVelocity: { enter: 1000, exit: 30 } }

const settingsOf = (mode: ListMode) => (mode === 'editing' ? EDITING_VIRTUALIZATION_CONFIG : VIRTUALIZATION_CONFIG)

export function defaultRowHeight(translationDisplay: boolean, mode: ListMode): number {
  return settingsOf(mode).itemHeight[translationDisplay ? 'withTranslation' : 'base']
}

export function useRenderMode(count: number, translationDisplay: boolean, mode: ListMode = 'preview') {
  const settings = settingsOf(mode)
  const threshold = Math.floor(settings.threshold / (translationDisplay ? 2 : 1))
  return { renderMode: count > threshold ? 'virtualized' : 'simple', config: { ...settings, threshold } } as const
}
