/*
 * Draws the column of buttons beside the page: the space selector on top, one entry for each page,
 * and the account, recovery and settings buttons at the bottom. The page entries alone scroll when
 * the window is low, so the groups around them stay in reach. An entry keeps no state: its click
 * changes the browser location, and its mark moves once the new path comes back down as
 * `currentPath`.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { RecordingRecoveryNavButton } from '@renderer/features/recording/recovery/recording-recovery-nav-button'
import { SpaceSelector } from '@renderer/features/spaces/space-selector'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { cn } from '@renderer/utils/cn'
import { MAIN_PAGES, type MainPage } from '@renderer/windows/main/router/pages'
import { I18nKey } from '@shared/i18n/keys'
import { Settings } from 'lucide-react'
import { navigate } from 'wouter/use-browser-location'
import { AccountButtons } from './account-buttons'
import { DevToolsButton } from './dev-tools-button'

/** A button, since a link could be dragged out or opened in a browser window. */
function RailEntry({ page, isCurrent }: { page: MainPage; isCurrent: boolean }) {
  // The page carries a text key as its title, which is turned into words here, at drawing time.
  const t = useI18n()
  return (
    <button
      type="button"
      aria-current={isCurrent ? 'page' : undefined}
      onClick={() => navigate(page.path)}
      className={cn(
        'qm-motion-highlight flex w-14 flex-col items-center gap-1 rounded-lg px-0.5 pt-2.5 pb-2 font-medium text-[11px] leading-tight',
        isCurrent ? 'bg-primary/10 text-primary' : 'text-muted-foreground hover:bg-accent hover:text-foreground',
      )}
    >
      <page.icon size={20} />
      <span className="max-w-full truncate">{t(page.title)}</span>
    </button>
  )
}

/**
 * An entry is current only if its path equals `currentPath` exactly; a longer path that merely
 * begins with it marks nothing. The paths are also the React keys, so two pages must not share
 * one.
 */
export function NavigationRail({ currentPath }: { currentPath: string }) {
  const t = useI18n()
  // This action takes a settings tab as an optional argument. The button therefore calls it
  // through an arrow function: handed over directly, it would get the click event as its tab.
  const { openSettingModal } = useWindowActionsSelector()
  return (
    <nav
      aria-label={t(I18nKey.app.navigation)}
      className="flex w-17 shrink-0 select-none flex-col items-center gap-1 pb-3"
    >
      <SpaceSelector />
      <div className="-my-1 flex min-h-0 w-full flex-col items-center gap-1 overflow-y-auto py-1 [scrollbar-width:none]">
        {MAIN_PAGES.map((page) => (
          <RailEntry key={page.path} page={page} isCurrent={page.path === currentPath} />
        ))}
      </div>
      <div className="mt-auto flex flex-col gap-1">
        <AccountButtons />
        <RecordingRecoveryNavButton />
        <QmTooltipButton
          size="icon"
          variant="ghost"
          side="right"
          tooltip={I18nKey.app.settingNav}
          className="size-10 rounded-lg text-muted-foreground"
          leftSection={<Settings size={20} />}
          onClick={() => openSettingModal()}
        />
        {!CONFIG.isProduction && <DevToolsButton />}
      </div>
    </nav>
  )
}
