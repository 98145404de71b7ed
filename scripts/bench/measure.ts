// A benchmark is a file "<name>.bench.ts" that measures when it is run, and prints each figure with `report`.

import type { Page } from 'playwright-core'

export function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN
}

export async function millisecondsOf(work: () => unknown): Promise<number> {
  const startedAt = performance.now()
  await work()
  return performance.now() - startedAt
}

/** Ours and the bare equivalent take turns, so that a busy machine slows both alike. Answers the medians. */
export async function sideBySide(rounds: number, ours: () => Promise<number>, bare: () => Promise<number>) {
  const figures = { ours: [] as number[], bare: [] as number[] }
  for (let round = 0; round < rounds; round++) {
    figures.bare.push(await bare())
    figures.ours.push(await ours())
  }
  return { ours: median(figures.ours), bare: median(figures.bare), rounds: figures }
}

/**
 * The longest gap between the ticks of a timer, in milliseconds. It can span several tasks: while the user scrolls,
 * the browser lets timers wait for input and frames.
 */
export async function longestBlockDuring(page: Page, work: () => Promise<unknown>): Promise<number> {
  const watch = await page.evaluateHandle(() => {
    const gaps = { last: performance.now(), longest: 0, timer: 0 }
    gaps.timer = window.setInterval(() => {
      gaps.longest = Math.max(gaps.longest, performance.now() - gaps.last)
      gaps.last = performance.now()
    })
    return gaps
  })
  await work()
  return watch.evaluate(({ timer, longest }) => {
    clearInterval(timer)
    return longest
  })
}

interface TraceEvent {
  pid: number
  tid: number
  /** Microseconds by the clock. */
  dur?: number
  /** Microseconds for which the thread really ran. */
  tdur?: number
  args?: { name?: string }
}

/** In milliseconds, by the clock and in the page's own processor time, which a busy machine stretches far less. */
export async function longestTaskDuring(page: Page, work: () => Promise<unknown>) {
  const browser = page.context().browser()
  if (!browser) throw new Error('Only a page with a browser can be traced')
  await browser.startTracing(page, { categories: ['toplevel'] })
  await work()
  const events: TraceEvent[] = JSON.parse(String(await browser.stopTracing())).traceEvents
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid}:${tid}`
  const pageThreads = new Set(events.filter(({ args }) => args?.name === 'CrRendererMain').map(threadOf))
  const tasks = events.filter((event) => event.dur && pageThreads.has(threadOf(event)))
  const longest = (measure: 'dur' | 'tdur') =>
    (tasks.map((task) => task[measure] ?? 0).sort((a, b) => b - a)[0] ?? Number.NaN) / 1000
  return { clock: longest('dur'), cpu: longest('tdur') }
}

/** Times that were measured in milliseconds. */
export const inSeconds = ({ ours, bare }: { ours: number; bare: number }) => ({
  ours: ours / 1000,
  bare: bare / 1000,
  unit: 's',
})

interface Figure {
  ours: number
  bare?: number
  unit: string
  /** Limits on the figure itself. */
  atMost?: number
  /** Limits on ours divided by bare. */
  ratioAtMost?: number
  ratioAtLeast?: number
}

/** A missed target is said, never failed: timings depend on the machine. */
export function report(name: string, { ours, bare, unit, atMost, ratioAtMost, ratioAtLeast }: Figure): void {
  const amount = (value: number) => `${Number(value.toPrecision(3))} ${unit}`
  const ratio = ours / (bare ?? Number.NaN)
  const target = (text: string, isMet: boolean) => `target ${text}: ${isMet ? 'met' : 'MISSED'}`
  const parts = [
    amount(ours),
    bare !== undefined && `bare ${amount(bare)}${Number.isFinite(ratio) ? `, ${ratio.toFixed(2)}×` : ''}`,
    atMost !== undefined && target(`≤ ${amount(atMost)}`, ours <= atMost),
    ratioAtMost !== undefined && target(`≤ ${ratioAtMost}×`, ratio <= ratioAtMost),
    ratioAtLeast !== undefined && target(`≥ ${ratioAtLeast}×`, ratio >= ratioAtLeast),
  ]
  console.log(`  ${name.padEnd(52)} ${parts.filter(Boolean).join('; ')}`)
}
