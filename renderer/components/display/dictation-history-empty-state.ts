import { I18nKey } from '@shared/i18n/keys'
import { SettingTabType } from '@shared/types/enums'

/** The keys for a `DialogEmptyState`, and the settings tab that its button opens. */
export function getDictationHistoryEmptyStateSemantics(isSearching: boolean) {
  const { title, description, action, searchTitle, searchDescription } = I18nKey.dictation.history.emptyState
  if (isSearching) return { title: searchTitle, description: searchDescription }
  return { title, description, action, settingsTab: SettingTabType.Dictation }
}
