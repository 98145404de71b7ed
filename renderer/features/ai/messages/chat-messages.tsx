/*
 * Lays out a chat as a virtualised list with one extra row for an answer on its way. The rows are
 * derived from the chat's messages and from two values in the store: whether the chat is loading
 * and which message is being answered anew. Stored messages go to ChatMessageItem together with
 * the chat's operations. The extra row goes to ChatMessageResponse, which reads its text from the
 * store itself, so the rows need not be rebuilt for each piece.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import {
  VirtualizedScrollArea,
  type VirtualizedScrollAreaHandle,
} from '@renderer/components/scroll/virtualized-scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useAiStore } from '@renderer/store/ai.store'
import { cn } from '@renderer/utils/cn'
import type { AiChat, AiChatMessage } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { ArrowDown, Sparkles } from 'lucide-react'
import { useEffect, useMemo, useRef, useState } from 'react'
import { useSseChat } from '../answer/use-sse-chat'
import { ChatMessageItem } from './chat-message-item'
import { ChatMessageResponse } from './chat-message-response'

/** The answer that is on its way stands at the end of the list. */
const ANSWER = 'answer'
type Row = AiChatMessage | typeof ANSWER

/**
 * Message ids as keys let a row keep its state when its index changes. They are numbers, so none
 * can equal the key of the answer row.
 */
const rowKey = (_index: number, row: Row) => (row === ANSWER ? row : row.id)
const isShown = ({ hidden }: AiChatMessage) => !hidden

/** What a new answer will replace is out of sight while it comes in. */
function messagesToShow(messages: AiChatMessage[], refreshingId: number | undefined): AiChatMessage[] {
  // This is -1 when nothing is being refreshed or the id is not in the chat, and then no message
  // is cut off.
  const index = messages.findIndex(({ id }) => id === refreshingId)
  // A question stays in sight and only what follows it goes, while an answer goes itself as well.
  // With question 1, answer 2 and question 3, refreshing either 1 or 2 leaves just 1.
  const end = messages[index]?.role === 'user' ? index + 1 : index
  return (index < 0 ? messages : messages.slice(0, end)).filter(isShown)
}

function Conversation({ chat }: { chat: AiChat }) {
  const t = useI18n()
  const operations = useSseChat(chat)
  const isLoading = useAiStore((store) => store.chatMessageLoading[chat.id] ?? false)
  const refreshingId = useAiStore((store) => store.refreshingMessageId[chat.id])
  const list = useRef<VirtualizedScrollAreaHandle<Row>>(null)
  const [isAtBottom, setIsAtBottom] = useState(true)
  const rows = useMemo((): Row[] => {
    const shown = messagesToShow(chat.messages, refreshingId)
    // The array is copied, never extended in place, because the memo's result is compared by
    // identity.
    return isLoading ? [...shown, ANSWER] : shown
  }, [chat.messages, refreshingId, isLoading])
  // Hidden messages after it do not count, so the last visible one can be edited without a
  // confirmation.
  const lastId = chat.messages.findLast(isShown)?.id
  // Rows are compared with this id by size, which relies on later messages having higher ids. With
  // questions 5 and 9, a new answer in place of 6 asks first, while one in place of 10 does not.
  const questionId = chat.messages.findLast(({ role, hidden }) => role === 'user' && !hidden)?.id

  // Whoever asks wants to see the answer, also after scrolling up. While it comes in, the list stays where they put it.
  useEffect(() => {
    // The rows of this render already include the answer, so the last index is the answer row.
    if (isLoading) list.current?.scrollToIndex(rows.length - 1, { align: 'end' })
  }, [isLoading])

  // A chat without messages still gets the list while it loads, since the answer counts as a row.
  // Returning here also keeps the list from starting at index -1.
  if (rows.length === 0) {
    return (
      <div
        data-testid="ai-chat-default-message"
        className="m-auto flex flex-col items-center gap-3 px-6 text-center text-muted-foreground text-sm"
      >
        <Sparkles size={24} strokeWidth={1.5} className="text-primary" />
        <p className="text-balance">{t(I18nKey.aiChat.defaultChat.content)}</p>
      </div>
    )
  }
  return (
    <div className="@container relative min-h-0 flex-1">
      <VirtualizedScrollArea<Row>
        ref={list}
        data={rows}
        defaultItemHeight={120}
        initialTopMostItemIndex={{ index: rows.length - 1, align: 'end' }}
        followOutput
        atBottomStateChange={setIsAtBottom}
        computeItemKey={rowKey}
        itemContent={(_index, row) =>
          row === ANSWER ? (
            <ChatMessageResponse chatId={chat.id} />
          ) : (
            operations && (
              <ChatMessageItem
                message={row}
                operations={operations}
                shouldConfirmEdit={row.id !== lastId}
                shouldConfirmRefresh={questionId !== undefined && row.id < questionId}
              />
            )
          )
        }
      />
      <QmTooltipButton
        size="icon"
        variant="outline"
        inert={isAtBottom}
        tooltip={I18nKey.common.scrollToDown}
        leftSection={<ArrowDown size={14} />}
        className={cn('absolute right-5 bottom-3 rounded-full shadow-sm', isAtBottom && 'translate-y-2 opacity-0')}
        onClick={() => list.current?.scrollToIndex(rows.length - 1, { align: 'end', behavior: 'smooth' })}
      />
    </div>
  )
}

/** What was said in a chat, newest at the bottom. */
export function ChatMessages({ chat }: { chat: AiChat | null }) {
  const t = useI18n()
  // The key mounts a new list for another chat, so the initial index applies again and the chat
  // opens at its end.
  if (chat) return <Conversation key={chat.id} chat={chat} />
  return <p className="m-auto text-muted-foreground text-sm">{t(I18nKey.aiChat.noChatSelected)}</p>
}
