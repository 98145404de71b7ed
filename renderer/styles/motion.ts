/** In seconds. tokens.css carries the same values for transitions written as styles. */
export const motionDuration = { fast: 0.12, base: 0.2, slow: 0.28 } as const

/** @public */
export const motionDurationMs = { slow: '280ms' } as const

export const motionEasing = { enter: [0.16, 1, 0.3, 1], exit: [0.4, 0, 1, 1] } as const

export const motionBezier = { enter: `cubic-bezier(${motionEasing.enter.join(', ')})` } as const

const transition = { duration: motionDuration.base, ease: motionEasing.enter } as const

/** Spread one onto an animated element: `<m.div {...motionPreset.fadeUp} />`. */
export const motionPreset = {
  fade: { initial: { opacity: 0 }, animate: { opacity: 1 }, exit: { opacity: 0 }, transition },
  fadeUp: { initial: { opacity: 0, y: 6 }, animate: { opacity: 1, y: 0 }, exit: { opacity: 0, y: 4 }, transition },
  highlight: { className: 'qm-motion-highlight', transition },
} as const

export function prefersReducedMotion(): boolean {
  return window.matchMedia('(prefers-reduced-motion: reduce)').matches
}
