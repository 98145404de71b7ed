import type { AppConfig } from '@shared/types/config'

/** The main process's record, as it was when this window started. Unset until `initConfig` has finished. */
export let CONFIG: AppConfig

export async function initConfig(): Promise<AppConfig> {
  CONFIG ??= await (window.earlyConfig ?? window.api.config())
  return CONFIG
}
