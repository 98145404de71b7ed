/*
 * Shows the spaces as a list that can be searched and sorted, and lets the user choose, edit,
 * delete or create one. The spaces, the query, the order and the counts live in the space store;
 * the component itself keeps just the state of the nested form. Choosing is handed to
 * `useChooseSpace`, editing and creating to `SpaceFormDialog`. Deleting is handled here: a
 * question, the removal, then a reload of what the removal has touched.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { QmTextInput } from '@renderer/components/input/qm-text-input'
import { QmDropdownMenu } from '@renderer/components/overlay/qm-dropdown-menu'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useAiStore } from '@renderer/store/ai.store'
import { useDictationHistoryStore } from '@renderer/store/dictation/dictation-history.store'
import { useLinkTranscriptionHistoryStore } from '@renderer/store/link-history.store'
import { useMediaStore } from '@renderer/store/media.store'
import { useSpaceActionsSelector, useSpaceDataSelector } from '@renderer/store/space.store'
import { useWatchStore } from '@renderer/store/watch.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { Space } from '@shared/types/records'
import { ArrowDownUp, Plus, Search } from 'lucide-react'
import { useEffect, useState } from 'react'
import { SpaceFormDialog } from './space-form-dialog'
import { SpaceRow } from './space-row'
import { getVisibleSpaces } from './space-rules'
import { useChooseSpace } from './use-choose-space'

const texts = I18nKey.space
/**
 * The values serve twice: they pick the label here, and `sortSpaces` reads the two dates from a
 * space by these very names.
 */
const SORT_OPTIONS = (['name', 'createdAt', 'updatedAt'] as const).map((value) => ({
  value,
  label: I18nKey.common.sort[value],
}))

/** For requests whose failure the store has logged, and without which one can go on. */
const ignore = () => {}

export function SpacesDialog({ opened, onClose }: { opened: boolean; onClose: () => void }) {
  const t = useI18n()
  const confirm = useConfirm()
  const { spaces, currentSpaceId, isSwitchingSpace, searchQuery, spaceSortBy, mediaCounts } = useSpaceDataSelector()
  const { setSearchQuery, setSpaceSortBy, loadMediaCounts, removeSpace, getDefaultSpace } = useSpaceActionsSelector()
  // `onClose` runs when the user leaves for the link tasks. A change of space that goes through
  // leaves this dialog open.
  const chooseSpace = useChooseSpace(onClose)
  // The serial gives each opening a fresh form.
  const [form, setForm] = useState<{ isOpen: boolean; serial: number; space?: Space }>({ isOpen: false, serial: 0 })
  // The serial is the form's `key`, so raising it from 1 to 2 mounts a new form whose fields start
  // from `space`, or empty without one. Closing alters `isOpen` alone, so the form keeps its title
  // and content while it goes away.
  const openForm = (space?: Space) => setForm({ isOpen: true, serial: form.serial + 1, space })
  const visible = getVisibleSpaces(spaces, searchQuery, spaceSortBy)

  useEffect(() => {
    // The query lives in the store and would outlast the dialog, so it is cleared on opening as
    // well as on closing. The counts are asked for on opening only.
    setSearchQuery('')
    if (opened) loadMediaCounts().catch(ignore)
  }, [opened, setSearchQuery, loadMediaCounts])

  // `currentSpaceId` is the value from the render in which the button was pressed, not one read
  // after the removal. With 1 as the default, deleting 2 while 1 is shown reloads the lists;
  // deleting 2 while 2 itself is shown ends before that.
  async function handleDeleteSpace(spaceId: number): Promise<void> {
    const question = { title: texts.confirmDelete, body: texts.confirmDeleteMessage }
    if (!(await confirm({ ...question, actionButtonVariant: 'destructive' }))) return
    try {
      await removeSpace(spaceId)
    } catch {
      // Nothing was removed, so counts and lists need no reload.
      return void sendError(texts.messages.removeFailed)
    }
    // A failure here is swallowed so that the lists below are still reloaded.
    await loadMediaCounts().catch(ignore)
    // The default space has taken in all that the removed one held. When it is the one shown, no change of space makes
    // its lists load anew.
    if (currentSpaceId !== getDefaultSpace()?.id) return
    // The loads run side by side, and `allSettled` lets the others finish when one fails. It also
    // keeps a rejection from reaching the row, which drops the promise.
    await Promise.allSettled([
      useWatchStore.getState().actions.loadConfigs(currentSpaceId),
      useMediaStore.getState().actions.loadList(),
      useLinkTranscriptionHistoryStore.getState().actions.loadList(),
      useAiStore.getState().actions.loadList(),
      useDictationHistoryStore.getState().actions.loadRecentList(),
    ])
  }

  // A space without a count shows 0, which is also what the rows show until the counts arrive. The
  // empty state needs a query: with no query and no spaces the area stays blank. The create button
  // wraps `openForm` in a function, or the click event would be taken for the space to edit.
  return (
    <QmModal
      withFooter
      withFooterBorder
      size="xl"
      opened={opened}
      onClose={onClose}
      title={texts.selectWorkspace}
      desc={texts.dialogSubtitle}
      contentTestId="workspace-selector-dialog"
      bodyClassName="p-0"
      footer={<p className="mr-auto text-muted-foreground text-xs">{t(texts.footerText)}</p>}
    >
      <div className="flex items-center gap-1.5 px-6 pt-1 pb-3">
        <QmTextInput
          className="h-8"
          placeholder={texts.searchSpaces}
          startIcon={<Search size={14} />}
          onChange={setSearchQuery}
        />
        <QmDropdownMenu
          radioMode
          options={SORT_OPTIONS}
          value={spaceSortBy}
          onValueChange={setSpaceSortBy}
          icon={<ArrowDownUp size={16} />}
          tooltip={I18nKey.common.sort.label}
        />
        <QmButton
          size="sm"
          label={texts.createNewSpace}
          leftSection={<Plus size={14} />}
          data-testid="workspace-selector-create-space-button"
          onClick={() => openForm()}
        />
      </div>
      <ScrollArea className="h-[min(22rem,50vh)]">
        <ul className="space-y-2 px-6 pb-4 empty:hidden">
          {visible.map((space) => (
            <SpaceRow
              key={space.id}
              space={space}
              isCurrent={space.id === currentSpaceId}
              count={mediaCounts[space.id] ?? 0}
              isSwitching={isSwitchingSpace}
              onChoose={() => chooseSpace(space.id)}
              onEdit={() => openForm(space)}
              onDelete={() => handleDeleteSpace(space.id)}
            />
          ))}
        </ul>
        {visible.length === 0 && searchQuery.trim() && (
          <DialogEmptyState
            icon={<Search size={24} />}
            title={t(texts.noSpacesFound)}
            description={t(texts.noSpacesFoundDescription)}
          />
        )}
      </ScrollArea>
      <SpaceFormDialog
        key={form.serial}
        opened={form.isOpen}
        space={form.space}
        onClose={() => setForm((last) => ({ ...last, isOpen: false }))}
      />
    </QmModal>
  )
}
