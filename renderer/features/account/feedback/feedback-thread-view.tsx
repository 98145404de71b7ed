/*
 * Shows one feedback conversation: a header with actions, the messages or a panel in their place,
 * and a reply form. The outer component passes the same props to all three parts and leaves the
 * form out when no thread is open or the thread is closed. Text, chosen files and busy flags
 * belong to the caller, so typing and sending go out as callbacks and come back as new props. The
 * only things kept here are refs, for scrolling and for opening the file chooser.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { Textarea } from '@renderer/components/input/textarea'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import type { FeedbackMessage, FeedbackThread } from '@shared/types/feedback'
import { CircleCheck, Paperclip, RotateCw, Send, TriangleAlert, X } from 'lucide-react'
import { type ChangeEvent, type FormEvent, useEffect, useRef } from 'react'
import { AttachmentGallery } from './attachment-gallery'
import type { AttachmentEntry } from './attachments'
import { ImageFileChooser } from './image-file-chooser'
import { MessageBubble } from './message-bubble'
import { canSendReply } from './reply-rules'
import { EmptyStatePanel, LegacyFeedbackPanel, LoadingStatePanel, NoThreadsPanel } from './state-panels'

const texts = I18nKey.feedbackCenter

export interface FeedbackThreadViewProps {
  threads: FeedbackThread[]
  /**
   * Undefined when none is selected; the body then shows a hint, and only the close button remains
   * in the header.
   */
  currentThread?: FeedbackThread
  messages: FeedbackMessage[]
  threadTitle: string
  replyInput: string
  replyAttachments: AttachmentEntry[]
  /**
   * Locks the reply field and the attach and send buttons, as isSending does, but puts the busy
   * sign on the attach button.
   */
  isUploading: boolean
  isSending: boolean
  isMarkingComplete?: boolean
  isLoadingThreads: boolean
  hasListFailed: boolean
  isLoadingMessages?: boolean
  /**
   * Has an effect only while there are no messages; those already loaded stay on screen.
   */
  hasLoadFailed?: boolean
  /**
   * Without a handler the refresh button is left out.
   */
  onRefreshThread?: () => unknown
  onReplyInputChange: (text: string) => void
  onReplySubmit: () => unknown
  onSelectReplyFiles: (change: ChangeEvent<HTMLInputElement>) => unknown
  onRemoveReplyAttachment: (fileId: string) => void
  onClose: () => void
  /**
   * The button needs this handler and an open thread that is not closed.
   */
  onMarkComplete?: () => unknown
}

function ViewHeader(props: FeedbackThreadViewProps) {
  const t = useI18n()
  const { currentThread, isLoadingMessages } = props
  // Blocks only the completion button, so that a thread is not closed in the middle of a reply.
  // Refreshing waits just for a running load, and closing the dialog is possible at any time.
  const isBusy = isLoadingMessages || props.isSending || props.isUploading || props.isMarkingComplete
  return (
    <header className="flex items-center gap-1 border-b px-5 py-3">
      <h2 className="mr-auto flex items-center gap-2 truncate font-semibold">
        {props.threadTitle}
        {isLoadingMessages && <LoadingSpinner size={14} />}
      </h2>
      {currentThread && currentThread.status !== 'closed' && props.onMarkComplete && (
        <QmTooltipButton
          size="icon"
          variant="ghost"
          tooltip={texts.markCompleted}
          aria-label={t(texts.markCompleted)}
          loading={props.isMarkingComplete}
          disabled={isBusy}
          leftSection={<CircleCheck size={16} />}
          onClick={props.onMarkComplete}
        />
      )}
      {currentThread && props.onRefreshThread && (
        <QmTooltipButton
          size="icon"
          variant="ghost"
          tooltip={I18nKey.common.refresh}
          aria-label={t(I18nKey.common.refresh)}
          loading={false}
          disabled={isLoadingMessages}
          leftSection={<RotateCw size={16} className={cn(isLoadingMessages && 'animate-spin')} />}
          onClick={props.onRefreshThread}
        />
      )}
      <QmTooltipButton
        size="icon"
        variant="ghost"
        tooltip={I18nKey.common.close}
        aria-label={t(I18nKey.common.close)}
        leftSection={<X size={16} />}
        onClick={props.onClose}
      />
    </header>
  )
}

/**
 * Chooses between the messages and the panels that replace them. The checks go from the widest
 * case to the narrowest: no threads, none selected, no messages, and last the list itself.
 */
function ViewBody(props: FeedbackThreadViewProps) {
  const t = useI18n()
  const { threads, currentThread, messages } = props
  // Points at an empty item after the last message. It is null while a panel is shown, hence the
  // optional call below.
  const end = useRef<HTMLLIElement>(null)
  // The id of the last message, or undefined without any. A refresh that brings the same last id
  // leaves the scroll position alone; a new last id moves the view down.
  const newest = messages.at(-1)?.id
  // Not at every refresh: somebody may be reading further up.
  useEffect(() => {
    // Effects run after rendering, so the new message is already in the list when the view
    // scrolls.
    if (newest) end.current?.scrollIntoView({ behavior: 'smooth' })
  }, [newest])

  // The hooks stand above this first return because React needs the same hooks in the same order
  // at every render.
  if (threads.length === 0) return <NoThreadsPanel isLoading={props.isLoadingThreads} hasFailed={props.hasListFailed} />
  if (!currentThread) {
    return <EmptyStatePanel title={t(texts.selectThread)} description={t(texts.selectThreadHint)} />
  }
  // Messages already at hand skip these panels, so a refresh of an open conversation does not
  // blank it.
  if (messages.length === 0) {
    // Loading is tested first, so the other panels do not flash up before an answer has come.
    if (props.isLoadingMessages) return <LoadingStatePanel />
    // No messages and no failure: the panel is built from the fields of the thread itself.
    if (!props.hasLoadFailed) return <LegacyFeedbackPanel {...currentThread} />
    const icon = <TriangleAlert size={24} />
    return <EmptyStatePanel icon={icon} title={t(texts.loadFailedTitle)} description={t(texts.loadFailedDescription)} />
  }
  return (
    <ol className="space-y-3">
      {messages.map((message) => (
        <MessageBubble key={message.id} message={message} />
      ))}
      <li ref={end} aria-hidden />
    </ol>
  )
}

/**
 * Draws the chosen pictures, the text field and the send button. What may be sent is decided by
 * canSendReply, through the disabled state of the button; the submit handler does not check again.
 */
function ReplyForm(props: FeedbackThreadViewProps) {
  const t = useI18n()
  const chooser = useRef<HTMLInputElement>(null)
  const { replyInput, replyAttachments, isUploading, isSending } = props
  const isBusy = isUploading || isSending

  function submit(event: FormEvent) {
    // Keeps the browser from submitting the form itself, which would load a new page.
    event.preventDefault()
    void props.onReplySubmit()
  }

  // The attach button clicks the separate file input through the ref, and the chosen files come
  // back as replyAttachments. The heading, hint and gallery appear only once there is at least
  // one.
  return (
    <form className="space-y-3 border-t px-5 py-3" onSubmit={submit}>
      <ImageFileChooser ref={chooser} onSelect={props.onSelectReplyFiles} />
      {replyAttachments.length > 0 && (
        <section className="space-y-2">
          <h3 className="font-medium text-xs">{t(texts.selectedAttachments)}</h3>
          <p className="text-muted-foreground text-xs">{t(texts.selectedAttachmentsHint)}</p>
          <AttachmentGallery
            size="sm"
            showFileName
            attachments={replyAttachments}
            onRemoveAttachment={props.onRemoveReplyAttachment}
          />
        </section>
      )}
      <div className="flex items-end gap-2">
        <QmTooltipButton
          size="icon"
          variant="ghost"
          tooltip={texts.attachImage}
          aria-label={t(texts.attachImage)}
          loading={isUploading}
          disabled={isBusy}
          leftSection={<Paperclip size={16} />}
          onClick={() => chooser.current?.click()}
        />
        <Textarea
          rows={2}
          value={replyInput}
          disabled={isBusy}
          placeholder={t(texts.placeholder)}
          aria-label={t(texts.placeholder)}
          onChange={(event) => props.onReplyInputChange(event.target.value)}
        />
        <QmTooltipButton
          size="icon"
          type="submit"
          tooltip={I18nKey.common.send}
          aria-label={t(I18nKey.common.send)}
          loading={isSending}
          disabled={isBusy || !canSendReply(replyInput, replyAttachments)}
          leftSection={<Send size={16} />}
        />
      </div>
    </form>
  )
}

export function FeedbackThreadView(props: FeedbackThreadViewProps) {
  const { currentThread } = props
  // Only the middle part scrolls: min-h-0 lets it shrink inside the column, so the header and the
  // reply form stay visible beside a long conversation.
  return (
    <section className="flex min-w-0 flex-1 flex-col bg-background">
      <ViewHeader {...props} />
      <div className="min-h-0 flex-1 overflow-y-auto px-5 py-4">
        <ViewBody {...props} />
      </div>
      {currentThread && currentThread.status !== 'closed' && <ReplyForm {...props} />}
    </section>
  )
}
