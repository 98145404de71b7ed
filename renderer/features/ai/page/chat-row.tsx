/*
 * Draws one chat of the sidebar as a button that opens it, with its context menu around it. What
 * can change often, being open or busy, is read from the store as a boolean within the row.
 * Together with memo this spares the long list: when another chat is opened, just the row left and
 * the row entered have a new value to draw.
 */
import { RelativeTime } from '@renderer/components/display/relative-time'
import { ShimmerBar } from '@renderer/components/display/shimmer-bar'
import { openMenuByKey } from '@renderer/components/overlay/context-menu'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useAiStore } from '@renderer/store/ai.store'
import { cn } from '@renderer/utils/cn'
import { showFailure } from '@renderer/utils/show-failure'
import type { ListedAiChat } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { Sparkles } from 'lucide-react'
import { memo } from 'react'
import { ChatListContextMenu } from './chat-list-context-menu'

export const ChatRow = memo(function ChatRow({ chat }: { chat: ListedAiChat }) {
  const t = useI18n()
  const { id, title, messageCount, updatedAt } = chat
  const isOpen = useAiStore((store) => store.aiChat?.id === id)
  // A key's presence counts here, not its value: an entry set to false would still shimmer, so
  // finished work must delete its key.
  const isBusy = useAiStore((store) => id in store.chatMessageLoading || id in store.chatTitleLoading)
  const { loadBy } = useAiStore((store) => store.actions)
  // The row is 58 px high at the usual root font size: 56 from h-14 and 2 from the wrapper's
  // pb-0.5. The sidebar's defaultItemHeight relies on this sum, so change both together.
  return (
    <ChatListContextMenu chat={chat}>
      <div className="px-2 pb-0.5">
        <button
          type="button"
          aria-current={isOpen || undefined}
          className={cn(
            'qm-motion-highlight -outline-offset-2 flex h-14 w-full flex-col justify-center gap-1 rounded-lg px-2.5 text-left',
            isOpen ? 'bg-primary/10 forced-colors:border' : 'hover:bg-accent',
          )}
          onClick={() => loadBy(id).catch(showFailure)}
          onKeyDown={openMenuByKey}
        >
          <span className="flex w-full items-center gap-1.5">
            {isBusy && (
              <ShimmerBar as="span" variant="icon" className="shrink-0 text-primary">
                <Sparkles size={12} />
              </ShimmerBar>
            )}
            <span className={cn('truncate font-medium text-sm', isOpen && 'text-primary')}>{title}</span>
          </span>
          <span className="truncate text-muted-foreground text-xs">
            {t(I18nKey.aiChat.messageCount, { count: messageCount })} • <RelativeTime date={updatedAt} />
          </span>
        </button>
      </div>
    </ChatListContextMenu>
  )
})
