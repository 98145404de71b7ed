/*
 * Ties each tab of the settings dialog to its title key, its icon and a loader for its panel. The
 * panels sit behind dynamic imports, so their code is fetched when a loader is called, not when
 * this table is imported. Loading them all at once waits for every loader to settle, so one
 * failure does not cut the others short.
 */
import { type CachedLoader, createCachedLoader } from '@renderer/utils/cached-loader'
import { I18nKey } from '@shared/i18n/keys'
import { SettingTabType } from '@shared/types/enums'
import {
  Bot,
  Box,
  CircleHelp,
  Cpu,
  Download,
  Languages,
  Link,
  type LucideIcon,
  Mic,
  Settings,
  Sparkles,
  Video,
} from 'lucide-react'
import type { ComponentType } from 'react'

export interface SettingMenu {
  /**
   * Must be unique: the dialog finds the active entry by it and uses it as the React key.
   */
  value: SettingTabType
  /**
   * An i18n key, not finished text; the dialog translates it for both the tab and the heading
   * above the panel.
   */
  label: string
  icon: LucideIcon
  /**
   * Read in two ways: getCached() gives a component that is already there, and calling it gives
   * the promise that `lazy` needs.
   */
  loader: CachedLoader<{ default: ComponentType }>
}

/**
 * `lazy` expects a module with a `default`, while the panels are named exports, so the component
 * is wrapped. The import must stay inside the callback, or the panel would be fetched along with
 * the table.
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
    value: SettingTabType.RecordingAndSave,
    label: I18nKey.settings.recordingAndSave.title,
    icon: Video,
    loader: panel(async () => (await import('./recording/setting-recording-and-save')).SettingRecordingAndSave),
  },
  {
    value: SettingTabType.Transcription,
    label: I18nKey.settings.transcription.title,
    icon: Box,
    loader: panel(async () => (await import('./transcription/setting-transcription')).SettingTranscription),
  },
  {
    value: SettingTabType.Dictation,
    label: I18nKey.settings.dictation.title,
    icon: Mic,
    loader: panel(async () => (await import('../dictation/settings/setting-dictation')).SettingDictation),
  },
  {
    value: SettingTabType.LinkTranscription,
    label: I18nKey.settings.linkTranscription.title,
    icon: Link,
    loader: panel(async () => (await import('./link/setting-link-transcription')).SettingLinkTranscription),
  },
  {
    value: SettingTabType.Downloads,
    label: I18nKey.settings.downloads.title,
    icon: Download,
    loader: panel(async () => (await import('./models/setting-download')).SettingDownload),
  },
  {
    value: SettingTabType.AiService,
    label: I18nKey.settings.aiService.title,
    icon: Bot,
    loader: panel(async () => (await import('./ai/setting-ai-service')).SettingAiService),
  },
  {
    value: SettingTabType.AiPrompt,
    label: I18nKey.settings.prompts.title,
    icon: Sparkles,
    loader: panel(async () => (await import('./ai/setting-ai-chat-prompt')).SettingAiChatPrompt),
  },
  {
    value: SettingTabType.Translation,
    label: I18nKey.settings.translation.title,
    icon: Languages,
    loader: panel(async () => (await import('../translation/settings/setting-translation')).SettingTranslation),
  },
  {
    value: SettingTabType.DeviceInfo,
    label: I18nKey.settings.deviceInfo.title,
    icon: Cpu,
    loader: panel(async () => (await import('./about/setting-device-info')).SettingDeviceInfo),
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
