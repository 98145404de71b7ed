/*
 * Holds the movements for incoming text in one table, with a lookup that reads it. An entry gives
 * a start state, a target with its timing and in some cases a way out, and says whether it works
 * on single characters. The names of the entries form the TextAnimation type, so the type grows
 * with the table.
 */
import { motionEasing } from '@renderer/styles/motion'
import type { TargetAndTransition } from 'motion/react'

interface TextMovement {
  isPerCharacter: boolean
  initial: TargetAndTransition
  animate: TargetAndTransition
  /**
   * Left out by 'glowing-slide', 'ripple-expand' and 'highlight-fade', so whoever reads an entry
   * must cope with undefined.
   */
  exit?: TargetAndTransition
}

const QUICK = { duration: 0.12, ease: motionEasing.enter }
const QUICK_EXIT = { duration: 0.12, ease: motionEasing.exit }
/**
 * The slide maps 0, 10, 5 and 0 pixels to four shadows, reached after 0, 0.36, 0.84 and 1.2
 * seconds.
 */
const glow = (pixels: number) => `0 0 ${pixels}px #60a5fa`

/** How new words come in. Distances are in pixels, times in seconds. */
const TEXT_ANIMATIONS = {
  'character-bounce': {
    isPerCharacter: true,
    initial: { opacity: 0, scale: 0.3, y: 10 },
    animate: { opacity: 1, scale: 1, y: 0, transition: { type: 'spring', stiffness: 500, damping: 30, duration: 0.4 } },
    exit: { opacity: 0, scale: 0.8, transition: { duration: 0.2 } },
  },
  'glowing-slide': {
    isPerCharacter: true,
    initial: { opacity: 0, x: 20, filter: 'brightness(0.5) blur(2px)', textShadow: glow(0) },
    animate: {
      opacity: 1,
      x: 0,
      filter: 'brightness(1) blur(0px)',
      textShadow: [0, 10, 5, 0].map(glow),
      transition: { duration: 0.6, textShadow: { duration: 1.2, times: [0, 0.3, 0.7, 1] } },
    },
  },
  typewriter: {
    isPerCharacter: true,
    initial: { opacity: 0, y: 2, filter: 'blur(1px)' },
    animate: { opacity: 1, y: 0, filter: 'blur(0px)', transition: QUICK },
    exit: { opacity: 0, y: -1, transition: QUICK_EXIT },
  },
  'ripple-expand': {
    isPerCharacter: true,
    initial: { opacity: 0, scale: 0.8, rotateY: -30 },
    animate: {
      opacity: 1,
      scale: [0.8, 1.1, 1],
      rotateY: [-30, 5, 0],
      transition: { duration: 0.5, ease: 'easeOut' },
    },
  },
  'soft-rise': {
    isPerCharacter: false,
    initial: { opacity: 0, y: 4 },
    animate: { opacity: 1, y: 0, transition: QUICK },
    exit: { opacity: 0, y: 2, transition: QUICK_EXIT },
  },
  'highlight-fade': {
    isPerCharacter: false,
    initial: { backgroundColor: 'rgba(96, 165, 250, 0.6)', color: '#1f2937' },
    animate: {
      backgroundColor: ['rgba(96, 165, 250, 0.6)', 'rgba(96, 165, 250, 0.3)', 'rgba(96, 165, 250, 0)'],
      color: ['#1f2937', '#6b7280', '#ffffff'],
      transition: { duration: 1.2 },
    },
  },
} satisfies Record<string, TextMovement>

/**
 * This is a union of the names only because the table uses `satisfies`. Annotated as a Record, it
 * would make this plain string.
 */
export type TextAnimation = keyof typeof TEXT_ANIMATIONS

/**
 * The type cannot stop a wrong name at run time, so a name without an entry gets the bounce.
 */
export const movementOf = (type: TextAnimation): TextMovement =>
  TEXT_ANIMATIONS[type] ?? TEXT_ANIMATIONS['character-bounce']
