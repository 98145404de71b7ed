/*
 * Lists the feedback threads, with buttons to refresh the list and to start new feedback. The
 * component holds no state: the selected id, the loading flags and the threads come in as props,
 * and clicks go out through callbacks. Each row works out its own highlight, spinner and unread
 * dot from those props. When there are no threads, a panel takes the place of the list and is told
 * whether loading is under way or has failed.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { formatDateToDay } from '@renderer/utils/date'
import { I18nKey } from '@shared/i18n/keys'
import type { FeedbackThread } from '@shared/types/feedback'
import { Plus, RotateCw } from 'lucide-react'
import type { MessageLoadState } from './feedback.store'
import { NoThreadsPanel } from './state-panels'
import { hasUnreadForThread } from './thread-rules'
import { type FeedbackTypeOptions, labelOfType } from './use-feedback-options'

const texts = I18nKey.feedbackCenter

export interface FeedbackThreadSidebarProps {
  threads: FeedbackThread[]
  /**
   * Null matches no row, so nothing is highlighted.
   */
  currentThreadId: string | null
  feedbackTypeOptions: FeedbackTypeOptions
  /**
   * Concerns the list, not the messages: it blocks the refresh button and spins its icon, and rows
   * already loaded stay visible meanwhile.
   */
  isLoading: boolean
  /**
   * Read only when the list is empty. After a failed refresh the old rows stay, without a notice
   * in this column.
   */
  hasListFailed: boolean
  /**
   * Keyed by thread id. A thread without an entry, or a missing record, simply shows no spinner.
   */
  messageLoadStateByThreadId?: Record<string, MessageLoadState>
  onRefreshList: () => unknown
  /**
   * May return a promise; the row discards it, so the handler has to deal with its own failures.
   */
  onSelectThread: (threadId: string) => unknown
  onRequestCompose: () => void
}

/**
 * Takes all the sidebar's props besides its thread, because the highlight, the type label and the
 * spinner each need a different one of them.
 */
function ThreadRow({ thread, ...props }: FeedbackThreadSidebarProps & { thread: FeedbackThread }) {
  const isCurrent = thread.id === props.currentThreadId
  // The spinner and the unread dot are decided separately and can appear together. The content is
  // cut to one line by truncate, so a long first message does not stretch the row.
  return (
    <li>
      <button
        type="button"
        aria-pressed={isCurrent}
        onClick={() => void props.onSelectThread(thread.id)}
        className={cn(
          'qm-motion-highlight block w-full space-y-1 rounded-lg px-3 py-2.5 text-left',
          isCurrent ? 'bg-primary/10' : 'hover:bg-accent',
        )}
      >
        <span className="flex items-center gap-2 font-medium text-sm">
          {labelOfType(props.feedbackTypeOptions, thread.type)}
          {props.messageLoadStateByThreadId?.[thread.id] === 'loading' && <LoadingSpinner size={12} />}
          {hasUnreadForThread(thread) && <span className="size-2 rounded-full bg-destructive" data-testid="unread" />}
        </span>
        <span className="block truncate text-muted-foreground text-xs">{thread.content}</span>
        <time className="block text-[11px] text-muted-foreground">{formatDateToDay(thread.createdAt)}</time>
      </button>
    </li>
  )
}

export function FeedbackThreadSidebar(props: FeedbackThreadSidebarProps) {
  const { threads, isLoading } = props
  const t = useI18n()
  // The column has a fixed width and does not shrink. Within it, min-h-0 lets the scroll area
  // become smaller than its content, so that a long list scrolls while the header and the button
  // stay in place.
  return (
    <aside className="flex w-64 shrink-0 flex-col border-r bg-sidebar">
      <header className="flex items-center justify-between gap-1 px-4 pt-4 pb-2">
        <h2 className="truncate font-semibold text-sm">{t(texts.threads)}</h2>
        <QmTooltipButton
          size="icon"
          variant="ghost"
          tooltip={I18nKey.common.refresh}
          aria-label={t(I18nKey.common.refresh)}
          disabled={isLoading}
          leftSection={<RotateCw size={14} className={cn(isLoading && 'animate-spin')} />}
          onClick={props.onRefreshList}
        />
      </header>
      <div className="px-3 pb-2">
        <QmButton
          size="sm"
          variant="outline"
          className="w-full"
          label={texts.newFeedback}
          leftSection={<Plus size={14} />}
          onClick={props.onRequestCompose}
        />
      </div>
      <ScrollArea className="min-h-0 flex-1">
        {threads.length > 0 ? (
          <ul className="space-y-0.5 px-2 pb-3">
            {threads.map((thread) => (
              <ThreadRow key={thread.id} thread={thread} {...props} />
            ))}
          </ul>
        ) : (
          <NoThreadsPanel isLoading={isLoading} hasFailed={props.hasListFailed} />
        )}
      </ScrollArea>
    </aside>
  )
}
