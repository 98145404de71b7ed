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
  return { ours: median(figures.ours), bare: median(figures.bare) }
}

/** In milliseconds. The browser reports only tasks above 50, so the gaps between the ticks of a timer are measured. */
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
  /** Microseconds for which the thread really ran. */
  tdur?: number
  args?: { name?: string }
}

/** In milliseconds of the page's own processor time, which a busy machine stretches far less than the clock's. */
export async function costliestTaskDuring(page: Page, work: () => Promise<unknown>): Promise<number> {
  const browser = page.context().browser()
  if (!browser) throw new Error('Only a page with a browser can be traced')
  await browser.startTracing(page, { categories: ['toplevel'] })
  await work()
  const events: TraceEvent[] = JSON.parse(String(await browser.stopTracing())).traceEvents
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid}:${tid}`
  const pageThreads = new Set(events.filter(({ args }) => args?.name === 'CrRendererMain').map(threadOf))
  const costs = events.flatMap((event) => (event.tdur && pageThreads.has(threadOf(event)) ? event.tdur / 1000 : []))
  return costs.sort((a, b) => b - a)[0] ?? Number.NaN
}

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
