import type { LightMedia, Media } from '@shared/types/records'
import type { TestApp } from './app'

/** The batch dialog and the task centre, as their user works them. */
export class BatchScreens {
  constructor(private readonly app: TestApp) {}

  get dialog() {
    return this.app.page.getByTestId('batch-transcribe-modal')
  }

  get taskCentre() {
    return this.app.page.getByTestId('task-center')
  }

  notice(text: string) {
    return this.app.page.locator('[data-sonner-toast]').filter({ hasText: text }).first()
  }

  row(name: string) {
    return this.taskCentre.getByTestId('task-row').filter({ hasText: name })
  }

  async drop(paths: string[]): Promise<void> {
    const zone = this.app.page.getByTestId('home-dropzone')
    // Waits until the loading screen no longer covers it.
    await zone.hover()
    await this.app.dropFiles(zone, paths)
    await this.dialog.waitFor()
  }

  /** Completes when the task centre has taken the dialog's place. */
  async start(): Promise<void> {
    // Looking for a role among hundreds of rows would itself hold the page up.
    await this.dialog.locator('button', { hasText: 'Start transcribing' }).press('Enter')
    await this.taskCentre.waitFor()
    await this.dialog.waitFor({ state: 'detached' })
  }

  async stop(name: string): Promise<void> {
    await this.row(name).getByRole('button', { name: 'Stop' }).press('Enter')
    await this.confirm()
    await this.row(name).waitFor({ state: 'detached' })
  }

  /** Completes when the question has gone, and has handed the focus back. */
  async confirm(): Promise<void> {
    const button = this.app.page.getByTestId('global-alert-dialog-confirm-button')
    await button.press('Enter')
    await button.waitFor({ state: 'detached' })
  }

  /** Waits until the task centre is empty, and closes it. */
  async finish(): Promise<void> {
    await this.taskCentre.getByText('Nothing is running').waitFor({ timeout: 0 })
    await this.taskCentre.getByRole('button', { name: 'Close' }).press('Enter')
    await this.taskCentre.waitFor({ state: 'detached' })
  }

  async note(name: string): Promise<Media | undefined> {
    const listed = (await this.app.database<LightMedia[]>('media.getAllLight')).find((note) => note.name === name)
    return listed && this.app.database<Media>('media.getOne', listed.id)
  }
}
