import { KeepAlivePages } from '@renderer/router/keep-alive-pages'
import { useIdlePreload } from '@renderer/router/use-idle-preload'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { useHotkeys } from 'react-hotkeys-hook'
import { useMenuAction } from '../menu/use-menu-action'
import { GlobalDialogs } from './global-dialogs'
import { NavigationRail } from './navigation-rail'
import { TitleBar } from './title-bar'

export function MainWindowLayout({ currentPath }: { currentPath: string }) {
  const { openSettingModal } = useWindowActionsSelector()
  useHotkeys('mod+comma', () => openSettingModal(), { preventDefault: true })
  useMenuAction()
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
      <GlobalDialogs />
    </div>
  )
}
