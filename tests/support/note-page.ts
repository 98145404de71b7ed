/*
 * Drives the notes page through Playwright locators, which are looked up anew at each use and so
 * survive a redraw. Rows, fields and the current row are sought inside the transcript region, list
 * entries and buttons in the whole page. Call `open` first, as the transcript belongs to an opened
 * note.
 */
import type { TestApp } from './app'

/** The notes page, by the names that a screen reader would say. Rows count from 1. */
export class NotePage {
  constructor(private readonly app: TestApp) {}

  get transcript() {
    return this.app.page.getByRole('region', { name: 'Transcript', exact: true })
  }

  get currentRow() {
    return this.transcript.locator('[data-highlight-row=true]')
  }

  row(number: number) {
    // Exact, or row 1 would also match "Row 10".
    return this.transcript.getByRole('group', { name: `Row ${number}`, exact: true })
  }

  field(number: number) {
    return this.transcript.getByRole('textbox', { name: `Text of row ${number}`, exact: true })
  }

  button(name: string | RegExp) {
    return this.app.page.getByRole('button', { name, exact: true })
  }

  listEntry(name: string) {
    // Matches part of the text in any case, so `open` needs a name that fits one entry only.
    return this.app.page.locator('[data-note-id]', { hasText: name })
  }

  /** Of the rows that are built. */
  texts(): Promise<string[]> {
    // Does not wait: with no rows yet, the answer is an empty list.
    return this.transcript.locator('[data-float-menu-type=transcription]').allTextContents()
  }

  async open(name: string): Promise<void> {
    await this.app.page
      .getByRole('navigation')
      .getByRole('button', { name: /^Notes?$/ })
      .click()
    await this.listEntry(name).click()
    await this.app.page.getByRole('heading', { name }).waitFor()
    await this.transcript.getByRole('group').first().waitFor()
  }

  async setEditing(isEditing: boolean): Promise<void> {
    // Finds the button only in the opposite state, so asking for the present mode waits in vain.
    await this.app.page.getByRole('button', { name: 'Edit', exact: true, pressed: !isEditing }).click()
    await this.transcript
      .getByRole('textbox')
      .first()
      .waitFor({ state: isEditing ? 'visible' : 'detached' })
  }

  /** Opens the search bar and fills it. */
  async search(keyword: string, replacement = ''): Promise<void> {
    await this.button('Search and replace').click()
    const bar = this.app.page.getByRole('dialog', { name: 'Search and replace' })
    await bar.getByRole('textbox', { name: 'Search' }).fill(keyword)
    await bar.getByRole('textbox', { name: 'Replace' }).fill(replacement)
    // The counter must stand at the first match, as in "1/3"; "0/0" does not pass.
    await bar.getByText(/^1\/\d+$/).waitFor()
  }
}
