/*
 * Shows the chats that match the search, in the chosen order, under a header with search, sorting
 * and a button for a new chat. Search text and order live in useAiStore: the header writes them,
 * useShownChats reads them and derives the list, and the virtualized area draws a ChatRow for each
 * result. An effect keeps the open chat in view.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { QmTextInput } from '@renderer/components/input/qm-text-input'
import { usePageActiveEffect } from '@renderer/components/layout/page-activity'
import { QmDropdownMenu } from '@renderer/components/overlay/qm-dropdown-menu'
import {
  VirtualizedScrollArea,
  type VirtualizedScrollAreaHandle,
} from '@renderer/components/scroll/virtualized-scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { type AiChatSortBy, useAiStore } from '@renderer/store/ai.store'
import { showFailure } from '@renderer/utils/show-failure'
import type { ListedAiChat } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { searchable } from '@shared/utils/searchable'
import { ArrowDownUp, Plus, Search } from 'lucide-react'
import { useMemo, useRef } from 'react'
import { ChatRow } from './chat-row'
import { addDefaultChat } from './new-chat'

const { aiChat: texts, common } = I18nKey

/**
 * Typed as a Record over AiChatSortBy, so a new way of sorting does not compile until it has a
 * comparison here.
 */
const COMPARE: Record<AiChatSortBy, (a: ListedAiChat, b: ListedAiChat) => number> = {
  // ISO times of one width: their order as texts is their order in time.
  updatedAt: (a, b) => b.updatedAt.localeCompare(a.updatedAt),
  createdAt: (a, b) => b.createdAt.localeCompare(a.createdAt),
  // Titles rise from A to Z, whereas both times above compare b with a and so put the latest
  // first.
  title: (a, b) => a.title.localeCompare(b.title),
}

const SORT_OPTIONS = [
  { value: 'updatedAt', label: common.sort.updatedAt },
  { value: 'createdAt', label: common.sort.createdAt },
  { value: 'title', label: common.sort.name },
] as const

function useShownChats(): ListedAiChat[] {
  const aiChatList = useAiStore((store) => store.aiChatList)
  const search = searchable(useAiStore((store) => store.aiChatSearchVal))
  const sortBy = useAiStore((store) => store.aiChatSortBy)
  return useMemo(() => {
    // Both sides pass through searchable, so they are compared in the same form. The trim only
    // detects a blank search, which shows all chats; the text that is looked for is not trimmed
    // here.
    const isWanted = ({ title }: ListedAiChat) => !search.trim() || searchable(title).includes(search)
    // sort works in place, but on the new array that filter returns. Sorting aiChatList directly
    // would reorder the store's state, whose first entry the page opens by default.
    return aiChatList.filter(isWanted).sort(COMPARE[sortBy])
  }, [aiChatList, search, sortBy])
}

export function ChatSidebar() {
  const t = useI18n()
  const chats = useShownChats()
  const openId = useAiStore((store) => store.aiChat?.id)
  const sortBy = useAiStore((store) => store.aiChatSortBy)
  const { setSearchVal, setSortBy } = useAiStore((store) => store.actions)
  const list = useRef<VirtualizedScrollAreaHandle<ListedAiChat>>(null)
  // Runs on a change of the open chat or of the number shown, not on each new list, so a changed
  // title or time does not pull the list away from where the user has scrolled. An open chat that
  // the search hides has index -1 and causes no scrolling.
  usePageActiveEffect(() => {
    const index = chats.findIndex(({ id }) => id === openId)
    if (index >= 0) list.current?.scrollToIndex(index)
  }, [openId, chats.length])

  return (
    <section
      aria-label={t(texts.selectChat)}
      className="flex w-60 shrink-0 select-none flex-col border-r sm:w-64 md:w-76"
    >
      <header className="flex h-12 shrink-0 items-center gap-1 px-3">
        <QmTextInput placeholder={texts.searchPlaceholder} startIcon={<Search size={14} />} onChange={setSearchVal} />
        <QmDropdownMenu<AiChatSortBy>
          radioMode
          icon={<ArrowDownUp size={14} />}
          tooltip={common.sort.label}
          options={SORT_OPTIONS}
          value={sortBy}
          onValueChange={setSortBy}
        />
        <QmTooltipButton
          size="icon"
          variant="ghost"
          tooltip={common.add}
          leftSection={<Plus size={16} />}
          data-testid="ai-chat-sidebar-add-chat-button"
          onClick={() => addDefaultChat().catch(showFailure)}
        />
      </header>
      <div className="min-h-0 flex-1">
        <VirtualizedScrollArea<ListedAiChat>
          ref={list}
          data={chats}
          defaultItemHeight={58}
          computeItemKey={(_index, chat) => chat.id}
          itemContent={(_index, chat) => <ChatRow chat={chat} />}
          renderEmpty={() => <p className="text-muted-foreground text-sm">{t(common.noResult)}</p>}
        />
      </div>
    </section>
  )
}
