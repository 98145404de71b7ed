/*
 * Takes one download from its start to its final state. The task is entered in the store, the main
 * process is asked for the file, and its answer leads to post-processing, a failure, a
 * cancellation, or, while the app quits, to no change in the store at all. A rejected request is
 * turned into a failed answer, so both kinds of failure take the same path. The ending that comes
 * back closes the logged operation.
 */
import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { observeOperation } from '@renderer/services/log'
import { registerQuitStep } from '@renderer/services/pending-saves'
import { useConfigStore } from '@renderer/store/config.store'
import type { DownloadTask } from '@renderer/store/download/task'
import { getDownloadStoreState } from '@renderer/store/download.store'
import { useDownloadConfigStore } from '@renderer/store/download-settings.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { isI18nKey } from '@shared/i18n/key-in-message'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { OperationCollector } from '@shared/log/observe'
import { type DownloadRequest, type DownloadResponse, DownloadResult } from '@shared/types/download'
import { reloadDownloadedModels } from '../requests/queue-model'
import { formatDetailedErrorMessage } from './error-texts'

type Ending = Parameters<OperationCollector['end']>[0]

/**
 * Read once at import, so this relies on the store never replacing its actions object.
 */
const { actions } = getDownloadStoreState()

/**
 * Nothing sets it back: once the app has begun to quit, a download that breaks off counts as
 * interrupted, not as failed or cancelled.
 */
let isQuitting = false
registerQuitStep(async () => {
  isQuitting = true
})

let lastCancelId = 0

/** The time, moved on where two tasks start within one millisecond. */
function nextCancelId(): number {
  // With a last id of 1000 and the clock still at 1000, the next is 1001. Ids keep rising even if
  // the clock is set back.
  lastCancelId = Math.max(Date.now(), lastCancelId + 1)
  return lastCancelId
}

export function buildDownloadRequestPayload(task: DownloadTask, cancelId: number): DownloadRequest {
  const { url, savePath: path, tag, downloadFileName, finalFileName, sizeBytes, sha256 } = task
  // An empty list counts as none, so the request has at least the task's own url as a source.
  const sources = task.sources?.length ? task.sources : [url]
  return { url, path, tag, cancelId, sources, downloadFileName, finalFileName, sizeBytes, sha256 }
}

/**
 * Without details of its own, the error stands in for them. An errorKey gets the detailed text;
 * otherwise the general text comes first, followed by the details if there are any.
 */
function failureText({ errorKey, error, details = error }: DownloadResponse): string {
  const proxyEnabled = useDownloadConfigStore.getState().proxy.enabled
  if (errorKey) return formatDetailedErrorMessage(i18nT, { message: errorKey, details }, { proxyEnabled })
  return [I18nKey.error.downloadFailed, details].flatMap((text) => (text ? [i18nT(text)] : [])).join(': ')
}

/**
 * Three texts for three readers: error is the raw cause for history and log, reason is what the
 * user sees, and message names the step in the log.
 */
function fail(tag: string, error: string | undefined, reason: string, message: string): Ending {
  actions.finishRunTask(tag, true)
  actions.setHistoryStatus(tag, 'failed', error, reason)
  // The files of one model fail together, and say so once.
  sendError(reason, { id: reason })
  return { status: 'fail', message, extra: { error } }
}

/** For a task that an earlier page has left: its own last step went with that page. */
const reloadAllModels = () =>
  Promise.all([reloadDownloadedModels(), useTranslationStore.getState().actions.reloadDownloadedModels()])

async function unpack({ savePath, isRemoveZip }: DownloadTask): Promise<void> {
  await ipcAction.utils.unpackZip(savePath, useConfigStore.getState().modelSaveLocation)
  // A removal that answers false is thrown like any other error, so finish records the task as
  // failed although its files are unpacked.
  if (isRemoveZip && !(await ipcAction.file.remove(savePath))) throw new Error(`Could not remove ${savePath}`)
}

/**
 * The task stays in running until unpacking and its callback are done, so it keeps its place among
 * the concurrent downloads and isn't called completed too early. An error in either step ends in
 * fail.
 */
async function finish(task: DownloadTask, { isUnpacked }: DownloadResponse): Promise<Ending> {
  const { tag } = task
  actions.updateProgress(tag, 100)
  actions.setHistoryProgress(tag, 100)
  actions.setTaskPhase(tag, 'postProcessing')
  try {
    if (task.isZip && !isUnpacked) await unpack(task)
    await (task.finishCallback ?? reloadAllModels)()
  } catch (thrown) {
    const error = tryGetErrorMessage(thrown)
    // 'error.diskFull' is a key and is shown as such; 'damaged' isn't, so the user gets the
    // general text and only the history and the log keep the word.
    return fail(tag, error, isI18nKey(error) ? error : I18nKey.error.downloadFailed, 'Post-processing failed')
  }
  actions.finishRunTask(tag)
  actions.setHistoryStatus(tag, 'completed')
  if (task.hasMessage) sendSuccess(I18nKey.success.downloadSuccess, { variant: 'hud' })
  return { status: 'success', message: 'Download finished and post-processed' }
}

/**
 * The order of the checks matters. A finished file is processed even while the app quits, but a
 * failed or cancelled answer is then ignored, which leaves the task in the store as running.
 */
async function conclude(task: DownloadTask, response: DownloadResponse): Promise<Ending> {
  if (response.result === DownloadResult.Finish) return finish(task, response)
  // Its download ends with the page, and the next start takes it from the store.
  if (isQuitting) return { status: 'cancel', message: 'Left for the next start' }
  if (response.result === DownloadResult.Failed) {
    return fail(task.tag, response.error, failureText(response), 'Download failed')
  }
  actions.cancelDownload(task.tag)
  actions.setHistoryStatus(task.tag, 'cancelled')
  return { status: 'cancel', message: 'Download cancelled' }
}

/** The task is in `running` as soon as this returns its promise. Every outcome goes to the store and to the user. */
export function runDownloadTask(task: DownloadTask, onAnswered: () => void): Promise<void> {
  const { tag, url, savePath, isZip, isRemoveZip: removeZip, category } = task
  // The store is filled before anything is awaited, so a caller that counts running tasks right
  // after this call already finds this one.
  const cancelId = nextCancelId()
  actions.startDownload(task)
  actions.addHistoryStart(task)
  actions.setCancelId(tag, cancelId)

  return observeOperation({
    event: 'download.center.process-task',
    context: { tag, url, savePath, isZip, removeZip, category },
    handler: async (collector) => {
      collector.addMessage('Download started')
      const response = await ipcAction.download
        .file(buildDownloadRequestPayload(task, cancelId))
        .catch((error): DownloadResponse => ({ result: DownloadResult.Failed, error: tryGetErrorMessage(error) }))
      // Must come before conclude: progress still waiting in a batch is dropped once the task is
      // no longer running.
      onAnswered()
      collector.end(await conclude(task, response))
      // The screens of the models show what a download that broke off has left.
      if (response.result !== DownloadResult.Finish) await reloadDownloadedModels().catch(() => {})
    },
  })
}
