/*
 * Shows the AI chat about the run that the media store holds. No run renders nothing, and an
 * unfinished one only a hint to ask later, so the lookup starts once the run is finished. The chat
 * lives in a shared store, and a hook finds or creates it when the stored one belongs to another
 * run. Messages, input and reset all work on that chat.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { useI18n } from '@renderer/components/text/use-i18n'
import { streamController } from '@renderer/features/ai/answer/stream-controller'
import { ChatMessageInput } from '@renderer/features/ai/input/chat-message-input'
import { ChatMessages } from '@renderer/features/ai/messages/chat-messages'
import { useMediaStore } from '@renderer/store/media.store'
import { useNoteAiChatStore } from '@renderer/store/note-ai-chat.store'
import { sendSuccess } from '@renderer/utils/notification'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import type { RunHistory } from '@shared/types/records'
import { useEffect, useState } from 'react'
import { addNoteChat, findNoteChat } from './note-chats'

const { side } = I18nKey.transcription

/** A chat is only ever shown beside the transcription that it is about. */
function useNoteChat(run: RunHistory) {
  const aiChat = useNoteAiChatStore((store) => store.aiChat)
  const { setAiChat } = useNoteAiChatStore((store) => store.actions)
  // Holds the run's id rather than a flag, so a failure for run 7 does not show up when run 8 is
  // opened.
  const [failedRunId, setFailedRunId] = useState<number>()
  // A chat left in the store by another run counts as none, which hides it and starts the lookup.
  const chat = aiChat?.runHistoryId === run.id ? aiChat : null
  const hasFailed = failedRunId === run.id
  // Storing a chat or a failure turns this false and ends the search; `retry` clears the failure,
  // which turns it true and runs the effect again.
  const isWanted = !chat && !hasFailed
  useEffect(() => {
    if (!isWanted) return
    // The answer may come after the run has changed or the panel has gone. The cleanup clears this
    // flag, so a late answer cannot replace the chat of the newer run.
    let isCurrent = true
    findNoteChat(run).then(
      (found) => isCurrent && setAiChat(found),
      () => isCurrent && setFailedRunId(run.id),
    )
    return () => {
      isCurrent = false
    }
  }, [isWanted, run, setAiChat])
  return { chat, hasFailed, setAiChat, retry: () => setFailedRunId(undefined) }
}

function ChatOfRun({ run }: { run: RunHistory }) {
  const t = useI18n()
  const confirm = useConfirm()
  const { chat, hasFailed, setAiChat, retry } = useNoteChat(run)

  async function onResetContext(): Promise<void> {
    if (!(await confirm({ ...I18nKey.confirm.removeCommon, actionButtonVariant: 'destructive' }))) return
    try {
      // The old answer is stopped before its chat is replaced. If this or adding the new chat
      // fails, the store keeps the old one and the error is shown.
      if (chat) await streamController.abortStream(chat.id)
      setAiChat(await addNoteChat(run))
      sendSuccess(I18nKey.success.operationSuccess, { variant: 'hud' })
    } catch (error) {
      showFailure(error)
    }
  }

  if (hasFailed) {
    const retryLabel = t(I18nKey.common.retry)
    return <DialogEmptyState title={t(side.defaultChat.loadFailed)} actionLabel={retryLabel} onAction={retry} />
  }
  return (
    <>
      {chat ? <ChatMessages chat={chat} /> : <div className="flex-1" />}
      <ChatMessageInput chat={chat} maxHeight={200} onResetContext={onResetContext} />
    </>
  )
}

/** The AI assistant beside a transcript. */
export function NoteAIChat() {
  const t = useI18n()
  const run = useMediaStore(({ media }) => media?.currentRunHistory)
  if (!run) return null
  if (run.isFinished) return <ChatOfRun run={run} />
  return <p className="m-auto px-6 text-center text-muted-foreground text-sm">{t(side.askLater)}</p>
}
