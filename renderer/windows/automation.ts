/** Gives a test harness its way in, in automation mode only. */
export function registerE2EImporter(): void {
  if (!window.__QM_E2E__) return
  window.__E2E_IMPORT__ ??= async (key) => (await import('./automation-modules')).importForAutomation(key)
}
