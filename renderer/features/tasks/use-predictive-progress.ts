import { useEffect, useLayoutEffect, useRef, useState } from 'react'

/** Speeds are percentage points a second. */
const FIRST_SPEED = 5
const SLOWEST = 0.5
const FASTEST = 50
const FRAME_MS = 16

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

  advanceBy(frames: number): void {
    for (let left = frames; left > 0; left--) this.advance((Math.min(left, 1) * FRAME_MS) / 1000)
  }

  /** How long until another number shows, in frames; 0 when none will before the next report. */
  framesUntilChange(): number {
    const ahead: ProgressGlide = Object.assign(new ProgressGlide(0, 0), this)
    for (let frames = 1; !ahead.hasArrived; frames++) {
      ahead.advanceBy(1)
      if (ahead.shown !== this.shown) return frames
    }
    return 0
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

    // Most frames would show the same number, and asking for them takes processor time from the engine.
    let cancel: (() => void) | undefined
    function awaitChange() {
      const frames = glide.framesUntilChange()
      const since = performance.now()
      if (frames === 0) return
      const timer = setTimeout(() => {
        cancel = undefined
        glide.advanceBy(frames)
        setShown(glide.shown)
        awaitChange()
      }, frames * FRAME_MS)
      cancel = () => {
        clearTimeout(timer)
        // Reports may come faster than the number changes.
        glide.advanceBy(Math.min(frames, (performance.now() - since) / FRAME_MS))
      }
    }
    awaitChange()
    return () => cancel?.()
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
