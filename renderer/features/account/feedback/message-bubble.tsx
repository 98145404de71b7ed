/*
 * Draws one message of a conversation, the user's own on the right and others on the left. The
 * attachment metadata is parsed into entries, from which shared pictures go to a gallery, while a
 * log shows up as a mere note under the user's own messages. The parsed entries and the pictures
 * are memoized in turn.
 */
import { Markdown } from '@renderer/components/text/markdown'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { formatDate } from '@renderer/utils/date'
import { I18nKey } from '@shared/i18n/keys'
import type { FeedbackMessage } from '@shared/types/feedback'
import { Paperclip } from 'lucide-react'
import { useMemo } from 'react'
import { AttachmentGallery } from './attachment-gallery'
import { parseAttachmentMetadata, type ResolveUrl } from './attachments'

interface MessageBubbleProps {
  message: FeedbackMessage
  resolveAttachmentUrl?: ResolveUrl
}

export function MessageBubble({ message, resolveAttachmentUrl }: MessageBubbleProps) {
  const t = useI18n()
  const isOwn = message.role === 'user'
  const entries = useMemo(() => parseAttachmentMetadata(message.attachmentMetadata), [message.attachmentMetadata])
  // Pictures that are not shared are left out. The memo depends on entries, which change with the
  // metadata, so the gallery gets the same array when just the rest renders again.
  const pictures = useMemo(
    () => entries.filter(({ kind, visibility }) => kind === 'image' && visibility === 'shared'),
    [entries],
  )
  return (
    <li className={cn('flex', isOwn ? 'justify-end' : 'justify-start')}>
      <div
        className={cn(
          'max-w-[80%] space-y-2 rounded-xl px-3.5 py-2.5 text-sm',
          isOwn ? 'bg-primary text-primary-foreground' : 'bg-muted',
        )}
      >
        {/* Coloured code cannot be read on the colour of the user's own messages. */}
        <Markdown className={cn(isOwn && '[&_pre]:bg-background [&_pre]:text-foreground')}>{message.content}</Markdown>
        {pictures.length > 0 && (
          <AttachmentGallery attachments={pictures} resolveAttachmentUrl={resolveAttachmentUrl} />
        )}
        {isOwn && entries.some(({ kind }) => kind === 'log') && (
          <p className="flex items-center gap-1.5 text-xs">
            <Paperclip size={12} />
            {t(I18nKey.feedbackCenter.attachedLog)}
          </p>
        )}
        <time className={cn('block text-[11px]', !isOwn && 'text-muted-foreground')}>
          {formatDate(message.createdAt)}
        </time>
      </div>
    </li>
  )
}
