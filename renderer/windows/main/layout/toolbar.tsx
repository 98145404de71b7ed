/*
 * Supplies the row of icon buttons in the title bar. The buttons built here draw no dialog
 * themselves: they set a flag in the windows store, and a click on the running tasks emits a
 * global event instead. The theme button is the exception, as it acts at once on the theme store.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { Download } from '@renderer/features/downloads/dialog/download'
import { TaskRunning } from '@renderer/features/tasks/task-running'
import { ANALYTICS_EVENT, trackAnalyticsEvent } from '@renderer/services/analytics'
import { useThemeStore } from '@renderer/store/theme.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { GlobalEvent, TaskRunningAction } from '@renderer/utils/global-event'
import { I18nKey } from '@shared/i18n/keys'
import { Gauge, History, Moon, Sun } from 'lucide-react'

function ThemeToggle() {
  // Selects the finished yes or no instead of the whole store, so that the button is drawn again
  // only when the answer changes.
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

function BenchmarkButton() {
  const { setPerformanceBenchmarkModal } = useWindowActionsSelector()
  return (
    <QmTooltipButton
      size="icon"
      variant="ghost"
      tooltip={I18nKey.performanceBenchmark.modal.title}
      leftSection={<Gauge size={16} />}
      onClick={() => {
        // Counts clicks on this button, not openings of the dialog: setting the flag from
        // elsewhere does not pass here.
        trackAnalyticsEvent(ANALYTICS_EVENT.HOME_HEADER_PERFORMANCE_BENCHMARK_CLICK)
        setPerformanceBenchmarkModal(true)
      }}
    />
  )
}

function DictationHistoryButton() {
  const { setDictationHistoryModal } = useWindowActionsSelector()
  return (
    <QmTooltipButton
      size="icon"
      variant="ghost"
      tooltip={I18nKey.dictation.history.title}
      leftSection={<History size={16} />}
      onClick={() => setDictationHistoryModal(true)}
    />
  )
}

/**
 * The header around the toolbar is marked `data-dragable`, so the toolbar carries the opposite
 * mark for its buttons. The class names size the direct children and the icons from here. That CSS
 * outranks the size attributes of an icon: one asked for at 16 is drawn at 1.125rem, which is 18
 * pixels at the usual root size.
 */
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
      <DictationHistoryButton />
      <BenchmarkButton />
      <ThemeToggle />
    </div>
  )
}
