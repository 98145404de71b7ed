/*
 * Shows the downloads that run or wait, with a button to cancel them. Translation files from both
 * lists are merged into one row per model, and these rows come first. After them follow the other
 * running tasks and then the waiting ones, each in the order of the store. Cancelling goes by tag,
 * for one file or for a whole model.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { type DownloadTask, inferCategory } from '@renderer/store/download/task'
import type { DownloadData } from '@renderer/store/download.store'
import { useTransferDetails } from '@renderer/utils/download-progress'
import { memo } from 'react'
import { cancelDownloads } from '../requests/cancel-downloads'
import { calculateOpusMTGroup, expectedTagsOf, groupByModel, type OpusMTGroup } from '../translation-groups'
import { DownloadRow } from './download-row'
import { getDownloadStatus, getFriendlyTitle } from './labels'

/**
 * The task's category is inferred, and all three lists below must use the same test, or a task
 * would appear twice or not at all.
 */
const isTranslation = (task: DownloadTask) => inferCategory(task) === 'translation'

function RunningTaskRow({ task, progress, taskPhaseMap, cancelIdMap }: { task: DownloadTask } & DownloadData) {
  const t = useI18n()
  const { code, value } = getDownloadStatus(task.tag, progress, taskPhaseMap)
  const details = useTransferDetails(progress[task.tag])
  // Two conditions: the transfer is not through, and a cancel id is known for it. A task at 100
  // that is still being processed thus has no button.
  const canCancel = value < 100 && cancelIdMap[task.tag] !== undefined
  return (
    <DownloadRow
      title={getFriendlyTitle(task, t)}
      category={inferCategory(task)}
      status={code}
      details={details}
      percentage={value}
      onCancel={canCancel ? () => cancelDownloads([task.tag]) : undefined}
    />
  )
}

/**
 * Has nothing to measure yet, so it stands at 0. It can be cancelled without a cancel id, unlike a
 * running task.
 */
function WaitingTaskRow({ task }: { task: DownloadTask }) {
  const t = useI18n()
  return (
    <DownloadRow
      title={getFriendlyTitle(task, t)}
      category={inferCategory(task)}
      status="pending"
      percentage={0}
      onCancel={() => cancelDownloads([task.tag])}
    />
  )
}

/**
 * Cancels by the model's full list of files, so that those still waiting for a slot do not start
 * after the running ones have stopped.
 */
function OpusMTGroupRow({ groupKey, name, status, weightedProgress, canCancel }: OpusMTGroup) {
  return (
    <DownloadRow
      title={name}
      category="translation"
      status={status}
      percentage={weightedProgress}
      onCancel={canCancel ? () => cancelDownloads(expectedTagsOf(groupKey)) : undefined}
    />
  )
}

export const RunningTaskList = memo(function RunningTaskList(downloads: DownloadData) {
  const { waiting, running, progress, cancelIdMap, history } = downloads
  // Running and waiting files are grouped together: with a limit of 2, a model of seven files has
  // two running and five waiting, and still makes one row.
  const translationTags = [...running, ...waiting].filter(isTranslation).map(({ tag }) => tag)
  // Tells the group which of its tags have not started, as the merged list no longer shows it.
  const waitingTags = waiting.map(({ tag }) => tag)
  return (
    <>
      {groupByModel(translationTags, (tag) => tag).map(([key, tags]) => (
        <OpusMTGroupRow
          key={key}
          {...calculateOpusMTGroup(
            key,
            tags,
            progress,
            cancelIdMap,
            history,
            tags.filter((tag) => waitingTags.includes(tag)),
          )}
        />
      ))}
      {running
        .filter((task) => !isTranslation(task))
        .map((task) => (
          <RunningTaskRow key={task.tag} task={task} {...downloads} />
        ))}
      {waiting
        .filter((task) => !isTranslation(task))
        .map((task) => (
          <WaitingTaskRow key={task.tag} task={task} />
        ))}
    </>
  )
})
