import { WindowsTitleBar } from '@renderer/components/layout/windows-title-bar'
import { CONFIG } from '@renderer/config/config'
import { CUSTOM_IMAGE_FILES } from '@renderer/config/resources'
import { cn } from '@renderer/utils/cn'
import { toPageAddress } from '@shared/page-address'
import { ApplicationMenu } from '../menu/application-menu'
import { Toolbar } from './toolbar'

/** The one bar above all pages, so that running tasks and downloads show wherever the user is. */
export function TitleBar() {
  return (
    <header data-dragable className="flex h-10 shrink-0 items-center pr-1.5">
      {/* On macOS the system's own window buttons lie in this corner. */}
      <div className={cn('grid w-17 shrink-0 place-items-center', CONFIG.isMac && 'invisible w-20')}>
        <img src={toPageAddress(CUSTOM_IMAGE_FILES.logoSvg)} alt="" draggable={false} className="size-5" />
      </div>
      <ApplicationMenu />
      <div className="ml-auto flex items-center gap-3">
        <Toolbar />
        <WindowsTitleBar />
      </div>
    </header>
  )
}
