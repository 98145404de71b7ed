import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useThemeStore } from '@renderer/store/theme.store'
import { GlobalEvent, TaskRunningAction } from '@renderer/utils/global-event'
import { Download } from '@renderer/windows/downloads/dialog/download'
import { TaskRunning } from '@renderer/windows/tasks/task-running'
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
      className="flex items-center gap-0.5 text-secondary-foreground *:size-8 [&_.lucide]:size-4.5"
    >
      <TaskRunning onClick={() => GlobalEvent.instance.emit(TaskRunningAction.SHOW_TASK_MODAL)} />
      <Download />
      <ThemeToggle />
    </div>
  )
}
