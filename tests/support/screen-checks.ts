import { I18nKey } from '@shared/i18n/keys'
import axe from 'axe-core'
import type { Page } from 'playwright-core'

const KEY = new RegExp(String.raw`(?<![\w./-])(${Object.keys(I18nKey).join('|')})(\.[a-zA-Z]\w*)+|\{\{\w+\}\}`, 'g')

/** What axe-core calls serious or critical. Waits for fades to end, which would spoil the contrasts. */
export async function seriousFindings(page: Page, scope = 'html'): Promise<string[]> {
  await page.evaluate(() => {
    const ending = document.getAnimations().filter((one) => one.effect?.getTiming().iterations !== Infinity)
    return Promise.allSettled(ending.map((one) => one.finished)).then(() => {})
  })
  await page.evaluate(axe.source)
  // The widgets' invisible focus guards only pass the focus on.
  const context = { include: [scope], exclude: ['[data-base-ui-focus-guard]'] }
  const { violations } = await page.evaluate<axe.AxeResults>(`axe.run(${JSON.stringify(context)})`)
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))
}

/** Translation keys and unfilled placeholders that a reader, or a screen reader, would meet. */
export async function untranslatedTexts(page: Page): Promise<string[]> {
  const spoken = await page.locator('body').ariaSnapshot()
  return `${spoken}\n${await page.locator('body').innerText()}`.match(KEY) ?? []
}
