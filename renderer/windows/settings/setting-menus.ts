/*
 * Describes the settings tabs, each with a label, an icon and a loader for its panel. A panel's
 * module is imported only when its loader is called, singly or through `loadAllSettingPanels`.
 * That function waits for all loaders to settle, so one failing panel neither rejects the whole
 * nor stops the others.
 */
import { type CachedLoader, createCachedLoader } from '@renderer/router/cached-loader'
import { I18nKey } from '@shared/i18n/keys'
import { SettingTabType } from '@shared/types/enums'
import { Box, CircleHelp, Download, type LucideIcon, Settings } from 'lucide-react'
import type { ComponentType } from 'react'

export interface SettingMenu {
  value: SettingTabType
  /**
   * A translation key, not the text itself.
   */
  label: string
  icon: LucideIcon
  loader: CachedLoader<{ default: ComponentType }>
}

/**
 * Wraps a component as `default`, the shape that the loader type asks for. The `import()` calls
 * stay in the entries with literal paths, which lets a bundler split the panels into chunks.
 */
const panel = (load: () => Promise<ComponentType>) => createCachedLoader(async () => ({ default: await load() }))

/** The tabs of the settings dialog, in their order. */
export const SettingMenus: readonly SettingMenu[] = [
  {
    value: SettingTabType.General,
    label: I18nKey.settings.general.title,
    icon: Settings,
    loader: panel(async () => (await import('./general/setting-general')).SettingGeneral),
  },
  {
    value: SettingTabType.Transcription,
    label: I18nKey.settings.transcription.title,
    icon: Box,
    loader: panel(async () => (await import('./transcription/setting-transcription')).SettingTranscription),
  },
  {
    value: SettingTabType.Downloads,
    label: I18nKey.settings.downloads.title,
    icon: Download,
    loader: panel(async () => (await import('./models/setting-download')).SettingDownload),
  },
  {
    value: SettingTabType.About,
    label: I18nKey.settings.about.title,
    icon: CircleHelp,
    loader: panel(async () => (await import('./about/setting-about')).SettingAbout),
  },
]

/** A panel that fails here is fetched again when its tab is chosen. */
export const loadAllSettingPanels = () => Promise.allSettled(SettingMenus.map(({ loader }) => loader()))
