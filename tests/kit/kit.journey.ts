/*
 * Works the kit's controls in a real browser by keyboard and pointer, and checks focus, names,
 * contrast, sizes and scrolling. One served kit lasts for the whole run, while each test opens a
 * page of its own. `open` sets the shared `page` and `pageErrors`, which the helpers and the
 * closing hook read, so it has to come first in a test. Key presses go to whatever has the focus,
 * so the steps within a test build on one another.
 */
import type { Locator, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { seriousFindings } from '../support/screen-checks'
import { startKit } from './kit-page'

let kit: Awaited<ReturnType<typeof startKit>>
let page: Page
let pageErrors: Error[]

beforeAll(async () => {
  kit = await startKit()
})
afterAll(() => kit.stop())
// An error thrown in the page fails the test even if its own checks passed.
afterEach(async () => {
  await page.close()
  expect(pageErrors).toEqual([])
})

/**
 * Asks for reduced motion and starts a new list of errors. The width can be set because some tests
 * need a narrow window.
 */
async function open(query = '', width = 1400) {
  page = await kit.open(query, { reducedMotion: 'reduce', viewport: { width, height: 900 } })
  pageErrors = []
  page.on('pageerror', (error) => pageErrors.push(error))
}

/**
 * Without a label, an element of that role matches whatever its name. The locator is evaluated on
 * use, so it may describe an overlay that is not open yet.
 */
const role = (name: Parameters<Page['getByRole']>[0], label?: string) =>
  page.getByRole(name, { name: label, exact: true }).first()
/**
 * Polls, since the focus may move a moment after the key press that causes it.
 */
const expectFocusOn = (target: Locator) =>
  expect.poll(() => target.evaluate((element) => element === document.activeElement)).toBe(true)
const expectAnswer = (answer: string) => expect.poll(() => page.locator('output').textContent()).toBe(answer)
const expectGone = (target: Locator) => target.waitFor({ state: 'hidden' })

async function press(...keys: string[]) {
  for (const key of keys) await page.keyboard.press(key)
}

test.each(['light', 'dark'])(
  'every control and overlay has its name, state and contrast in the %s theme',
  async (theme) => {
    await open(`theme=${theme}`)
    expect(await seriousFindings(page)).toEqual([])
    // Each control is paired with the role of what it opens.
    const overlays = [
      [role('combobox', 'Model'), 'listbox'],
      [role('combobox', 'Language'), 'dialog'],
      [role('button', 'More'), 'menu'],
      [role('button', 'Modal'), 'dialog'],
      [role('button', 'Question'), 'alertdialog'],
      [role('button', 'Line'), 'alertdialog'],
      [role('button', 'Schema form'), 'dialog'],
    ] as const
    for (const [trigger, overlay] of overlays) {
      await trigger.press('Enter')
      // The focus has to move into the overlay; otherwise a keyboard user would be left behind it.
      await expect.poll(() => role(overlay).evaluate((element) => element.contains(document.activeElement))).toBe(true)
      expect(await seriousFindings(page, `[role=${overlay}]`)).toEqual([])
      await press('Escape')
      await expectGone(role(overlay))
      // After Escape the focus must be back on the control that opened the overlay.
      await expectFocusOn(trigger)
    }
  },
)

test('the keyboard alone works the pickers, choices and menus', async () => {
  await open()
  await role('combobox', 'Model').press('Enter')
  await expectFocusOn(page.getByRole('option', { name: 'Base' }))
  await press('End')
  await expectFocusOn(role('option', 'Large'))
  await press('Enter')
  await expect.poll(() => role('combobox', 'Model').textContent()).toBe('Large')

  await role('combobox', 'Language').press('Enter')
  await expectFocusOn(role('combobox', 'Search options'))
  await page.keyboard.type('EN')
  // The search ignores case and looks inside words: "EN" finds English and also Fr-en-ch.
  expect(await page.getByRole('option').allTextContents()).toEqual(['English', 'French'])
  await press('ArrowDown', 'Enter')
  await expectFocusOn(role('combobox', 'Language'))
  expect(await role('combobox', 'Language').textContent()).toBe('French')

  // From here Tab walks on from the language picker, so the order of the controls on the page is
  // part of what is checked.
  await press('Tab', 'ArrowRight')
  expect(await role('radio', 'Dark').isChecked()).toBe(true)
  await press('Tab', 'Space')
  expect(await role('switch', 'Tell speakers apart').isChecked()).toBe(false)
  await press('Tab', 'Tab', 'ArrowRight')
  await role('tooltip', '0.55').waitFor()

  await role('button', 'More').press('Enter')
  await expectFocusOn(role('menuitem', 'Rename'))
  await press('End')
  await expectFocusOn(role('menuitem', 'Delete'))
  await press('Enter')
  await expectAnswer('delete')
})

test('a button shows its tooltip to the keyboard, reports its outcome and keeps the focus through its work', async () => {
  await open()
  await role('button', 'Delete').press('Tab')
  // The tip must let the pointer through, or it would block what lies beneath it.
  expect(await role('tooltip', 'Copy').evaluate((tip) => getComputedStyle(tip).pointerEvents)).toBe('none')
  await press('Enter')
  await page.getByRole('alert').getByText('Operation successful').waitFor()
  // The button must not lose the focus while it works and reports.
  await expectFocusOn(role('button', 'Copy'))
})

test('a modal fits its content, ignores presses outside and outlives a question asked above it', async () => {
  await open()
  await role('button', 'Modal').click()
  const body = page.getByTestId('qm-modal-scroll-area')
  // With little content the body stays low; it must not take its greatest height at once.
  expect((await body.boundingBox())!.height).toBeLessThan(200)
  await role('dialog').getByRole('button', { name: 'More' }).click()
  // With more content it grows to 65 % of the window's height, here 585 px, and no further.
  await expect.poll(async () => (await body.boundingBox())!.height).toBe(900 * 0.65)
  // A press at the left edge, outside the modal. The next step needs the modal to be still open.
  await page.mouse.click(5, 500)

  await role('button', 'Confirm').press('Enter')
  // The question starts on its cancel button, so a hasty Enter does not confirm.
  await expectFocusOn(page.getByTestId('global-alert-dialog-cancel-button'))
  await press('Escape')
  await expectGone(role('alertdialog'))
  await expectFocusOn(role('button', 'Confirm'))
  // Closing the question must not lift the block on dragging while the modal beneath is open.
  expect(await page.locator('body').getAttribute('data-disable-drag')).toBe('true')

  // The focus is back on Confirm, so Enter asks again. This time the answer is yes, which closes
  // the modal too.
  await press('Enter')
  await page.getByTestId('global-alert-dialog-confirm-button').click()
  await expectGone(page.getByTestId('qm-modal-content'))
  await expect.poll(() => page.locator('body').getAttribute('data-disable-drag')).toBeNull()
})

test('the pointer drags a slider and opens a context menu; toasts are as wide as their text allows', async () => {
  await open()
  await role('slider', 'Speech threshold').locator('..').hover()
  await page.mouse.down()
  // Ends far to the right of the slider, which has to stop at its greatest value, 1.
  await page.mouse.move(1390, 400, { steps: 4 })
  await role('tooltip', '1').waitFor()
  await page.mouse.up()
  await expectGone(role('tooltip', '1'))

  await page.locator('output').click({ button: 'right' })
  await role('menuitem', 'Clear').click()
  await expectAnswer('cleared')

  await role('button', 'HUD').click()
  const hud = (await page.locator('.qm-native-hud').boundingBox())!
  expect(hud.height).toBeLessThan(45)
  expect(hud.width).toBeLessThan(360)
  // A precision of -1 allows less than 5 px from 700, the middle of the 1400 px window.
  expect(hud.x + hud.width / 2).toBeCloseTo(700, -1)
  await role('button', 'Toasts').click()
  expect((await page.locator('.qm-native-toast[data-front=true]').boundingBox())!.width).toBe(420)
})

// The least width of the main window at 125 % and at 200 %.
test.each([
  ['light', 640],
  ['dark', 400],
])('toasts are centred, legible and reached by keyboard in the %s theme at %i px', async (theme, width) => {
  await open(`theme=${theme}`, width)
  await role('button', 'HUD').press('Enter')
  await role('button', 'Toasts').press('Enter')
  const front = page.locator('[data-sonner-toast][data-front=true]')
  // The HUD and the toasts are separate stacks, so there is a front one in each.
  await expect.poll(() => front.count()).toBe(2)
  for (const toast of await front.all()) {
    // Measures a toast only once it is fully opaque.
    await expect.poll(() => toast.evaluate((element) => getComputedStyle(element).opacity)).toBe('1')
    const box = (await toast.boundingBox())!
    expect(box.x).toBeGreaterThanOrEqual(16)
    expect(box.x + box.width / 2).toBeCloseTo(width / 2, 0)
  }
  const [card, hud] = await Promise.all([front.first().boundingBox(), front.last().boundingBox()])
  // The card has to begin below the HUD, so that neither covers the other.
  expect(card!.y).toBeGreaterThan(hud!.y + hud!.height)
  expect(await seriousFindings(page, '[data-sonner-toaster]')).toEqual([])

  await role('button', 'Retry').press('Tab')
  const behind = page.locator('.qm-native-toast[data-front=false]')
  // Tab leads from the front toast to the one behind it, which must unfold to be read.
  await expectFocusOn(behind)
  await expect.poll(() => behind.getAttribute('data-expanded')).toBe('true')
  await press('Shift+Tab', 'Enter')
  await expectAnswer('retry')
  const origin = role('button', 'Toasts')
  // Once Retry has been used, the focus returns to the button it came from before the toasts.
  await expectFocusOn(origin)

  // Tab leads on past the last toast, not back to where the focus came from.
  await role('button', 'Retry').waitFor({ state: 'detached' })
  await page.locator('.qm-native-toast').getByRole('button').press('Tab')
  // Counts a focused toast or a focused origin button; zero means that the focus has moved on from
  // both.
  expect(
    await page
      .locator('.qm-native-toast:focus-within')
      .or(origin.and(page.locator(':focus')))
      .count(),
  ).toBe(0)
})

test('nothing sticks out of a narrow window in German', async () => {
  await open('language=de', 400)
  // The scroll width exceeds the window's 400 px as soon as anything sticks out.
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(400)
})

test('text is measured as the window breaks it', async () => {
  await open()
  // Covers an empty text, runs of spaces with a line break, Japanese without spaces, and one word
  // wider than the line.
  const texts = [
    '',
    'The quick   brown fox jumps\nover the lazy dog. '.repeat(3),
    '文字起こしも削除されます。「メディア」はそのまま残ります。'.repeat(3),
    'W'.repeat(60),
  ]
  const heights = await page.evaluate((samples) => {
    const font = window.textTools.buildFontString({ fontSize: 14 })
    return samples.map((text) => {
      // The browser's own paragraph is the yardstick, so its width and line height must equal
      // those passed to `measureText`.
      const block = document.body.appendChild(document.createElement('p'))
      block.style.cssText = 'width: 230px; line-height: 20px; overflow-wrap: break-word'
      block.textContent = text
      return { drawn: block.offsetHeight, measured: window.textTools.measureText(text, font, 230, 20).height }
    })
  }, texts)
  expect(heights.map(({ measured }) => measured)).toEqual(heights.map(({ drawn }) => drawn))
})

test('a list of 100,000 rows opens where asked, jumps, and follows its end only while it is there', async () => {
  await open('list')
  async function expectInView(row: number) {
    // A row that is not in the document counts as -1, which is 451 away from 450 and fails.
    // Passing means a top edge between 0 and 900, the height of the window.
    const top = async () => (await page.getByText(`Row ${row}`, { exact: true }).boundingBox())?.y ?? -1
    await expect.poll(async () => Math.abs((await top()) - 450)).toBeLessThan(450)
  }
  await expectInView(50_000)
  // Few rows may exist in the document at a time, however long the list is.
  expect(await page.locator('[data-index]').count()).toBeLessThan(60)

  // Adds a row while the list is far from its end, where it must not follow. That row is number
  // 100,000, the target of the later jump.
  await page.evaluate(() => window.longList.append())
  await page.evaluate(() => window.longList.jumpTo(7))
  await expectInView(7)

  await page.evaluate(() => window.longList.jumpTo(100_000))
  await page.locator('main[data-following=true]').waitFor()
  // Rows come faster than the list glides to them.
  await page.evaluate(async () => {
    // One row for each frame, 20 in all, which makes 100,020 the last.
    for (let row = 0; row < 20; row++) {
      window.longList.append()
      await new Promise(requestAnimationFrame)
    }
  })
  await expectInView(100_020)

  // The content shrinks, which pulls the offset up, and grows again before the page hears of the move.
  const scroller = page.locator('[data-virtuoso-scroller]')
  const distanceToEnd = () => scroller.evaluate((box) => box.scrollHeight - box.scrollTop - box.clientHeight)
  await expect.poll(distanceToEnd).toBeLessThan(5)
  // Reading the box forces a layout while the row is 1 px high, so the browser pulls the offset up
  // at once. Growing to 400 px then leaves the end out of reach unless the list follows again.
  await scroller.evaluate((box) => {
    const { style } = box.querySelector<HTMLElement>('[data-index="100020"]')!
    style.height = '1px'
    style.overflow = 'hidden'
    box.getBoundingClientRect()
    style.height = '400px'
  })
  await expect.poll(distanceToEnd).toBeLessThan(5)
  await page.evaluate(() => window.longList.append())
  await expectInView(100_021)

  // The wheel acts on what is under the pointer, so the pointer goes over the list first. Each
  // poll scrolls up again until the list stops following.
  await page.mouse.move(700, 450)
  await expect
    .poll(() => page.mouse.wheel(0, -600).then(() => page.locator('main').getAttribute('data-following')))
    .toBe('false')
})
