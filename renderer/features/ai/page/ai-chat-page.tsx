/*
 * Lays out the chat page: the sidebar beside a column of title, messages and input. The parts meet
 * in useAiStore, whose aiChat is the chat shown; picking a row in the sidebar changes the store,
 * and the column follows. useOpenChat fills that place when it is empty, and useAiChatToolbar
 * gives the input its command to clear the context.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { usePageActiveEffect } from '@renderer/components/layout/page-activity'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useAiActionsSelector, useAiStore } from '@renderer/store/ai.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { sendSuccess } from '@renderer/utils/notification'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { Sparkles } from 'lucide-react'
import { useSseChat } from '../answer/use-sse-chat'
import { ChatMessageInput } from '../input/chat-message-input'
import { ChatMessages } from '../messages/chat-messages'
import { ChatSidebar } from './chat-sidebar'
import { addDefaultChat } from './new-chat'

const { aiChat: texts } = I18nKey

function ChatToolbar() {
  const t = useI18n()
  const title = useAiStore((store) => store.aiChat?.title)
  return (
    <header className="flex h-12 shrink-0 items-center gap-2 border-b px-4">
      <Sparkles size={16} className="shrink-0 text-primary" />
      <h1 className="truncate font-semibold text-base">{title ?? t(texts.noChatSelected)}</h1>
    </header>
  )
}

/** There is always a chat to write in: the newest one, or a new one. */
function useOpenChat(): void {
  const isLoaded = useAiStore((store) => store.isLoaded)
  const hasChat = useAiStore((store) => store.aiChat !== null)
  // The first entry of the store's own list; the sidebar filters and sorts a copy, so its search
  // and order do not change this choice.
  const newestId = useAiStore((store) => store.aiChatList[0]?.id)
  const { loadBy } = useAiActionsSelector()
  const hasSpace = useSpaceStore((store) => store.currentSpaceId > 0)
  // An empty list means "no chats" only once isLoaded is true; without that test a chat would be
  // added on each start before the list arrives. Without a space addDefaultChat would merely
  // cancel.
  usePageActiveEffect(() => {
    if (!hasChat && newestId) void loadBy(newestId).catch(showFailure)
    else if (isLoaded && hasSpace && !newestId) void addDefaultChat().catch(showFailure)
  }, [hasChat, newestId, isLoaded, hasSpace])
}

function useAiChatToolbar() {
  const confirm = useConfirm()
  const operations = useSseChat(useAiStore((store) => store.aiChat))
  return {
    async onResetContext(): Promise<void> {
      if (!operations || !(await confirm({ ...I18nKey.confirm.clearChat, actionButtonVariant: 'destructive' }))) return
      // The second argument of then takes a failed reset, so the returned promise still resolves
      // and no success notice appears.
      await operations.resetContext().then(() => {
        sendSuccess(I18nKey.success.operationSuccess, { variant: 'hud' })
      }, showFailure)
    },
  }
}

/** Free chats with an AI service. Those about a note are beside its transcript. */
export function AiChatPage() {
  useOpenChat()
  const aiChat = useAiStore((store) => store.aiChat)
  const { onResetContext } = useAiChatToolbar()
  return (
    <div className="flex size-full min-h-0">
      <ChatSidebar />
      <div className="flex min-w-0 flex-1 flex-col">
        <ChatToolbar />
        <ChatMessages chat={aiChat} />
        <ChatMessageInput chat={aiChat} maxHeight={120} takesFocus onResetContext={onResetContext} />
      </div>
    </div>
  )
}
