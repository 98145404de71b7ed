/*
 * Shows the downloads that ended without success and offers to queue them again. The dialog first
 * reduces the history with unfinishedOf and passes the result to HistoryTaskList. There the files
 * of a translation model are gathered into one row, while any other entry gets a row of its own.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import type { DownloadHistoryEntry } from '@renderer/store/download/task'
import { memo } from 'react'
import { queueDownload } from '../requests/queue-model'
import { expectedTagsOf, groupByModel, meanOverFiles } from '../translation-groups'
import { DownloadRow } from './download-row'
import { getFriendlyTitle } from './labels'

/** Of each tag whose last attempt failed or was cancelled, that attempt. */
export function unfinishedOf(history: DownloadHistoryEntry[]): DownloadHistoryEntry[] {
  // A later entry replaces an earlier one with the same tag, so the history must run from oldest
  // to newest. A failure followed by a success leaves the success, which the filter then drops.
  const latest = new Map(history.map((entry) => [entry.task.tag, entry]))
  return [...latest.values()].filter(({ status }) => status === 'failed' || status === 'cancelled')
}

/**
 * The error stands in where an entry has no reason.
 */
function HistoryTaskRow({ task, error, reason = error, category, status, progress }: DownloadHistoryEntry) {
  const t = useI18n()
  return (
    <DownloadRow
      {...{ category, status }}
      error={reason}
      title={getFriendlyTitle(task, t)}
      percentage={progress}
      onRetry={() => queueDownload(task)}
    />
  )
}

function OpusMTHistoryGroupRow({ groupKey, entries }: { groupKey: string; entries: DownloadHistoryEntry[] }) {
  // Puts the files in the model's own order, whatever the order in which they ended. That is also
  // the order in which a retry queues them.
  const files = expectedTagsOf(groupKey).flatMap((tag) => entries.filter(({ task }) => task.tag === tag))
  // One failed file makes the whole model failed; it counts as cancelled only when none has
  // failed.
  const failure = entries.find(({ status }) => status === 'failed')
  return (
    <DownloadRow
      title={groupKey}
      error={failure?.reason ?? failure?.error}
      category="translation"
      status={failure ? 'failed' : 'cancelled'}
      percentage={meanOverFiles(files.map(({ progress }) => progress))}
      onRetry={() => {
        // Files that have succeeded are not among the entries, so they are not downloaded again.
        for (const { task } of files) queueDownload(task)
      }}
    />
  )
}

export const HistoryTaskList = memo(function HistoryTaskList({ entries }: { entries: DownloadHistoryEntry[] }) {
  const translations = entries.filter(({ category }) => category === 'translation')
  const groups = groupByModel(translations, ({ task }) => task.tag).sort(([one], [other]) => one.localeCompare(other))
  // Newest first. The filter makes a new array, so the sort does not touch the one from the props.
  const others = entries
    .filter(({ category }) => category !== 'translation')
    .sort((one, other) => other.startedAt - one.startedAt)
  return (
    <>
      {groups.map(([key, files]) => (
        <OpusMTHistoryGroupRow key={key} groupKey={key} entries={files} />
      ))}
      {others.map((entry) => (
        <HistoryTaskRow key={entry.task.tag} {...entry} />
      ))}
    </>
  )
})
