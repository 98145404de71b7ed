// A list of 100,000 rows of uneven height in a real browser: no task may block the page for more than 50 ms.
import { startKit } from '../../tests/kit/kit-page'
import { longestBlockDuring, report } from './measure'

const kit = await startKit()
const page = await kit.open('list')
// Nothing is measured before this row shows, which keeps the loading of the page out of the
// figures.
await page.getByText('Row 50000', { exact: true }).waitFor()

async function measure(name: string, steps: number, pauseMs: number, step: (index: number) => Promise<unknown>) {
  const longest = await longestBlockDuring(page, async () => {
    for (let index = 0; index < steps; index++) {
      await step(index)
      await page.waitForTimeout(pauseMs)
    }
  })
  report(`${name}: longest block`, { ours: longest, unit: 'ms', atMost: 50 })
}

const jumpTo = (row: number) => page.evaluate((index) => window.longList.jumpTo(index), row)

try {
  // The wheel acts where the pointer is, so it has to be moved first.
  await page.mouse.move(700, 450)
  // Sixty turns down and sixty up, 24,000 pixels each way.
  await measure('100,000 rows, scrolling', 120, 16, (index) => page.mouse.wheel(0, index < 60 ? 400 : -400))
  // Jumps far apart: rows 0, 37,813, 75,626, then 13,439.
  await measure('100,000 rows, jumping', 15, 250, (index) => jumpTo((index * 37_813) % 100_000))
  await jumpTo(99_999)
  await page.locator('main[data-following=true]').waitFor()
  await measure('100,000 rows, following the newest', 30, 150, () => page.evaluate(() => window.longList.append()))
  // Thirty rows after 99,999 end at 100,029; seeing it shows that the list did follow.
  await page.getByText('Row 100029', { exact: true }).waitFor()
} finally {
  await kit.stop()
}
