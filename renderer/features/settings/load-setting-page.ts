/*
 * Imports the settings page on first demand and passes its named export on as `default`.
 */
import { createCachedLoader } from '@renderer/utils/cached-loader'

export const loadSettingPage = createCachedLoader(async () => ({
  default: (await import('./setting-page')).SettingPage,
}))
