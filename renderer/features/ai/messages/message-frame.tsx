/*
 * Gives a message its outer shape: a picture, a header with name and time, and the content below.
 * Stored messages and the answer that is coming in share it; the latter passes a status instead of
 * a time.
 */
import { RelativeTime } from '@renderer/components/display/relative-time'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { formatMessageTime } from '@renderer/utils/date'
import { I18nKey } from '@shared/i18n/keys'
import { Sparkles, User } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'

/**
 * As it extends the props of an article, callers can hand down test ids and aria attributes.
 */
interface MessageFrameProps extends ComponentProps<'article'> {
  isUser?: boolean
  createdAt?: string
  /** Beside the name, while there is no time yet. */
  status?: ReactNode
}

/** The user speaks on the right, the service on the left. In a narrow panel the pictures give way. */
export function MessageFrame({ isUser = false, createdAt, status, children, ...attributes }: MessageFrameProps) {
  const t = useI18n()
  const Face = isUser ? User : Sparkles
  // The name is both the visible header and the label of the article, so the picture can be hidden
  // from screen readers.
  const name = t(isUser ? I18nKey.common.you : I18nKey.common.aiAssistant)
  // The attributes are spread last, so a className or aria-label from a caller would replace the
  // one set here, not add to it.
  return (
    <article
      aria-label={name}
      className={cn('group flex gap-2.5 px-4 py-1.5', isUser && 'flex-row-reverse')}
      {...attributes}
    >
      <div
        aria-hidden
        className={cn(
          'mt-0.5 grid size-7 shrink-0 place-items-center rounded-full @max-md:hidden',
          isUser ? 'bg-muted text-muted-foreground' : 'bg-primary/10 text-primary',
        )}
      >
        <Face size={14} />
      </div>
      <div className={cn('flex min-w-0 flex-1 flex-col gap-1', isUser && 'items-end')}>
        <header className="flex items-baseline gap-2 text-muted-foreground text-xs">
          <span className="font-medium text-foreground">{name}</span>
          {createdAt ? <RelativeTime date={createdAt} format={formatMessageTime} /> : status}
        </header>
        {children}
      </div>
    </article>
  )
}
