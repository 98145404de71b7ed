/*
 * Connects the feedback store and its hooks to the inbox dialog and the compose dialog. Store
 * data, reply state and completion state flow down as props, and the dialogs answer through store
 * actions and hook callbacks. While a conversation is open and not covered by the compose dialog,
 * a timer refreshes it. Marking a thread completed goes through a confirmation first, and a
 * failure is logged and shown to the user.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { OBS_LOGGER } from '@renderer/services/log'
import { useUserInfoSelector } from '@renderer/store/user.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { normalizeError } from '@shared/log/errors'
import { useEffect, useState } from 'react'
import { useFeedbackStoreActions, useFeedbackStoreData } from './feedback.store'
import { FeedbackComposeDialog } from './feedback-compose-dialog'
import { FeedbackInboxDialog } from './feedback-inbox-dialog'
import { useFeedbackOptions } from './use-feedback-options'
import { useNewFeedback } from './use-new-feedback'
import { useReply } from './use-reply'

const REFRESH_MS = 60_000
const { markCompleted, markCompletedConfirmDescription } = I18nKey.feedbackCenter

/**
 * Gives the inbox a busy flag and a handler that asks, closes the current thread and reports
 * failure. The names it returns must match the inbox props, because the result is spread into
 * them.
 */
function useMarkComplete() {
  const confirm = useConfirm()
  const { currentThreadId: threadId } = useFeedbackStoreData()
  const { closeCurrentThread } = useFeedbackStoreActions()
  const [isMarkingComplete, setIsMarkingComplete] = useState(false)

  async function onMarkComplete(): Promise<void> {
    // Does nothing without an open thread or while an earlier call is still closing one.
    if (!threadId || isMarkingComplete) return
    const isSure = await confirm({
      title: markCompleted,
      body: markCompletedConfirmDescription,
      actionButton: markCompleted,
      actionButtonVariant: 'destructive',
      cancelButton: I18nKey.common.cancel,
    })
    if (!isSure) return
    // Set after the answer, so a cancelled question never shows the button as busy.
    setIsMarkingComplete(true)
    try {
      // Must be awaited, or a rejection would miss the catch below and the busy flag would be
      // cleared too early.
      await closeCurrentThread()
    } catch (error) {
      OBS_LOGGER.error({
        event: 'feedback.center.markCompleted.failed',
        message: 'Failed to mark feedback thread completed',
        context: { threadId },
        extra: { error: normalizeError(error) },
      })
      sendError(I18nKey.error.pleaseTryAgain)
    } finally {
      // Runs after success and failure alike, so the button can be used again.
      setIsMarkingComplete(false)
    }
  }

  return { isMarkingComplete, onMarkComplete }
}

/** Both dialogs of the feedback centre. The main window mounts it once, and while they are closed it shows nothing. */
export function FeedbackCenterModal() {
  const { isLogin, email } = useUserInfoSelector()
  const { feedbackTypeOptions } = useFeedbackOptions()
  // What is left in data goes to the inbox unchanged; the fields taken out are needed here or by
  // the compose dialog.
  const { isCenterOpen, isComposeOpen, isCreating, currentThreadId, ...data } = useFeedbackStoreData()
  const actions = useFeedbackStoreActions()
  const reply = useReply()
  const completion = useMarkComplete()
  const { draft, isSubmitting, requestClose, handleSubmitNewFeedback } = useNewFeedback()

  // Holds the thread id when all conditions are met. As an effect dependency it therefore restarts
  // the timer when another thread is chosen, so its first refresh comes a full 60 seconds later.
  const isFollowed = isCenterOpen && !isComposeOpen && currentThreadId
  useEffect(() => {
    if (!isFollowed) return
    // The interval does not fire at once; the cleanup stops it when the inbox closes, the compose
    // dialog opens or the thread changes.
    const timer = setInterval(actions.refresh, REFRESH_MS)
    return () => clearInterval(timer)
  }, [isFollowed, actions])

  // The spreads stand first, so the props named after them win if a name occurs twice.
  return (
    <>
      <FeedbackInboxDialog
        {...data}
        {...reply}
        {...completion}
        open={isCenterOpen}
        currentThreadId={currentThreadId}
        feedbackTypeOptions={feedbackTypeOptions}
        onClose={actions.closeCenter}
        onRefreshList={actions.refreshThreadList}
        onSelectThread={actions.setCurrentThread}
        onRequestCompose={actions.openCompose}
        onRefreshThread={actions.refreshCurrentThread}
      />
      <FeedbackComposeDialog
        open={isComposeOpen}
        isLogin={isLogin}
        accountEmail={email}
        feedbackTypeOptions={feedbackTypeOptions}
        draft={draft}
        isCreating={isCreating}
        isUploading={isSubmitting}
        onRequestClose={requestClose}
        onSubmit={handleSubmitNewFeedback}
      />
    </>
  )
}
