/*
 * Imports the settings page on demand and hands its component over as `default`.
 */
import { createCachedLoader } from '@renderer/router/cached-loader'

export const loadSettingPage = createCachedLoader(async () => ({
  default: (await import('./setting-page')).SettingPage,
}))
