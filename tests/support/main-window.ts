import type { TestApp } from './app'

/** Resolves when the loading screen has made way for the page. */
export const shown = (app: TestApp) => app.page.locator('#loading-screen').waitFor({ state: 'hidden' })

export const buttonOf = (app: TestApp) => (name: string | RegExp) => app.page.getByRole('button', { name, exact: true })

/** Opens a page by its name in the navigation. */
export const goTo = (app: TestApp, page: string) =>
  app.page.getByRole('navigation').getByRole('button', { name: page, exact: true }).click()
