import { writeFileSync } from 'node:fs'

/**
 * Out of 1000. The browser gives its pages 300. With less, an engine that is as small as a page stays: the page comes back
 * by itself, and has the work go on.
 */
const ADJUSTMENT = 250

/**
 * When memory runs out, Linux ends this process before a page, if it holds a large model. Its end is told as what it is; the
 * user would only see the window crash, again and again.
 */
export function goBeforePages(): void {
  try {
    writeFileSync('/proc/self/oom_score_adj', String(ADJUSTMENT))
  } catch {
    // Only Linux has it, and a process that was given a higher number keeps it.
  }
}
