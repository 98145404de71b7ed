/*
 * Shows the dictations of the current space in a dialog, with a search box above the list and page
 * buttons below it. The rows, the total, the page window (offset, limit and search) and the error
 * live in the dictation history store; the components ask for changes through its actions and
 * render what it then holds. Mounting the list starts a load, typing starts a delayed search from
 * the first entry, and a page button moves the offset. An error in the store is passed on as a
 * notification and then cleared.
 */
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { getDictationHistoryEmptyStateSemantics } from '@renderer/components/display/dictation-history-empty-state'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { QmTextInput } from '@renderer/components/input/qm-text-input'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useDebouncedCallback } from '@renderer/components/use-debounced-callback'
import { spaceDisplayName } from '@renderer/features/spaces/space-name'
import {
  useDictationHistoryActionsSelector,
  useDictationHistoryDataSelector,
  useDictationHistoryStore,
} from '@renderer/store/dictation/dictation-history.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { AudioLines, Search } from 'lucide-react'
import { useCallback, useEffect } from 'react'
import { HistoryTable } from './history-table'
import { Pagination } from './pagination'

/**
 * The wait after typing before a search is sent, so that a word does not load the list once for
 * each letter.
 */
const SEARCH_DELAY_MS = 300

/**
 * Stands in for the table when the total is 0. `isSearching` tells a search without a match from a
 * space without dictations, and a button label is passed only when the semantics name an action.
 */
function EmptyHistory({ isSearching, onClose }: { isSearching: boolean; onClose: () => void }) {
  const t = useI18n()
  const { openSettingModal } = useWindowActionsSelector()
  const { title, description, action, settingsTab } = getDictationHistoryEmptyStateSemantics(isSearching)
  return (
    <DialogEmptyState
      className="flex-auto"
      icon={<AudioLines size={28} />}
      title={t(title)}
      description={t(description)}
      actionLabel={action && t(action)}
      onAction={() => {
        // Closes first, so that the history is not left open together with the settings.
        onClose()
        openSettingModal(settingsTab)
      }}
    />
  )
}

function History({ onClose }: { onClose: () => void }) {
  const t = useI18n()
  // The page window counts entries, while the page buttons count pages from 1. With 21 entries and
  // a limit of 10 there are 3 pages; offset 20 is page 3, its first row has number 21, and
  // pressing 2 loads from offset 10.
  const { histories, total, page, isLoading, error } = useDictationHistoryDataSelector()
  const { loadList, clearError } = useDictationHistoryActionsSelector()
  // The box also reports the text that it begins with, which must not turn a page back.
  const search = useCallback(
    (text: string) => {
      // Reads the store at the moment of the call, because the text of the last render may be out
      // of date and a dependency on it would give a new callback after each search. A new text
      // starts at offset 0, since the old offset may lie beyond the end of a shorter result.
      if (useDictationHistoryStore.getState().page.search !== text) void loadList({ search: text, offset: 0 })
    },
    [loadList],
  )

  // `void` keeps the promise from being returned, as React expects an effect to return nothing or
  // a cleanup function. No arguments are given, so the load uses the page and search that the
  // store already holds.
  useEffect(() => void loadList(), [loadList])
  useEffect(() => {
    if (!error) return
    sendError(error)
    // Once the error is gone from the store, the same failure happening again is a change and is
    // reported again.
    clearError()
  }, [error, clearError])

  // The spinner appears only while there are no rows, so turning a page keeps the old rows in view
  // until the new ones arrive. A search of nothing but spaces counts as no search when the empty
  // text is chosen.
  return (
    <>
      <QmTextInput
        placeholder={I18nKey.common.search}
        startIcon={<Search size={16} />}
        onChange={useDebouncedCallback(search, SEARCH_DELAY_MS)}
      />
      {isLoading && histories.length === 0 ? (
        <p className="flex flex-auto items-center justify-center gap-2 text-muted-foreground text-sm">
          <LoadingSpinner size={16} />
          {t(I18nKey.common.inLoading)}
        </p>
      ) : total === 0 ? (
        <EmptyHistory isSearching={page.search.trim() !== ''} onClose={onClose} />
      ) : (
        <>
          <div className="min-h-0 flex-auto *:max-h-full">
            <HistoryTable entries={histories} firstNumber={page.offset + 1} />
          </div>
          <Pagination
            total={Math.ceil(total / page.limit)}
            value={page.offset / page.limit + 1}
            onChange={(number) => loadList({ offset: (number - 1) * page.limit })}
          />
        </>
      )}
    </>
  )
}

/** The dictations of the current space, read anew at every opening. */
export function DictationHistoryModal({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const t = useI18n()
  // Finds nothing if no space has the current id; the dialog then gets the bare title without a
  // space name.
  const space = useSpaceStore(({ spaces, currentSpaceId }) => spaces.find(({ id }) => id === currentSpaceId))
  const { title, description } = I18nKey.dictation.history
  return (
    <QmModal
      opened={isOpen}
      onClose={onClose}
      title={space ? `${t(title)} - ${spaceDisplayName(space, t)}` : title}
      desc={description}
      size="3xl"
      className="h-176 max-h-[90vh]"
      bodyClassName="flex flex-col gap-3 overflow-hidden pb-4"
    >
      <History onClose={onClose} />
    </QmModal>
  )
}
