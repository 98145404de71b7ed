/*
 * Leads an app update from the first offer to the installation. Events from the main process drive
 * it: an available version leads to a question and the download, a finished download to a second
 * question, and an error or "nothing new" resets the state. The handlers run outside React and
 * write to the updater store, and the component reads that store to draw the progress dialog. Both
 * questions wait until no other dialog is in the way.
 */
import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { dialogIsFree } from '@renderer/components/dialog/question'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { Progress } from '@renderer/components/display/progress'
import { i18nT, useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { type HandlerMap, useListenManyIPC } from '@renderer/ipc/listen'
import { useUpdaterDataSelector, useUpdaterStore } from '@renderer/store/updater.store'
import { sendError, sendInfo } from '@renderer/utils/notification'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType } from '@shared/types/ipc'
import { humanFileSize } from '@shared/utils/file-size'

const { askUpdate, updateDownloaded, ...texts } = I18nKey.updater
/**
 * Taken from the store once at load, because the handlers below are plain functions that cannot
 * use hooks.
 */
const { actions } = useUpdaterStore.getState()

/**
 * Version 2.1.0 turns "Update" into "Update v2.1.0", and a null or empty version leaves the text
 * alone.
 */
const withVersion = (text: string, version: string | null) => (version ? `${text} v${version}` : text)

async function offerDownload({ version }: { version: string }): Promise<void> {
  await dialogIsFree()
  actions.init(version)
  const question = {
    title: withVersion(i18nT(askUpdate.title), version),
    body: askUpdate.message,
    actionButton: askUpdate.downloadNow,
  }
  // With automatic updates on, the question is skipped and the download starts at once. Otherwise
  // a refusal ends here, before the progress dialog opens.
  if (!useUpdaterStore.getState().autoUpdate && !(await showConfirm(question))) return
  actions.openModal()
  // The notice of a failure comes as an event, except when a firewall refused; the dialog must go either way.
  await ipcAction.updater.downloadUpdate().catch(actions.resetRuntime)
}

async function offerInstallation({ version }: { version: string }): Promise<void> {
  // The phase is set before the wait, so the store already knows that the download is done while
  // another dialog holds up the question.
  actions.markAwaitingAction(version)
  await dialogIsFree()
  const installsNow = await showConfirm({
    title: updateDownloaded.title,
    body: withVersion(i18nT(updateDownloaded.message), version),
    cancelButton: updateDownloaded.installNextTime,
    actionButton: updateDownloaded.installNow,
  })
  try {
    if (installsNow) {
      actions.markInstalling()
      // A true answer means that the app is quitting, so the installing phase is left in place. A
      // false one falls through to the reset below.
      if (await ipcAction.updater.quitAndInstall()) return
    } else {
      await ipcAction.updater.installNextTime()
    }
  } catch (error) {
    showFailure(error)
  }
  // Reached after a postponed installation, a failure, or a quit that did not happen, so the
  // dialog does not stay in its processing state.
  actions.resetRuntime()
}

/** A build without a release feed sends none of these. */
const UPDATER_EVENTS: HandlerMap = {
  [IpcMainSendType.UpdaterAvailable]: offerDownload,
  // The percentage is rounded to one decimal and turned back into a number, so 42.349 becomes 42.3
  // and 50 stays 50 without a trailing zero.
  [IpcMainSendType.UpdaterDownloadProgress]: (now) =>
    actions.markDownloading(Number(now.percent.toFixed(1)), humanFileSize(now.transferred), humanFileSize(now.total)),
  [IpcMainSendType.UpdaterDownloadFinish]: offerInstallation,
  [IpcMainSendType.UpdaterNotAvailable]: actions.resetRuntime,
  // The reset also applies when the error comes in the middle of a download, so no stale progress
  // is left behind.
  [IpcMainSendType.UpdaterError]: () => {
    sendError(I18nKey.error.checkUpdateFailed)
    actions.resetRuntime()
  },
}

export function AppUpdater() {
  const t = useI18n()
  const { opened, runtimePhase, progressPercent, transferred, total, updateVersion } = useUpdaterDataSelector()
  // In these two phases there are no more bytes to count, so a spinner replaces the sizes and a
  // note about the installation appears.
  const isProcessing = runtimePhase === 'postProcessing' || runtimePhase === 'installing'
  const activity = t(isProcessing ? I18nKey.common.processing : askUpdate.downloadInProgress)
  useListenManyIPC(() => UPDATER_EVENTS, [], [IpcMainSendType.UpdaterDownloadProgress])

  function close() {
    // Closing hides the dialog but cancels nothing, and the notice tells the user that the work
    // goes on. In other phases it closes silently.
    if (isProcessing || runtimePhase === 'downloading') sendInfo(texts.downloadInBackground)
    actions.dismissModal()
  }

  return (
    <QmModal
      opened={opened}
      size="md"
      title={withVersion(t(askUpdate.title), updateVersion)}
      bodyClassName="space-y-3"
      onClose={close}
    >
      <div className="flex items-center justify-between gap-3">
        <span>{activity}</span>
        <span className="text-muted-foreground text-xs tabular-nums">
          {isProcessing || !transferred ? <LoadingSpinner size={16} /> : `${transferred}/${total}`}
        </span>
      </div>
      <div className="flex items-center gap-3">
        <Progress value={progressPercent} aria-label={activity} className="flex-1" />
        <span className="w-10 text-right text-xs tabular-nums">{progressPercent}%</span>
      </div>
      {isProcessing && <p className="text-muted-foreground text-xs">{t(texts.status.installing)}</p>}
    </QmModal>
  )
}
