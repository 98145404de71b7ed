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
} from '@renderer/store/dictation/dictation-history.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { sendError } from '@renderer/utils/notification'
import type { DictationHistory } from '@shared/dictation/history'
import { I18nKey } from '@shared/i18n/keys'
import { AudioLines, Search } from 'lucide-react'
import { useCallback, useEffect, useState } from 'react'
import { HistoryTable } from './history-table'
import { Pagination } from './pagination'

const PAGE_SIZE = 10
const SEARCH_DELAY_MS = 300

function searchHistory(histories: DictationHistory[], query: string): DictationHistory[] {
  if (!query.trim()) return histories
  const wanted = query.toLowerCase()
  return histories.filter(({ content, aiOutput, model }) =>
    [content, aiOutput, model].some((text) => text?.toLowerCase().includes(wanted)),
  )
}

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
        onClose()
        openSettingModal(settingsTab)
      }}
    />
  )
}

function History({ onClose }: { onClose: () => void }) {
  const t = useI18n()
  const { histories, isLoading, error } = useDictationHistoryDataSelector()
  const { loadList, clearError } = useDictationHistoryActionsSelector()
  const [{ query, chosenPage }, setView] = useState({ query: '', chosenPage: 1 })
  // The box also reports the text that it begins with, which must not turn a page back.
  const search = useCallback(
    (text: string) => setView((view) => (view.query === text ? view : { query: text, chosenPage: 1 })),
    [],
  )

  useEffect(() => void loadList(), [loadList])
  useEffect(() => {
    if (!error) return
    sendError(error)
    clearError()
  }, [error, clearError])

  const found = searchHistory(histories, query)
  const pageCount = Math.ceil(found.length / PAGE_SIZE)
  // The last page may have lost its last row.
  const page = Math.max(1, Math.min(chosenPage, pageCount))
  const start = (page - 1) * PAGE_SIZE
  return (
    <>
      <QmTextInput
        placeholder={I18nKey.common.search}
        startIcon={<Search size={16} />}
        onChange={useDebouncedCallback(search, SEARCH_DELAY_MS)}
      />
      {isLoading ? (
        <p className="flex flex-auto items-center justify-center gap-2 text-muted-foreground text-sm">
          <LoadingSpinner size={16} />
          {t(I18nKey.common.inLoading)}
        </p>
      ) : found.length === 0 ? (
        <EmptyHistory isSearching={query.trim() !== ''} onClose={onClose} />
      ) : (
        <>
          <div className="min-h-0 flex-auto *:max-h-full">
            <HistoryTable entries={found.slice(start, start + PAGE_SIZE)} firstNumber={start + 1} />
          </div>
          <Pagination total={pageCount} value={page} onChange={(number) => setView({ query, chosenPage: number })} />
        </>
      )}
    </>
  )
}

/** The dictations of the current space, read anew at every opening. */
export function DictationHistoryModal({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const t = useI18n()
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
