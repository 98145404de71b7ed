/*
 * Draws the heading row of one watched folder: a button that opens its file list, a count of files
 * in progress, and the actions to pause or start, edit and delete. The folder's state comes from
 * two places, its config and the error kept for it in the store, and together they decide the
 * icon's colour, the count's symbol and the message below. Opening the list goes straight to the
 * store, while the actions are handed to the commands of the parent. One list of actions feeds
 * both the hover buttons and the menu for narrow windows.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@renderer/components/overlay/dropdown-menu'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useWatchStore, useWatchStoreActions } from '@renderer/store/watch.store'
import { cn } from '@renderer/utils/cn'
import { useListenWindowFocus } from '@renderer/utils/use-listen-window-focus'
import { resolveIpcErrorMessage } from '@shared/i18n/ipc-message'
import { I18nKey } from '@shared/i18n/keys'
import { WatchConfigPauseReason, WatchConfigStatus } from '@shared/types/record-status'
import type { WatchConfig } from '@shared/types/watch'
import { ChevronRight, Clock, EllipsisVertical, Folder, Pause, Pencil, Play, Trash2 } from 'lucide-react'

/**
 * The results are typed unknown because the row ignores them, so a handler may be async or not. A
 * handler has to deal with its own failures.
 */
export interface ConfigCommands {
  onToggleConfig: (configId: number) => unknown
  onEditConfig: (configId: number) => unknown
  onDeleteConfig: (configId: number) => unknown
}

interface ConfigRowProps extends ConfigCommands {
  config: WatchConfig
  isExpanded: boolean
  /** How many of its files wait or run. */
  processingCount: number
}

/**
 * Ties the expand button's aria-controls to the section that ConfigFiles draws. Both must take the
 * id from here, or assistive tools lose the link.
 */
export const filesRegionId = (configId: number) => `watch-config-files-${configId}`

/**
 * An error outranks the status: a folder that is Active but has an error turns red and does not
 * pulse.
 */
function getConfigStatusDotClass(hasError: boolean, status: WatchConfigStatus): string {
  if (hasError) return 'text-destructive'
  return status === WatchConfigStatus.Active ? 'animate-pulse text-success' : 'text-muted-foreground'
}

/**
 * Whatever is added here shows up in the button bar and in the menu alike. The key also becomes
 * part of the buttons' test ids.
 */
function actionsFor({ config: { id, status }, ...commands }: ConfigRowProps) {
  const isActive = status === WatchConfigStatus.Active
  return [
    {
      key: 'toggle',
      label: isActive ? I18nKey.common.pause : I18nKey.common.start,
      icon: isActive ? Pause : Play,
      // Takes no arguments, so the click event that the buttons pass is dropped and the command
      // receives just the id.
      run: () => commands.onToggleConfig(id),
    },
    { key: 'edit', label: I18nKey.common.edit, icon: Pencil, run: () => commands.onEditConfig(id) },
    {
      key: 'delete',
      label: I18nKey.common.delete,
      icon: Trash2,
      run: () => commands.onDeleteConfig(id),
      isDestructive: true,
    },
  ]
}

/** The row's buttons, which show while it is pointed at or has the focus. A narrow window has a menu instead. */
function RowActions(props: ConfigRowProps) {
  const t = useI18n()
  // Both forms are rendered and the sm breakpoint shows one of them. The wide form is hidden by
  // opacity alone, so its buttons can still take the keyboard focus, which then reveals them. The
  // folder's name serves as their description, because the labels are the same in every row.
  const actions = actionsFor(props)
  return (
    <>
      <div className="qm-motion-highlight absolute inset-y-0 right-1 hidden items-center opacity-0 group-has-focus-visible:opacity-100 group-hover:opacity-100 sm:flex">
        {actions.map(({ key, label, icon: Icon, run, isDestructive }) => (
          <QmTooltipButton
            key={key}
            size="mini-icon"
            variant={isDestructive ? 'carefulIcon' : 'ghost'}
            tooltip={label}
            aria-label={t(label)}
            aria-description={props.config.name}
            data-testid={`watch-config-action-${key}-${props.config.id}`}
            leftSection={<Icon size={14} />}
            onClick={run}
          />
        ))}
      </div>
      <DropdownMenu>
        <DropdownMenuTrigger
          render={
            <QmTooltipButton
              size="mini-icon"
              variant="ghost"
              className="mr-1 sm:hidden"
              tooltip={I18nKey.watch.actions}
              aria-label={t(I18nKey.watch.actions)}
              aria-description={props.config.name}
              leftSection={<EllipsisVertical size={14} />}
            />
          }
        />
        <DropdownMenuContent align="end">
          {actions.map(({ key, label, icon: Icon, run, isDestructive }) => (
            <DropdownMenuItem key={key} className={cn('text-xs', isDestructive && 'text-destructive')} onClick={run}>
              <Icon size={12} />
              {t(label)}
            </DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      </DropdownMenu>
    </>
  )
}

/**
 * The count and the hover buttons share the right edge: on hover or keyboard focus one fades out
 * as the other fades in. The row is sticky, so its files scroll beneath it and it needs an opaque
 * background.
 */
export function ConfigRow(props: ConfigRowProps) {
  const { config, isExpanded, processingCount } = props
  const { id, name, folderPath, status, pauseReason } = config
  const t = useI18n()
  // Not to be confused with onToggleConfig: this one opens or closes the file list, the other
  // pauses or starts the watching.
  const { toggleConfigExpanded } = useWatchStoreActions()
  const { mainIsBlur } = useListenWindowFocus()
  // Selects this folder's message alone, so an error in another folder does not draw this row
  // again.
  const error = useWatchStore(({ folderErrors }) => folderErrors[id]?.errorMessage)
  // Either source is enough. A folder paused with the reason Error but without an entry in the
  // store gets the red icon and no message below.
  const isBroken = error !== undefined || pauseReason === WatchConfigPauseReason.Error
  // True for whatever reason. With 3 files in progress, a folder paused by the user shows a
  // spinner and 3, and one paused by an error shows a clock and 3.
  const isPaused = status === WatchConfigStatus.Paused
  // An ordinary pause leaves the files at work.
  const isAtWork = !isPaused || pauseReason === WatchConfigPauseReason.User
  return (
    <>
      <div
        data-testid={`watch-config-row-${id}`}
        className="group sticky top-0 z-1 flex items-center rounded-md bg-background"
      >
        <button
          type="button"
          data-explorer-row
          data-testid={`watch-config-expand-${id}`}
          title={folderPath}
          aria-expanded={isExpanded}
          aria-controls={filesRegionId(id)}
          className="qm-motion-highlight flex h-8 min-w-0 flex-1 items-center gap-1.5 rounded-md pr-2 pl-1 text-left text-sm group-hover:bg-accent sm:pr-22"
          onClick={() => toggleConfigExpanded(id)}
        >
          <ChevronRight size={14} className={cn('shrink-0 text-muted-foreground', isExpanded && 'rotate-90')} />
          <Folder
            size={16}
            className={cn('shrink-0', getConfigStatusDotClass(isBroken, status), mainIsBlur && 'qm-resting')}
          />
          <span className={cn('truncate font-medium', isPaused && 'text-muted-foreground')}>{name}</span>
          {isPaused && <span className="sr-only">({t(I18nKey.watch.paused)})</span>}
        </button>
        {processingCount > 0 && (
          <span
            role="img"
            aria-label={`${t(isAtWork ? I18nKey.watch.processingTasks : I18nKey.watch.statusPending)}: ${processingCount}`}
            className="qm-motion-highlight pointer-events-none absolute right-2 hidden items-center gap-1 text-info text-xs tabular-nums group-has-focus-visible:opacity-0 group-hover:opacity-0 sm:flex"
          >
            {isAtWork ? <LoadingSpinner size={12} /> : <Clock size={12} />}
            {processingCount}
          </span>
        )}
        <RowActions {...props} />
      </div>
      {error && <p className="pr-2 pb-1 pl-11 text-destructive text-xs">{resolveIpcErrorMessage(error, t)}</p>}
    </>
  )
}
