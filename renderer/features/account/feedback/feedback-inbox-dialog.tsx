/*
 * Puts the thread list and the open conversation side by side in one modal. Most props pass
 * straight through to both halves. The current thread, its title and its loading flags are worked
 * out here from the list, the current id and the load state.
 */
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import type { MessageLoadState } from './feedback.store'
import { FeedbackThreadSidebar, type FeedbackThreadSidebarProps } from './feedback-thread-sidebar'
import { FeedbackThreadView, type FeedbackThreadViewProps } from './feedback-thread-view'
import { labelOfType } from './use-feedback-options'

const texts = I18nKey.feedbackCenter

/**
 * The omitted props are derived below, so leaving them out of the type keeps callers from
 * supplying values that would be overwritten.
 */
type ViewProps = Omit<
  FeedbackThreadViewProps,
  'currentThread' | 'threadTitle' | 'isLoadingThreads' | 'isLoadingMessages' | 'hasLoadFailed'
>

interface FeedbackInboxDialogProps extends FeedbackThreadSidebarProps, ViewProps {
  open: boolean
  /**
   * Undefined counts as neither loading nor failed.
   */
  currentThreadMessageLoadState?: MessageLoadState
}

/** The conversations beside the one that is open. */
export function FeedbackInboxDialog({ open, currentThreadMessageLoadState, ...props }: FeedbackInboxDialogProps) {
  const t = useI18n()
  // An id that is null or no longer in the list gives undefined, and the view then asks the user
  // to choose a thread.
  const currentThread = props.threads.find(({ id }) => id === props.currentThreadId)
  // Used when no thread is open: with two threads in the list it asks to select one, with none it
  // is the general title.
  const titleWithoutThread = t(props.threads.length > 0 ? texts.selectThread : texts.title)
  return (
    <QmModal
      opened={open}
      size="4xl"
      title={texts.title}
      withHeader={false}
      showCloseButton={false}
      onClose={props.onClose}
      className="h-[min(85vh,720px)]"
      bodyClassName="flex p-0 pt-0"
      contentTestId="feedback-inbox"
    >
      <FeedbackThreadSidebar {...props} />
      <FeedbackThreadView
        {...props}
        currentThread={currentThread}
        threadTitle={currentThread ? labelOfType(props.feedbackTypeOptions, currentThread.type) : titleWithoutThread}
        isLoadingThreads={props.isLoading}
        isLoadingMessages={currentThreadMessageLoadState === 'loading'}
        hasLoadFailed={currentThreadMessageLoadState === 'error'}
      />
    </QmModal>
  )
}
