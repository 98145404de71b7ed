/*
 * Moves and resizes a window gradually on a chain of timeouts. animateWindow keeps the bounds from
 * the moment of the call as its starting point; each step turns the elapsed time into progress,
 * eases it, has interpolate work out the bounds and books the next step. A destroyed window ends
 * the chain without onComplete.
 */
import type { Bounds, DesktopWindow } from '@platform'

const STEP_MS = 16
const DEFAULT_DURATION_MS = 300

export const EasingFns = {
  linear: (t) => t,
  easeInQuad: (t) => t ** 2,
  easeOutQuad: (t) => t * (2 - t),
  easeInOutQuad: (t) => (t < 0.5 ? 2 * t ** 2 : -1 + (4 - 2 * t) * t),
  easeInCubic: (t) => t ** 3,
  easeOutCubic: (t) => (t - 1) ** 3 + 1,
  easeInOutCubic: (t) => (t < 0.5 ? 4 * t ** 3 : (t - 1) * (2 * t - 2) ** 2 + 1),
} satisfies Record<string, (progress: number) => number>

export interface AnimationOptions {
  /** In milliseconds. */
  duration?: number
  easing?: keyof typeof EasingFns
}

export function animateWindow(
  window: DesktopWindow,
  options: AnimationOptions & { targetBounds?: Partial<Bounds>; onComplete?: () => void },
): void {
  const { targetBounds = {}, easing = 'linear', duration, onComplete } = options
  const ease = Object.hasOwn(EasingFns, easing) ? EasingFns[easing] : EasingFns.linear
  const startedAt = performance.now()
  const start = window.getBounds()

  const step = () => {
    if (window.isDestroyed()) return
    // Because of `||`, a duration of 0 also means 300 ms. Progress follows the clock and not a
    // count of steps, so late timers do not stretch the animation.
    const progress = (performance.now() - startedAt) / (duration || DEFAULT_DURATION_MS)
    if (progress >= 0 && progress < 1) {
      window.setBounds(interpolate(start, targetBounds, ease(progress)))
      setTimeout(step, STEP_MS)
    } else {
      window.setBounds(targetBounds)
      onComplete?.()
    }
  }
  setTimeout(step, STEP_MS)
}

function interpolate(start: Bounds, target: Partial<Bounds>, share: number): Partial<Bounds> {
  const bounds: Partial<Bounds> = {}
  for (const field of ['x', 'y', 'width', 'height'] as const) {
    const end = target[field]
    // Fields without a target are left out, so a pure move never sets a size.
    if (end !== undefined) bounds[field] = Math.round(start[field] + (end - start[field]) * share)
  }
  return bounds
}
