/** What the desktop host hands to the bridge script of a page. Page scripts never see it. */
export interface PageShell {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>
  send(channel: string, ...args: unknown[]): void
  /** Answers the function that ends the subscription. */
  on(channel: string, listener: (...args: unknown[]) => void): () => void
  /** Empty for a file that the page made itself. */
  getPathForFile(file: File): Promise<string>
  arch: string
  isAutomation: boolean
}
