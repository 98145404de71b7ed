import { writeFileSync } from 'node:fs'

/**
 * Out of 1000. The browser gives its pages 300. With no more than that, a small engine would stay, and so would one that is
 * still loading its model: the page comes back, has the work go on, and is ended again.
 */
const ADJUSTMENT = 350

/**
 * When memory runs out, Linux ends this process before a page. Its end is told as what it is; the user would only see the
 * window crash, again and again.
 */
export function goBeforePages(): void {
  try {
    writeFileSync('/proc/self/oom_score_adj', String(ADJUSTMENT))
  } catch {
    // Only Linux has it, and a process that was given a higher number keeps it.
  }
}
