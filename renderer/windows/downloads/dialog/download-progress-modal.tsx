/*
 * Shows a dialog with the running downloads and those that unfinishedOf picks from the history.
 * Both come from the download store and become rows of one table, the running ones first, under a
 * common count. When there are none, an empty state takes the table's place and offers a way to
 * the download settings.
 */
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { Badge } from '@renderer/components/display/badge'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { Table, TableBody, TableHead, TableHeader, TableRow } from '@renderer/components/display/table'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useDownloadDataSelector } from '@renderer/store/download.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import { SettingTabType } from '@shared/types/enums'
import { Download } from 'lucide-react'
import { useMemo } from 'react'
import { COLUMNS } from './download-row'
import { HistoryTaskList, unfinishedOf } from './history-task-list'
import { RunningTaskList } from './running-task-list'

/**
 * These are translation keys, not words. The modal takes its title and description as keys, while
 * the other texts are translated here.
 */
const texts = I18nKey.download

export function DownloadProgressModal({ opened, onClose }: { opened: boolean; onClose: () => void }) {
  const t = useI18n()
  const downloads = useDownloadDataSelector()
  const { openSettingModal } = useWindowActionsSelector()
  // The count and the rows share this one list, so they cannot disagree. It is worked out again
  // only when the history itself changes, not with each step of a running download.
  const unfinished = useMemo(() => unfinishedOf(downloads.history), [downloads.history])
  // Two running and one unfinished download give 3 in the badge, and 0 selects the empty state.
  const count = downloads.running.length + unfinished.length

  // This dialog is told to close first, so that the settings do not open on top of it.
  function openModelLibrary() {
    onClose()
    openSettingModal(SettingTabType.Downloads)
  }

  // The header cells use their label as React key, so no two columns may share a label.
  return (
    <QmModal opened={opened} onClose={onClose} size="3xl" title={texts.title} desc={texts.description}>
      {count === 0 ? (
        <DialogEmptyState
          icon={<Download size={28} />}
          title={t(texts.emptyState.title)}
          description={t(texts.emptyState.description)}
          actionLabel={t(texts.emptyState.action)}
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
