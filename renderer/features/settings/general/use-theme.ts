import type { SegmentOption } from '@renderer/components/choice/qm-segmented-control'
import { type Theme, useThemeActionsSelector, useThemeDataSelector } from '@renderer/store/theme.store'
import { I18nKey } from '@shared/i18n/keys'
import { Moon, Sun, SunMoon } from 'lucide-react'

const themeOptions: SegmentOption<Theme>[] = [
  { value: 'auto', label: I18nKey.options.theme.auto, icon: SunMoon },
  { value: 'light', label: I18nKey.options.theme.light, icon: Sun },
  { value: 'dark', label: I18nKey.options.theme.dark, icon: Moon },
]

export function useTheme() {
  const { theme } = useThemeDataSelector()
  const { setTheme } = useThemeActionsSelector()
  // The window has its theme even when the main process, which only colours new windows, cannot be told.
  return { themeOptions, theme, onThemeChange: (chosen: Theme) => setTheme(chosen).catch(() => {}) }
}
