/*
 * Holds the text and pictures of a reply, uploads the pictures when they are chosen and sends both
 * through the store. Each picture is first listed under a temporary id with a local preview; its
 * upload then replaces the id with the server's, or marks the entry as failed. Sending is refused
 * while an entry is uploading or failed, and success empties the reply.
 */
import { i18nT } from '@renderer/components/text/use-i18n'
import { API } from '@renderer/services/api'
import { OBS_LOGGER } from '@renderer/services/log'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { normalizeError } from '@shared/log/errors'
import { type ChangeEvent, useEffect, useState } from 'react'
import { type AttachmentEntry, describeFile, registerFeedbackAttachmentPreview } from './attachments'
import { useFeedbackStoreActions, useFeedbackStoreData } from './feedback.store'
import { imagesOf } from './image-file-chooser'
import { canSendReply } from './reply-rules'
import { useReleasedPreviews } from './use-released-previews'

/** The answer that the user writes in the current conversation. It outlives a change of conversation. */
export function useReply() {
  const { isCenterOpen, currentThreadId } = useFeedbackStoreData()
  const { sendMessage } = useFeedbackStoreActions()
  const [replyInput, setReplyInput] = useState('')
  const [replyAttachments, setReplyAttachments] = useState<AttachmentEntry[]>([])
  useReleasedPreviews(replyAttachments)

  function empty(): void {
    setReplyInput('')
    setReplyAttachments([])
  }

  // Closing the center empties the reply, even one that was not sent.
  useEffect(() => {
    if (!isCenterOpen) empty()
  }, [isCenterOpen])

  /** Changes nothing for a picture that was removed meanwhile. */
  const update = (fileId: string, change: Partial<AttachmentEntry>) =>
    setReplyAttachments((entries) =>
      entries.map((entry) => (entry.fileId === fileId ? { ...entry, ...change } : entry)),
    )

  // Does not reject on a failed upload but returns false, so that one failed picture does not stop
  // those after it.
  async function upload(threadId: string, file: File, { fileId, previewUrl = '' }: AttachmentEntry): Promise<boolean> {
    try {
      const uploaded = await API.feedback.uploadAttachment(file, { resourcePath: `threads/${threadId}` })
      // Registered before the entry takes the server's id, so the preview can be found under the
      // new id from then on.
      registerFeedbackAttachmentPreview(uploaded.id, previewUrl)
      update(fileId, { fileId: uploaded.id, uploadStatus: 'ready', uploadError: undefined })
      return true
    } catch (error) {
      OBS_LOGGER.error({
        event: 'feedback.center.replyAttachment.upload.failed',
        message: 'Failed to upload feedback attachment',
        context: { threadId },
        extra: { fileName: file.name, error: normalizeError(error) },
      })
      // The entry keeps its temporary id, and blocks sending until the user removes it.
      update(fileId, { uploadStatus: 'error', uploadError: i18nT(I18nKey.error.pleaseTryAgain) })
      return false
    }
  }

  async function handleSelectReplyFiles(event: ChangeEvent<HTMLInputElement>): Promise<void> {
    const files = imagesOf(event)
    // Must follow imagesOf: clearing the value also empties the input's file list.
    event.currentTarget.value = ''
    if (files.length === 0 || !currentThreadId) return
    const added = files.map((file) => ({
      file,
      entry: {
        ...describeFile(crypto.randomUUID(), file),
        previewUrl: URL.createObjectURL(file),
        uploadStatus: 'uploading' as const,
      },
    }))
    setReplyAttachments((entries) => [...entries, ...added.map(({ entry }) => entry)])
    let hasFailed = false
    // One upload at a time, into the thread that was current when the files were chosen. Of three
    // pictures with two failures, the user gets a single notice.
    for (const { file, entry } of added) {
      if (!(await upload(currentThreadId, file, entry))) hasFailed = true
    }
    if (hasFailed) sendError(I18nKey.error.pleaseTryAgain)
  }

  async function handleSendCurrentMessage(): Promise<void> {
    if (!currentThreadId || !canSendReply(replyInput, replyAttachments)) return
    try {
      // Text and pictures are cleared after a successful send, so a failed one can be tried again
      // as it stands.
      await sendMessage(currentThreadId, replyInput.trim(), replyAttachments)
      empty()
    } catch {
      sendError(I18nKey.error.pleaseTryAgain)
    }
  }

  return {
    replyInput,
    replyAttachments,
    isUploading: replyAttachments.some(({ uploadStatus }) => uploadStatus === 'uploading'),
    onReplyInputChange: setReplyInput,
    onSelectReplyFiles: handleSelectReplyFiles,
    onReplySubmit: handleSendCurrentMessage,
    onRemoveReplyAttachment: (fileId: string) =>
      setReplyAttachments((entries) => entries.filter((entry) => entry.fileId !== fileId)),
  }
}
