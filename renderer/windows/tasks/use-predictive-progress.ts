import { useEffect, useLayoutEffect, useRef, useState } from 'react'

/** Speeds are percentage points a second. */
const FIRST_SPEED = 5
const SLOWEST = 0.5
const FASTEST = 50
const FIRST_FRAME_SECONDS = 0.016

/** Engines report in jumps. This glides after them at the speed they have shown, and never passes the last report. */
export class ProgressGlide {
  estimatedSpeed = FIRST_SPEED
  private value: number

  constructor(
    private lastTarget: number,
    private lastTargetTime: number,
  ) {
    this.value = lastTarget
  }

  /** 100 only once the work is done. */
  get shown(): number {
    return Math.min(Math.round(this.value), this.lastTarget >= 100 ? 100 : 99)
  }

  /** From here on, further frames would show nothing new. */
  get hasArrived(): boolean {
    return this.lastTarget >= 100 ? this.value === 100 : this.lastTarget - this.value < 0.01
  }

  aimAt(target: number, now: number): void {
    if (target < this.lastTarget) Object.assign(this, new ProgressGlide(0, now))
    if (target === this.lastTarget) return
    const seconds = (now - this.lastTargetTime) / 1000
    const measured = Math.min(FASTEST, Math.max(SLOWEST, (target - this.lastTarget) / seconds))
    if (seconds > 0.05) this.estimatedSpeed = 0.3 * this.estimatedSpeed + 0.7 * measured
    this.lastTarget = target
    this.lastTargetTime = now
  }

  advance(seconds: number): void {
    const distance = Math.min(this.lastTarget, 100) - this.value
    if (this.lastTarget < 100) this.value += Math.min(this.estimatedSpeed * seconds, 3 * distance * seconds, distance)
    else this.value += distance * Math.min(8 * seconds, 1)
    if (this.lastTarget >= 100 && this.value >= 99.5) this.value = 100
  }
}

interface ProgressOptions {
  animateOnMount?: boolean
  /** When it changes, the target is shown at once. */
  resetKey?: string | number | null
}

/** The whole percentage to show. */
export function usePredictiveProgress(target: number, { animateOnMount = true, resetKey }: ProgressOptions = {}) {
  const [shown, setShown] = useState(animateOnMount ? 0 : Math.round(target))
  const current = useRef<{ glide: ProgressGlide; key?: string }>(null)

  useLayoutEffect(() => {
    const now = performance.now()
    const key = resetKey == null ? current.current?.key : String(resetKey)
    if (!current.current || key !== current.current.key) {
      current.current = { key, glide: new ProgressGlide(animateOnMount && key === undefined ? 0 : target, now) }
    }
    const { glide } = current.current
    glide.aimAt(target, now)
    setShown(glide.shown)

    let frame = 0
    const nextFrame = (lastFrameTime?: number) => {
      if (glide.hasArrived) return
      frame = requestAnimationFrame((time) => {
        glide.advance(lastFrameTime === undefined ? FIRST_FRAME_SECONDS : (time - lastFrameTime) / 1000)
        setShown(glide.shown)
        nextFrame(time)
      })
    }
    nextFrame()
    return () => cancelAnimationFrame(frame)
  }, [target, resetKey, animateOnMount])

  return shown
}

/** For a view that switches between runs: each shows its own last progress at once, not a glide from the other's. */
export function useRunScopedAnimatedProgress(
  runId: number | null | undefined,
  target: number,
  { cacheSize = 30 } = {},
) {
  const [lastTargets] = useState(() => new Map<number, number>())
  const [settledRunId, setSettledRunId] = useState(runId)
  const remembered = runId != null && runId !== settledRunId ? lastTargets.get(runId) : undefined
  const shown = usePredictiveProgress(remembered ?? target, { animateOnMount: false, resetKey: runId })

  useEffect(() => {
    setSettledRunId(runId)
    if (runId == null) return
    lastTargets.set(runId, target)
    for (const earliest of lastTargets.keys()) if (lastTargets.size > cacheSize) lastTargets.delete(earliest)
  }, [runId, target, cacheSize, lastTargets])

  return runId == null ? target : shown
}
