interface Window {
  /** Set by each page before any other script runs: "main", "caption", "dictation" or "global-realtime". */
  _CUSTOM_WINDOW_NAME?: string
  /** The configuration as the main page's markup asked for it. */
  earlyConfig?: Promise<import('@shared/types/config').PageConfig>
  /** Drives the loading screen; only the main page has one. */
  loadingAPI?: { showProgressContainer(): void; updateProgress(percent: number): void; hideLoadingScreen(): void }
  /** Only in automation mode. */
  __E2E_IMPORT__?: (key: string) => Promise<unknown>
}
