import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { DISCARD_CHANGES } from '@renderer/components/dialog/question'
import { ipcAction } from '@renderer/ipc/action'
import { API } from '@renderer/services/api'
import { OBS_LOGGER } from '@renderer/services/log'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { normalizeError } from '@shared/log/errors'
import { useEffect, useRef, useState } from 'react'
import { describeAttachments, describeFile } from './attachments'
import { useFeedbackStoreActions, useFeedbackStoreData } from './feedback.store'
import { type FeedbackComposeDraft, useFeedbackComposeDraft } from './use-feedback-compose-draft'

/** The dialog has faded out by then. */
const COMPOSE_RESET_DELAY_MS = 220

/** A log that does not exist, as in a development build, has nothing to tell. */
const readLog = (read: () => Promise<string>) => read().catch(() => '')

/** The second one is read a moment later, and may have grown. */
const isSameLog = (main: string, dictation: string) => main !== '' && dictation.startsWith(main)

async function joinLogs(): Promise<string> {
  const [main, dictation] = await Promise.all([
    readLog(ipcAction.utils.getLogFileContent),
    readLog(ipcAction.utils.getDictationLogFileContent),
  ])
  // Without a log of its own, dictation writes into the main one, which need not travel twice.
  return `=== Main Window Log ===\n${main}\n\n=== Dictation Window Log ===\n${isSameLog(main, dictation) ? '' : dictation}`
}

/** One after the other: on a slow line they would all come to nothing together. */
async function uploadImages(files: File[]) {
  const uploaded: ReturnType<typeof describeFile>[] = []
  for (const file of files) {
    const { id } = await API.feedback.uploadAttachment(file, { resourcePath: 'threads/new' })
    uploaded.push(describeFile(id, file))
  }
  return describeAttachments(uploaded)
}

/** Resets the draft once its dialog has gone, or at once when it opens again before that. */
function useDelayedReset({ resetDraft }: FeedbackComposeDraft, isComposeOpen: boolean): () => void {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const reset = useRef(resetDraft)
  useEffect(() => {
    reset.current = resetDraft
  })
  useEffect(() => {
    if (!isComposeOpen || timer.current === undefined) return
    clearTimeout(timer.current)
    timer.current = undefined
    reset.current()
  }, [isComposeOpen])
  useEffect(() => () => clearTimeout(timer.current), [])
  return () => {
    clearTimeout(timer.current)
    timer.current = setTimeout(() => {
      timer.current = undefined
      reset.current()
    }, COMPOSE_RESET_DELAY_MS)
  }
}

/** New feedback, from its first word to the conversation that it begins. */
export function useNewFeedback() {
  const confirm = useConfirm()
  const { isComposeOpen } = useFeedbackStoreData()
  const { closeCompose, createThread, openCenter } = useFeedbackStoreActions()
  const draft = useFeedbackComposeDraft()
  const scheduleReset = useDelayedReset(draft, isComposeOpen)
  const [isSubmitting, setIsSubmitting] = useState(false)
  /** The draft that is on its way. Once discarded, it is not sent, and its end touches no later one. */
  const submitted = useRef<string>(undefined)

  function close(): void {
    submitted.current = undefined
    setIsSubmitting(false)
    closeCompose()
    scheduleReset()
  }

  async function requestClose(): Promise<void> {
    if (!draft.isDirty || (await confirm(DISCARD_CHANGES))) close()
  }

  async function handleSubmitNewFeedback(): Promise<void> {
    const content = draft.draftContent.trim()
    if (!content || submitted.current) return
    const { draftType: type, draftIncludeLog: includeLog, draftRequestId: clientRequestId } = draft
    const isStillWanted = () => submitted.current === clientRequestId
    submitted.current = clientRequestId
    setIsSubmitting(true)
    try {
      const log = includeLog ? await joinLogs() : ''
      const images = await uploadImages(draft.getDraftFiles())
      if (!isStillWanted()) return
      const { thread } = await createThread({ type, content, includeLog, log, clientRequestId, ...images })
      sendSuccess(I18nKey.success.feedbackSuccess, { variant: 'hud' })
      if (!isStillWanted()) return
      close()
      await openCenter({ threadId: thread.id })
    } catch (error) {
      OBS_LOGGER.error({
        event: 'feedback.center.thread.submit.failed',
        message: 'Failed to submit feedback thread',
        context: { type, includeLog },
        extra: { attachmentCount: draft.draftImages.length, error: normalizeError(error) },
      })
      if (!isStillWanted()) return
      submitted.current = undefined
      setIsSubmitting(false)
      sendError(I18nKey.error.pleaseTryAgain)
    }
  }

  return { draft, isSubmitting, requestClose, handleSubmitNewFeedback }
}
