import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useThemeStore } from '@renderer/store/theme.store'
import { I18nKey } from '@shared/i18n/keys'
import { Moon, Sun } from 'lucide-react'

function ThemeToggle() {
  const isDark = useThemeStore((store) => store.actions.getEffectiveTheme() === 'dark')
  const toggleTheme = useThemeStore((store) => store.actions.toggleTheme)
  return (
    <QmTooltipButton
      size="icon"
      variant="ghost"
      tooltip={I18nKey.app.colorScheme}
      aria-pressed={isDark}
      leftSection={isDark ? <Moon size={16} /> : <Sun size={16} />}
      onClick={toggleTheme}
    />
  )
}

export function Toolbar() {
  const t = useI18n()
  return (
    <div
      role="toolbar"
      aria-label={t(I18nKey.home.header.toolbar)}
      data-no-dragable
      className="flex items-center gap-1"
    >
      <ThemeToggle />
    </div>
  )
}
