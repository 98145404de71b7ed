/*
 * Animates the change between a dialog's views. A new `view` value is a new key, so the old
 * content leaves fully before the new one enters; new children under the same `view` update in
 * place.
 */
import { motionPreset, prefersReducedMotion } from '@renderer/styles/motion'
import { AnimatePresence, domAnimation, LazyMotion, m } from 'motion/react'
import type { ReactNode } from 'react'

const ENTERING = { opacity: 0, y: 8, scale: 0.992 }
const SHOWN = { opacity: 1, y: 0, scale: 1 }
const LEAVING = { opacity: 0, y: 4, scale: 0.996 }
/**
 * For reduced motion: leaving ends in the shown state and takes no time, so views swap at once.
 */
const STILL = { initial: false, animate: SHOWN, exit: SHOWN, transition: { duration: 0 } } as const
const MOVING = { initial: ENTERING, animate: SHOWN, exit: LEAVING, transition: motionPreset.fade.transition }

/** Shows one view of a dialog after the other. */
export function ViewSwitch({ view, children }: { view: string; children: ReactNode }) {
  return (
    <LazyMotion features={domAnimation}>
      <AnimatePresence mode="wait" initial={false}>
        <m.div key={view} {...(prefersReducedMotion() ? STILL : MOVING)} className="flex min-h-0 flex-1 flex-col">
          {children}
        </m.div>
      </AnimatePresence>
    </LazyMotion>
  )
}
