import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import { quitGuard } from '@main/shell/quit/quit-guard'
import { app } from '@platform'
import { BUILD } from '@shared/build-settings'
import { errorCode, serializeErrorForLog, tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { isNewerVersion, readReleaseFeed, type UpdateInfo } from './release-feed'
import { installStagedUpdate, stageUpdate } from './update-package'

export interface UpdateCheckResult {
  updateInfo: UpdateInfo
}

/** Checks the release feed, downloads a newer build and swaps it in while the process exits. */
export class UpdaterAction {
  private isInit = false
  private autoDownload = false
  private available?: UpdateInfo
  private downloaded?: UpdateInfo
  private download?: Promise<void>
  private installsOnExit = false

  /** Checks once in a run of the application. Later calls, and builds without a feed, answer null. */
  async init(): Promise<UpdateCheckResult | null> {
    if (this.isInit) return null
    this.isInit = true
    return this.check()
  }

  /** False in a build without a release feed, where checking for updates should not be offered. */
  async isEnabled(): Promise<boolean> {
    return Boolean(await findFeedUrl())
  }

  /** True when the running version is the feed's latest. A newer one is announced on "updater.available". */
  async checkUpdate(): Promise<boolean> {
    OBS_LOGGER.info({ event: 'updater.check-update-for-now' })
    return (await this.check())?.updateInfo.version === CONFIG.version
  }

  setAutoUpdate(on: boolean): void {
    this.autoDownload = on
  }

  /** A call during a download joins it. */
  downloadUpdate(): Promise<void> {
    this.download ??= reportingErrors(() => this.stage()).finally(() => {
      this.download = undefined
    })
    return this.download
  }

  installNextTime(): void {
    this.assertDownloaded()
    if (this.installsOnExit) return
    this.installsOnExit = true
    process.once('exit', () => this.install())
  }

  /** Answers false when the user would rather keep the running work. */
  async quitAndInstall(): Promise<boolean> {
    this.assertDownloaded()
    if (!(await quitGuard.confirmCloseApp())) return false
    this.installNextTime()
    // Straight into the new build: a start script would take it for an outdated one and build over it.
    app.relaunch({ args: [join(CONFIG.dirs.appPath, 'main', 'index.js'), ...process.argv.slice(2)] })
    quitGuard.quit()
    return true
  }

  private async check(): Promise<UpdateCheckResult | null> {
    const feedUrl = await findFeedUrl()
    if (!feedUrl) return null
    const info = await reportingErrors(() => readReleaseFeed(feedUrl, `${CONFIG.platform}-${CONFIG.osArch}`))
    this.available = info.file && isNewerVersion(info.version, CONFIG.version) ? info : undefined
    if (this.available) announce('update-available', IpcMainSendType.UpdaterAvailable, info)
    else announce('update-not-available', IpcMainSendType.UpdaterNotAvailable, info)
    // A failure of this download reaches the window as an event.
    if (this.available && this.autoDownload) this.downloadUpdate().catch(() => {})
    return { updateInfo: info }
  }

  private async stage(): Promise<void> {
    const info = this.available
    if (!info?.file) throw new Error('There is no update to download')
    if (this.downloaded?.file?.sha256 !== info.file.sha256) {
      this.downloaded = undefined
      await stageUpdate(info.file, CONFIG.dirs.appPath, (progressObj) => {
        OBS_LOGGER.info({ event: 'updater.download-progress', context: { progressObj } })
        syncDispatchAction.dispatch(IpcMainSendType.UpdaterDownloadProgress, progressObj)
      })
      this.downloaded = info
    }
    announce('update-downloaded', IpcMainSendType.UpdaterDownloadFinish, info)
  }

  private assertDownloaded(): void {
    if (!this.downloaded) throw new Error('No update has been downloaded')
  }

  private install(): void {
    try {
      // A later download may be replacing the staged folder right now.
      this.assertDownloaded()
      installStagedUpdate(CONFIG.dirs.appPath)
    } catch (error) {
      OBS_LOGGER.error({ event: 'updater.error', message: `Update not installed: ${tryGetErrorMessage(error)}` })
    }
  }
}

/** A developer can try a feed by writing "url: ADDRESS" into "dev-app-update.yml" at the project's root. */
async function findFeedUrl(): Promise<string> {
  if (!CONFIG.isDevelopment) return BUILD.updateFeedUrl
  const devYml = join(CONFIG.dirs.appPath, '..', '..', 'dev-app-update.yml')
  const url = /^url:\s*["']?([^\s"']+)/m.exec(await readFile(devYml, 'utf8').catch(() => ''))?.[1]
  if (!url) return BUILD.updateFeedUrl
  const message = 'Set dev update config path'
  OBS_LOGGER.info({ event: 'updater.set-dev-app-update-yml-path', message, context: { devYml } })
  return url
}

type ReleaseEvent =
  IpcMainSendType.UpdaterAvailable | IpcMainSendType.UpdaterNotAvailable | IpcMainSendType.UpdaterDownloadFinish

function announce(step: string, channel: ReleaseEvent, info: UpdateInfo): void {
  OBS_LOGGER.info({ event: `updater.${step}`, context: { info } })
  syncDispatchAction.dispatch(channel, info)
}

/** The failure also goes on to the caller. A firewall's refusal is the user's own choice, and no error to show. */
async function reportingErrors<Result>(work: () => Promise<Result>): Promise<Result> {
  try {
    return await work()
  } catch (error) {
    const errMsg = tryGetErrorMessage(error)
    if (isNetworkAccessDenied(error)) {
      OBS_LOGGER.info({ event: 'updater.network-access-denied', context: { errMsg } })
    } else {
      OBS_LOGGER.error({
        event: 'updater.check-error',
        context: { errMsg },
        extra: { error: serializeErrorForLog(error) },
      })
      syncDispatchAction.dispatch(IpcMainSendType.UpdaterError, { message: errMsg })
    }
    throw error
  }
}

function isNetworkAccessDenied(error: unknown): boolean {
  const connectionFailure = error instanceof Error ? errorCode(error.cause) : undefined
  return connectionFailure === 'EACCES' || tryGetErrorMessage(error).includes('ERR_NETWORK_ACCESS_DENIED')
}

export const updaterAction = new UpdaterAction()
