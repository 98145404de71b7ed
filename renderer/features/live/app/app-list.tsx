/*
 * Shows the screens and programs that can be captured and lets the user select one. The list, the
 * selection and the loading marks come from the live app store; a click on an entry writes the
 * selection back there, and the footer's start button depends on it. The list is read anew when
 * the main window has focus. If there is nothing to choose, a hint with its own refresh button
 * takes the place of the sections.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { Skeleton } from '@renderer/components/display/skeleton'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { isSourceListEmpty, useRealtimeAppActions, useRealtimeAppData } from '@renderer/store/live/app.store'
import type { RecordableWindow } from '@renderer/store/recording/recordable-windows'
import { cn } from '@renderer/utils/cn'
import { useListenWindowFocus } from '@renderer/utils/use-listen-window-focus'
import { I18nKey } from '@shared/i18n/keys'
import { AppWindow, Check, Monitor } from 'lucide-react'
import { useEffect } from 'react'
import { RealtimeOnboardingHint } from '../dialog/onboarding-hint'

const { group, selectApp, selectAppTip, everything, playingHint } = I18nKey.realtimeApp
/**
 * Shared by both hints, the one for an empty list and the one above a list with nothing selected,
 * so their wording can't drift apart.
 */
const HINT = { icon: <AppWindow size={18} />, description: selectApp, detail: selectAppTip }
/**
 * Serves only as React keys for the skeletons: three fill one row of the wide grid, while the
 * two-column grid puts the third on a second row.
 */
const PLACEHOLDERS = [0, 1, 2]

function SourceEntry({ source, isSelected }: { source: RecordableWindow; isSelected: boolean }) {
  const t = useI18n()
  const { setSelectedWindow } = useRealtimeAppActions()
  // Both flags are needed for the translated name: a window filmed by the desktop keeps its own
  // name, and so does a screen that is not filmed by it.
  const name = source.isFilmedByDesktop && source.isScreen ? t(everything) : source.name
  const Icon = source.isScreen ? Monitor : AppWindow
  return (
    <button
      type="button"
      aria-label={name}
      aria-pressed={isSelected}
      onClick={() => setSelectedWindow(source)}
      className={cn(
        'qm-motion-highlight flex min-w-0 flex-col overflow-hidden rounded-xl border bg-card text-left',
        isSelected ? 'border-primary ring-1 ring-primary' : 'hover:border-primary/50',
      )}
    >
      <img src={source.img} alt="" draggable={false} className="aspect-video w-full bg-muted object-cover" />
      <span className={cn('flex w-full items-center gap-2 px-3 py-2', isSelected && 'bg-primary/10 text-primary')}>
        {source.appIcon ? (
          <img src={source.appIcon} alt="" draggable={false} className="size-4 shrink-0" />
        ) : (
          <Icon size={16} className="shrink-0 text-muted-foreground" />
        )}
        <span className="flex min-w-0 flex-1">
          <TruncatedTooltipText text={name} />
        </span>
        {isSelected && <Check size={16} className="shrink-0" />}
      </span>
    </button>
  )
}

const AppListSkeleton = () => (
  <div aria-hidden className="space-y-2">
    <Skeleton className="h-25 w-full" />
    <Skeleton className="h-3.5 w-3/4" />
    <Skeleton className="h-3.5 w-1/2" />
  </div>
)

/**
 * title is a translation key. While the list spins, the count gives way to a spinner, since it may
 * be about to change. Skeletons come after the entries already there and don't replace them.
 */
function Section({ title, sources }: { title: string; sources: RecordableWindow[] }) {
  const t = useI18n()
  const { selectedWindow, isLoading } = useRealtimeAppData()
  return (
    <section aria-busy={isLoading.spin}>
      <h3 className="mb-2 flex items-center gap-2 font-medium">
        {t(title)}
        {isLoading.spin ? (
          <LoadingSpinner />
        ) : (
          <span className="text-muted-foreground tabular-nums">{sources.length}</span>
        )}
      </h3>
      <div className="grid grid-cols-2 gap-3 sm:grid-cols-3">
        {sources.map((source) => (
          <SourceEntry key={source.id} source={source} isSelected={source.id === selectedWindow?.id} />
        ))}
        {isLoading.skeleton && PLACEHOLDERS.map((at) => <AppListSkeleton key={at} />)}
      </div>
    </section>
  )
}

/** Chooses the program or screen to listen to. */
export function RealtimeAppList() {
  const { windowList, selectedWindow, isLoading } = useRealtimeAppData()
  const { refreshWindowsList } = useRealtimeAppActions()
  const { mainIsFocus } = useListenWindowFocus()
  const t = useI18n()
  /** A Wayland desktop tells of no windows, but the sound server knows who plays. */
  const isHeardOnly = windowList.some(({ isFilmedByDesktop }) => isFilmedByDesktop)
  // Runs on mount if the window has focus, and again each time focus comes back, so programs
  // opened in between turn up. Losing focus does nothing. refreshWindowsList is a dependency, so
  // it has to keep its identity between renders, or each render would read the list again.
  useEffect(() => {
    if (mainIsFocus) void refreshWindowsList()
  }, [mainIsFocus, refreshWindowsList])

  // The footer asks the same question with the same values and then drops its own refresh button,
  // so exactly one is on offer. Change both places together.
  if (isSourceListEmpty({ windowList, isLoading })) {
    return (
      <RealtimeOnboardingHint
        {...HINT}
        variant="center"
        className="min-h-[47vh] flex-1"
        data-testid="home-realtime-app-empty-state"
        actions={
          <QmButton
            size="md"
            variant="outline"
            label={I18nKey.common.refreshList}
            data-testid="home-realtime-app-empty-refresh-button"
            onClick={refreshWindowsList}
          />
        }
      />
    )
  }
  // The sections filter by separate flags, so a source with neither isScreen nor isApp appears in
  // no section. The hint stays above the list until something is selected.
  return (
    <ScrollArea className="min-h-0 flex-1">
      <div className="space-y-5 p-0.5 pr-2.5">
        {windowList.length > 0 && !selectedWindow && <RealtimeOnboardingHint {...HINT} />}
        <Section title={group.screen} sources={windowList.filter(({ isScreen }) => isScreen)} />
        <Section title={isHeardOnly ? group.playing : group.app} sources={windowList.filter(({ isApp }) => isApp)} />
        {isHeardOnly && <p className="text-muted-foreground text-xs">{t(playingHint)}</p>}
      </div>
    </ScrollArea>
  )
}
