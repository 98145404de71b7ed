/*
 * Draws the frame of the main window: the title bar on top, the navigation rail and the page area
 * side by side below it, and the dialogs after them. The path comes in as a prop and goes to both
 * the rail and the pages, so the marked entry and the shown page agree.
 */
import { isQuestionOpen } from '@renderer/components/dialog/question'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { KeepAlivePages } from '@renderer/windows/main/router/keep-alive-pages'
import { useIdlePreload } from '@renderer/windows/main/router/use-idle-preload'
import { lazy, Suspense } from 'react'
import { useHotkeys } from 'react-hotkeys-hook'
import { NavigationRail } from './navigation-rail'
import { TitleBar } from './title-bar'

/**
 * `lazy` expects a default export, so the named one is wrapped as such. The Suspense around it has
 * no fallback: until the code has arrived, nothing is drawn in its place.
 */
const GlobalDialogs = lazy(async () => ({ default: (await import('./global-dialogs')).GlobalDialogs }))

export function MainWindowLayout({ currentPath }: { currentPath: string }) {
  const { openSettingModal } = useWindowActionsSelector()
  useHotkeys('mod+comma', () => openSettingModal(), {
    preventDefault: true,
    // A title of the application menu has the focus after the menu closes.
    enableOnFormTags: ['menuitem'],
    // The settings would open behind it, and take its keys.
    ignoreEventWhen: isQuestionOpen,
  })
  useIdlePreload()

  return (
    <div className="flex h-screen flex-col overflow-hidden bg-sidebar">
      <TitleBar />
      <div className="flex min-h-0 flex-1">
        <NavigationRail currentPath={currentPath} />
        <main className="min-w-0 flex-1 overflow-hidden rounded-tl-xl border-t border-l bg-background">
          <KeepAlivePages currentPath={currentPath} />
        </main>
      </div>
      <Suspense>
        <GlobalDialogs />
      </Suspense>
    </div>
  )
}
