import type { PageConfig } from '@shared/types/config'

/** The main process's record, as it was when this window started. Unset until `initConfig` has finished. */
export let CONFIG: PageConfig

export async function initConfig(): Promise<PageConfig> {
  CONFIG ??= await (window.earlyConfig ?? window.api.config())
  return CONFIG
}
