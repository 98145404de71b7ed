/*
 * Draws the panels that fill the feedback center when no normal conversation can be shown:
 * loading, nothing there, failed, or feedback of the old kind. The panels keep no state; what they
 * show comes from their props and the translations.
 */
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { useI18n } from '@renderer/components/text/use-i18n'
import { formatDateToDay } from '@renderer/utils/date'
import { I18nKey } from '@shared/i18n/keys'
import type { FeedbackThread } from '@shared/types/feedback'
import { MessageSquare, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'

interface EmptyStatePanelProps {
  icon?: ReactNode
  title: string
  description: string
}

/**
 * The speech bubble is the default icon; the failure case passes a triangle in its place.
 */
export function EmptyStatePanel({ icon = <MessageSquare size={24} />, title, description }: EmptyStatePanelProps) {
  return <DialogEmptyState className="h-full" icon={icon} title={title} description={description} />
}

/** What stands in place of the conversations while there are none. */
export function NoThreadsPanel({ isLoading, hasFailed }: { isLoading: boolean; hasFailed: boolean }) {
  const t = useI18n()
  const texts = I18nKey.feedbackCenter
  // Loading is tested first, so a retry after a failure shows the spinner and not the old error:
  // isLoading true with hasFailed true gives the loading panel.
  if (isLoading) return <LoadingStatePanel />
  if (!hasFailed) return <EmptyStatePanel title={t(texts.emptyTitle)} description={t(texts.emptyDescription)} />
  const icon = <TriangleAlert size={24} />
  return <EmptyStatePanel icon={icon} title={t(texts.loadFailedTitle)} description={t(texts.loadFailedDescription)} />
}

/**
 * The status role lets screen readers announce the text without moving the focus.
 */
export function LoadingStatePanel() {
  const t = useI18n()
  return (
    <div className="flex h-full items-center justify-center gap-2 py-10 text-muted-foreground text-sm" role="status">
      <LoadingSpinner size={16} />
      {t(I18nKey.alert.info.loading)}
    </div>
  )
}

/** Feedback from before there were conversations was answered by e-mail. */
export function LegacyFeedbackPanel({ content, createdAt }: Pick<FeedbackThread, 'content' | 'createdAt'>) {
  // The content is drawn as plain text with its line breaks kept, not as Markdown as in a message
  // bubble.
  const t = useI18n()
  const texts = I18nKey.feedbackCenter
  return (
    <div>
      <DialogEmptyState
        icon={<MessageSquare size={24} />}
        title={t(texts.legacyEmailTitle)}
        description={t(texts.legacyEmailDescription)}
      />
      <section className="mx-auto max-w-xl rounded-lg border bg-card p-4">
        <div className="flex justify-between gap-4 text-muted-foreground text-xs">
          <h3 className="font-medium">{t(texts.originalFeedback)}</h3>
          <time>{formatDateToDay(createdAt)}</time>
        </div>
        <p className="mt-2 select-text whitespace-pre-wrap text-sm">{content}</p>
      </section>
    </div>
  )
}
