import { I18nKey } from '@shared/i18n/keys'
import axe from 'axe-core'
import type { Page } from 'playwright-core'

const KEY = new RegExp(String.raw`(?<![\w./-])(${Object.keys(I18nKey).join('|')})(\.[a-zA-Z]\w*)+|\{\{\w+\}\}`, 'g')

/** What is between two looks without being animated yet, or any more: widgets and toasts that come or go. */
const IN_PASSAGE = `[data-starting-style], [data-ending-style],
  [data-sonner-toast]:is([data-mounted=false], [data-removed=true])`

/**
 * Runs in the page. Takes every animation to its end, and those that start later too, until the answer is called.
 * Waiting for them would not do: a tooltip or a toast can begin to fade at any moment.
 */
function stopMotion(): () => void {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(`*, ::before, ::after {
    transition-duration: 0s !important; transition-delay: 0s !important;
    animation-duration: 0s !important; animation-delay: 0s !important;
  }`)
  document.adoptedStyleSheets.push(sheet)
  const finish = (animation: Animation) => {
    if (animation.effect?.getComputedTiming().endTime !== Infinity) animation.finish()
    return animation
  }
  const { animate } = Element.prototype
  Element.prototype.animate = function (...args) {
    return finish(animate.apply(this, args))
  }
  document.getAnimations().forEach(finish)
  return () => {
    Element.prototype.animate = animate
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((other) => other !== sheet)
  }
}

/** What axe-core calls serious or critical, on the screen at rest: a fade would spoil the contrasts. */
export async function seriousFindings(page: Page, scope = 'html'): Promise<string[]> {
  await page.evaluate(axe.source)
  const resumeMotion = await page.evaluateHandle(stopMotion)
  try {
    await page.locator(IN_PASSAGE).filter({ visible: true }).first().waitFor({ state: 'detached' })
    // The widgets' invisible focus guards only pass the focus on.
    const context = { include: [scope], exclude: ['[data-base-ui-focus-guard]'] }
    const { violations } = await page.evaluate<axe.AxeResults>(`axe.run(${JSON.stringify(context)})`)
    return violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))
  } finally {
    await resumeMotion.evaluate((resume) => resume())
  }
}

/** Translation keys and unfilled placeholders that a reader, or a screen reader, would meet. */
export async function untranslatedTexts(page: Page): Promise<string[]> {
  const spoken = await page.locator('body').ariaSnapshot()
  return `${spoken}\n${await page.locator('body').innerText()}`.match(KEY) ?? []
}

/** Both: what a screen may neither look like nor say. */
export const flawsOf = async (page: Page, scope?: string): Promise<string[]> => [
  ...(await seriousFindings(page, scope)),
  ...(await untranslatedTexts(page)),
]
