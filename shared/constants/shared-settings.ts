/** The settings that the main process keeps and pages have a copy of, with their defaults. Each is listed here alone. */
export const SHARED_SETTINGS = {
  trayEnabled: false,
}

export type SharedSettings = typeof SHARED_SETTINGS

export const SHARED_SETTING_NAMES = Object.keys(SHARED_SETTINGS) as (keyof SharedSettings)[]
