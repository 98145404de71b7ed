import type { AttachmentEntry } from './attachments'

export const isPending = ({ uploadStatus }: AttachmentEntry) => uploadStatus === 'uploading' || uploadStatus === 'error'

/** A text, a picture or both; but nothing while a picture is on its way or has failed. */
export const canSendReply = (text: string, attachments: AttachmentEntry[]) =>
  !attachments.some(isPending) && (text.trim() !== '' || attachments.length > 0)
