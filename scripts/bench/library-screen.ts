/*
 * Drives the real application through its window and measures two things in each filled space: how
 * long it takes to open, and how long the search box takes to answer a key. The caller fills the
 * spaces and gives a hook that puts the database in place. The clocks run inside the page, so the
 * round trips of Playwright don't count. The order matters: the rounds of switching end with the
 * measured space open, and its notes are then the ones searched.
 */
import type { Page } from 'playwright-core'
import { startApp } from '../../tests/support/app'
import { longestTaskDuring, median, report } from './measure'

export interface FilledSpace {
  id: number
  notes: number
  /** Of its newest note. */
  firstName: string
}

/** From the click to the frame that shows the space's notes. */
export function timeSwitch(page: Page, { id, firstName }: Omit<FilledSpace, 'notes'>): Promise<number> {
  return page
    .getByTestId(`workspace-selector-select-button-${id}`)
    .evaluate(async (button: HTMLButtonElement, name) => {
      // Until the last change is over, in which a full folder is let go, the button takes no click.
      while (button.ariaDisabled === 'true') await new Promise(requestAnimationFrame)
      const startedAt = performance.now()
      button.click()
      // `querySelector` gives the first note in the document, so `firstName` has to belong to the
      // note shown on top.
      while (!document.querySelector('[data-note-id]')?.textContent?.includes(name))
        await new Promise(requestAnimationFrame)
      // A frame callback runs before its frame is painted, so the timer lets the paint go by
      // before the clock is read.
      await new Promise((resolve) => setTimeout(resolve))
      return performance.now() - startedAt
    }, firstName)
}

/** From each key to the end of the frame that follows it. */
async function timeKeystrokes(page: Page, keys: string[]): Promise<number[]> {
  const box = page.getByRole('textbox', { name: 'Search', exact: true })
  // The handle keeps the array in the page, where the listeners go on filling it; a plain
  // `evaluate` would return a copy while it is still empty.
  const times = await box.evaluateHandle((input) => {
    const found: number[] = []
    input.addEventListener('keydown', () => {
      const startedAt = performance.now()
      input.addEventListener(
        'input',
        () => requestAnimationFrame(() => setTimeout(() => found.push(performance.now() - startedAt))),
        { once: true },
      )
    })
    return found
  })
  for (const key of keys) {
    await box.press(key)
    await page.waitForTimeout(150)
  }
  // Only a key that changes the text yields a time. Six characters and six deletions make twelve,
  // and leave the box as it was for the next search.
  await page.waitForFunction(({ found, count }) => found.length === count, { found: times, count: keys.length })
  return times.jsonValue()
}

/** The note list in the real application. `prepare` puts the filled database into its data folder. */
export async function measureLibraryScreen(
  spaces: readonly FilledSpace[],
  smallSpace: FilledSpace,
  prepare: (userData: string) => unknown,
) {
  const app = await startApp({ prepare })
  const { page } = app
  try {
    await page
      .getByRole('navigation')
      .getByRole('button', { name: /^Notes?$/ })
      .click()
    for (const space of spaces) {
      // A space of exactly 10,000 notes is not large, so it has to open within 500 ms.
      const isLarge = space.notes > 10_000
      await page.getByTestId('workspace-selector-open-button').click()
      const switches = []
      for (let round = 0; round < 3; round++) {
        // Leaves the measured space, so that the next click is a real change. This time is
        // dropped.
        await timeSwitch(page, smallSpace)
        await page.waitForTimeout(500)
        switches.push(await timeSwitch(page, space))
      }
      report(`open a space of ${space.notes} notes`, {
        ours: median(switches),
        unit: 'ms',
        atMost: isLarge ? undefined : 500,
      })
      await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
      await page.getByRole('dialog').waitFor({ state: 'detached' })

      const typed = [...'k 7319']
      const search = () => timeKeystrokes(page, [...typed, ...typed.map(() => 'Backspace')])
      const times = await search()
      const limit = { unit: 'ms', atMost: isLarge ? 200 : 50 }
      report(`search keystroke in ${space.notes} notes: median`, { ours: median(times), ...limit })
      report(`search keystroke in ${space.notes} notes: slowest`, { ours: Math.max(...times), ...limit })
      const { cpu: cost } = await longestTaskDuring(page, search)
      report(`search in ${space.notes} notes: costliest task, CPU`, { ours: cost, ...limit })
    }
  } finally {
    await app.dispose()
  }
}
