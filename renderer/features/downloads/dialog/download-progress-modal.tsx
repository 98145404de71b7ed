/*
 * Lists the downloads that run, wait or ended without success, in one table. It takes the lists
 * from the download store, reduces the history to the unfinished attempts, and hands live and past
 * tasks to two row lists that share the table's body. When there is nothing to list, it shows an
 * empty state whose button leads to the download settings.
 */
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { Badge } from '@renderer/components/display/badge'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { Table, TableBody, TableHead, TableHeader, TableRow } from '@renderer/components/display/table'
import { useI18n } from '@renderer/components/text/use-i18n'
import { isDownloadWaiting, useDownloadDataSelector } from '@renderer/store/download.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import { SettingTabType } from '@shared/types/enums'
import { Download } from 'lucide-react'
import { useMemo } from 'react'
import { COLUMNS } from './download-row'
import { HistoryTaskList, unfinishedOf } from './history-task-list'
import { RunningTaskList } from './running-task-list'

const texts = I18nKey.download

const downloadDialogSemantics = {
  description: texts.description,
  emptyState: texts.emptyState,
  /** Where the empty state's button leads. */
  settingsTab: SettingTabType.Downloads,
}

/**
 * The dialog keeps no state of its own: the parent decides through opened whether it shows, and
 * onClose asks the parent to change that.
 */
export function DownloadProgressModal({ opened, onClose }: { opened: boolean; onClose: () => void }) {
  const t = useI18n()
  const { description, emptyState, settingsTab } = downloadDialogSemantics
  const downloads = useDownloadDataSelector()
  const { openSettingModal } = useWindowActionsSelector()
  const { waiting, running, history } = downloads
  // The history keeps the failed attempt while its retry waits, so without the filter the same tag
  // would show twice. Passing the waiting list of this render, instead of letting the helper look
  // elsewhere, keeps the result in step with the memo's dependencies. The memo also gives
  // HistoryTaskList the same array while only progress changes, so its own memo can skip the
  // render.
  const unfinished = useMemo(
    // A retry that waits for a slot has a row of its own already.
    () => unfinishedOf(history).filter(({ task }) => !isDownloadWaiting(task.tag, { waiting })),
    [history, waiting],
  )
  // Counts files, not rows: a translation model with seven files under way adds 7, though they
  // share one row.
  const count = waiting.length + running.length + unfinished.length

  // This dialog is closed as well as the settings opened, so that the two do not stand on top of
  // each other.
  function openModelLibrary() {
    onClose()
    openSettingModal(settingsTab)
  }

  return (
    <QmModal opened={opened} onClose={onClose} size="3xl" title={texts.title} desc={description}>
      {count === 0 ? (
        <DialogEmptyState
          icon={<Download size={28} />}
          title={t(emptyState.title)}
          description={t(emptyState.description)}
          actionLabel={t(emptyState.action)}
          onAction={openModelLibrary}
        />
      ) : (
        <>
          <h3 className="mb-2 flex items-center gap-2 font-medium text-sm">
            {t(texts.sections.active)}
            <Badge variant="pill" shape="pill" className="px-2 py-0 tabular-nums">
              {count}
            </Badge>
          </h3>
          <div className="overflow-hidden rounded-lg border">
            <Table>
              <TableHeader>
                <TableRow>
                  {Object.values(COLUMNS).map(({ label, className }) => (
                    <TableHead key={label} className={className}>
                      {t(label)}
                    </TableHead>
                  ))}
                </TableRow>
              </TableHeader>
              <TableBody scrollable maxHeight="50vh">
                <RunningTaskList {...downloads} />
                <HistoryTaskList entries={unfinished} />
              </TableBody>
            </Table>
          </div>
        </>
      )}
    </QmModal>
  )
}
