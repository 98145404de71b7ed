/*
 * Shows one stored message and carries out what the user does with it: copy, edit, ask again or
 * delete. Two flags from the parent tell when an edit or a new answer needs a confirmation first;
 * deleting asks each time. The changes go through operations, and their failures are shown here.
 * The text of an unfinished edit lives in questionDrafts, outside the component, so a row that is
 * unmounted can come back in editing.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { sendSuccess } from '@renderer/utils/notification'
import { showFailure } from '@renderer/utils/show-failure'
import type { AiChatMessage } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { memo, useState } from 'react'
import type { useSseChat } from '../answer/use-sse-chat'
import { EditBox, questionDrafts } from './edit-box'
import { MessageActions } from './message-actions'
import { MessageFrame } from './message-frame'
import { RenderAiOutput } from './render-ai-output'

type Operations = NonNullable<ReturnType<typeof useSseChat>>

interface ChatMessageItemProps {
  message: AiChatMessage
  operations: Operations
  /** Whether an edit would drop messages that the user sees. */
  shouldConfirmEdit: boolean
  /** Whether another answer would drop a question that came later. */
  shouldConfirmRefresh: boolean
}

const copy = (text: string) =>
  ipcAction.utils
    .clipboard(text)
    .then(() => sendSuccess(I18nKey.success.copySuccess, { variant: 'hud' }))
    .catch(showFailure)

/**
 * memo compares the props, so a render of the list leaves this row alone unless its message,
 * operations or one of the flags has changed.
 */
export const ChatMessageItem = memo(function ChatMessageItem(props: ChatMessageItemProps) {
  const { message, operations, shouldConfirmEdit, shouldConfirmRefresh } = props
  const { id, role, content, createdAt, isFailed, failure } = message
  const t = useI18n()
  const confirm = useConfirm()
  // Asks whether there is an entry, not what it holds, so an edit that was emptied is resumed as
  // well. One that was opened but never typed in has no entry and is not.
  const [isEditing, setIsEditing] = useState(() => questionDrafts.has(id))
  const isUser = role === 'user'

  function endEdit(): void {
    // A draft left behind would open the editor again at the next mount.
    questionDrafts.delete(id)
    setIsEditing(false)
  }

  async function saveEdit(typed: string): Promise<void> {
    const text = typed.trim()
    // Empty or unchanged text ends the edit without a request. The comparison is with the trimmed
    // text, so ' hi ' counts as unchanged from 'hi'.
    if (text && text !== content) {
      // Declining returns before endEdit, so the editor stays open with its text.
      if (shouldConfirmEdit && !(await confirm(I18nKey.confirm.editChatMessage))) return
      try {
        await operations.editMessageAndRegenerate(id, text)
      } catch (error) {
        // Here too the draft survives, and the user can try again with what was typed.
        return showFailure(error)
      }
    }
    endEdit()
  }

  async function refresh(): Promise<void> {
    const question = { ...I18nKey.confirm.refreshChatMessage, actionButtonVariant: 'destructive' } as const
    if (!shouldConfirmRefresh || (await confirm(question))) await operations.refreshMessage(id).catch(showFailure)
  }

  async function remove(): Promise<void> {
    const isSure = await confirm({
      ...I18nKey.confirm[isUser ? 'removeChatQuestion' : 'removeChatMessage'],
      actionButtonVariant: 'destructive',
    })
    if (isSure) await operations.deleteMessage(id).catch(showFailure)
  }

  const actions = (
    <MessageActions
      content={content}
      onCopy={() => copy(content)}
      onEdit={isUser ? () => setIsEditing(true) : undefined}
      onRetry={refresh}
      onDelete={remove}
    />
  )
  if (isUser) {
    return (
      <MessageFrame isUser createdAt={createdAt} data-testid="ai-chat-message-item-user">
        {isEditing ? (
          <EditBox messageId={id} content={content} onSave={saveEdit} onCancel={endEdit} />
        ) : (
          <>
            <p
              dir="auto"
              className="wrap-anywhere max-w-full select-text whitespace-pre-wrap rounded-xl bg-muted px-3.5 py-2 text-sm"
            >
              {content}
            </p>
            {actions}
          </>
        )}
      </MessageFrame>
    )
  }
  // A failed answer has two forms. With a failure key, what came in is still drawn and the
  // translated reason stands below it. Without one, the content itself is shown as the error, or a
  // general text if it is empty.
  return (
    <MessageFrame
      createdAt={createdAt}
      data-testid="ai-chat-message-item-assistant"
      data-status={isFailed ? 'failed' : 'normal'}
    >
      <div className="w-full space-y-2 text-sm">
        {(!isFailed || failure) && <RenderAiOutput content={content} />}
        {isFailed && (
          <p className="wrap-anywhere select-text whitespace-pre-wrap text-destructive">
            {failure ? t(failure) : content || t(I18nKey.error.accessAIFailed)}
          </p>
        )}
      </div>
      {actions}
    </MessageFrame>
  )
})
