/** How a live text moves: offsets in pixels, opacities and alphas from 0 to 1. */
interface MotionTuning {
  segmentEnterOpacity: number
  segmentEnterYOffset: number
  /** Of the colour behind a new line, which fades away. */
  segmentWashAlpha: number
  segmentExitYOffset: number
}

const REALTIME_MOTION_TUNINGS = {
  'steady-stream': {
    segmentEnterOpacity: 0.76,
    segmentEnterYOffset: 4,
    segmentWashAlpha: 0.56,
    segmentExitYOffset: -2,
  },
  'quiet-subtitle': {
    segmentEnterOpacity: 0.9,
    segmentEnterYOffset: 1.5,
    segmentWashAlpha: 0.22,
    segmentExitYOffset: -1,
  },
  'commit-accent': {
    segmentEnterOpacity: 0.7,
    segmentEnterYOffset: 5,
    segmentWashAlpha: 0.72,
    segmentExitYOffset: -3,
  },
} satisfies Record<string, MotionTuning>

export type RealtimeMotionProfile = keyof typeof REALTIME_MOTION_TUNINGS

export const getRealtimeMotionTuning = (profile: RealtimeMotionProfile = 'steady-stream'): MotionTuning =>
  REALTIME_MOTION_TUNINGS[profile]

/** A type, since the motion library refuses an interface here. */
type Look = {
  opacity?: number
  y?: number
  scale?: number
  backgroundColor?: string
}

interface Movement {
  initial: Look
  animate: Look
  exit: Look
  /** In seconds. */
  duration?: number
}

/** For an element of the motion library. With reduced motion it has its final look at once, and keeps it as it leaves. */
export function buildRealtimeMotionState(isReduced: boolean, { initial, animate, exit, duration = 0.2 }: Movement) {
  if (isReduced) return { initial: false as const, animate, exit: animate, transition: { duration: 0 } }
  return { initial, animate, exit, transition: { duration, ease: [0.16, 1, 0.3, 1] as const } }
}
