/*
 * Keeps the yt-dlp program at CONFIG.libs.ytdlBin installed and current, and reports on its state.
 * A release found by YtDlpReleases is downloaded beside the installed program, started once to
 * prove that it runs, and only then renamed over it. The config store carries the installed
 * version, the latest tag and the time of the last check from one call to the next. Errors of a
 * lookup or a download are turned into a YtDlpFailure, whose fields end up in the answers, the log
 * and the events for the windows.
 */
import { chmod, mkdir, rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { Command } from '@main/core/command'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { downloadAction } from '@main/models/download.action'
import {
  YtDlpErrorType,
  type YtDlpInstallation,
  type YtDlpStatus,
  type YtDlpUpdateCheck,
} from '@shared/link/downloader'
import { DownloadResult } from '@shared/types/download'
import { IpcMainSendType } from '@shared/types/ipc'
import { toYtDlpFailure, YtDlpFailure } from './failures'
import { type Release, type ReleaseTarget, releaseTargetOf, YtDlpReleases } from './releases'
import { hasYtDlpUpdate } from './versions'

/**
 * A start that takes longer than 30 seconds is killed and yields no version.
 */
const VERSION_TIMEOUT_MS = 30_000

/** Installs the program that fetches media from links, and keeps it current. Failures are answers, not exceptions. */
export class YtDlpAction {
  private readonly releases: YtDlpReleases
  /**
   * Set from the first request until its installation settles, so that two requests do not write
   * the same .download file at once.
   */
  private installing?: Promise<YtDlpInstallation>

  constructor(target: ReleaseTarget = releaseTargetOf(CONFIG.platform, process.arch)) {
    this.releases = new YtDlpReleases(target)
  }

  /** Without a request to anybody. A program that does not tell its version counts as missing. */
  async getStatus(): Promise<YtDlpStatus> {
    const binaryPath = CONFIG.libs.ytdlBin
    const installedVersion = await this.getInstalledVersion()
    const latestVersion = configStore.getValue('ytdlpLatestVersion')
    return {
      installed: Boolean(installedVersion),
      binaryPath,
      installedVersion,
      latestVersion,
      updateAvailable: hasYtDlpUpdate(installedVersion, latestVersion),
      lastCheckedAt: configStore.getValue('ytdlpLastCheckedAt'),
    }
  }

  /**
   * A failed lookup does not reject: the status still comes back, with hasError and the failure's
   * key and HTTP status.
   */
  async checkForUpdates(): Promise<YtDlpUpdateCheck> {
    let failure: YtDlpFailure | undefined
    try {
      const { tag } = await this.releases.fetchLatest()
      configStore.setValue('ytdlpLatestVersion', tag)
    } catch (error) {
      failure = toYtDlpFailure(error)
      OBS_LOGGER.warn({ event: 'ytdlp.check-failed', message: failure.message, context: { type: failure.type } })
    }
    // Written after a failed lookup too, so it tells when somebody last tried.
    configStore.setValue('ytdlpLastCheckedAt', Date.now())
    // Forced, because the file may have changed while the store still holds the old version. It
    // comes before getStatus, which reads what is stored here.
    await this.getInstalledVersion(true)
    const status = await this.getStatus()
    if (!failure) return { ...status, hasError: false }
    const { key: errorKey, httpStatus } = failure
    // The store may still hold a tag from an earlier check. These fields come after the spread so
    // that a failed check offers no update.
    return { ...status, latestVersion: undefined, updateAvailable: false, hasError: true, errorKey, httpStatus }
  }

  /** All who ask while an installation runs get its answer. */
  downloadLatest(): Promise<YtDlpInstallation> {
    // No await stands between the test and the assignment, so callers cannot slip in between.
    // Clearing the field lets the next request start afresh.
    this.installing ??= this.install().finally(() => {
      this.installing = undefined
    })
    return this.installing
  }

  private install(): Promise<YtDlpInstallation> {
    const installedPath = CONFIG.libs.ytdlBin
    return observeOperation({
      event: 'ytdlp.download.latest',
      handler: async (operation) => {
        try {
          const installedVersion = await this.installFrom(await this.releases.fetchLatest(), operation)
          syncDispatchAction.dispatch(IpcMainSendType.YtDlpDownloadFinish, { success: true })
          operation.end({ status: 'success', message: 'yt-dlp downloaded', extra: { installedVersion } })
          return { success: true, installedPath, installedVersion }
        } catch (error) {
          const { key: message, message: details, type, httpStatus } = toYtDlpFailure(error)
          // A cancel is only logged differently: the windows still get YtDlpError, and the caller
          // gets success: false.
          const status = type === YtDlpErrorType.DownloadCancelled ? 'cancel' : 'fail'
          operation.end({ status, message: 'yt-dlp was not installed', extra: { details, type } })
          syncDispatchAction.dispatch(IpcMainSendType.YtDlpError, { message, details, httpStatus })
          return { success: false, installedPath, errorMessage: message }
        }
      },
    })
  }

  private async installFrom(release: Release, operation: OperationCollector): Promise<string> {
    operation.addMessage(`Downloading yt-dlp from ${release.source}`)
    try {
      // Without this await a rejection would pass by the catch below, and the mirror would not be
      // tried.
      return await replaceProgram(release)
    } catch (error) {
      const isCancelled = toYtDlpFailure(error).type === YtDlpErrorType.DownloadCancelled
      // A release from 'server' has no further fallback, which ends the recursion. A cancel must
      // not set off a second download.
      if (isCancelled || release.source === 'server' || !this.releases.canUseMirror) throw error
      operation.addMessage('GitHub download failed, trying server fallback')
      // Without another file, the reason why this one was refused is the one to tell.
      const mirrored = await this.releases.fetchFromMirror().catch(() => Promise.reject(error))
      return this.installFrom(mirrored, operation)
    }
  }

  /** Starts the program only when nobody has asked it before, or when told to. */
  private async getInstalledVersion(isForced = false): Promise<string | undefined> {
    const isInstalled = await pathExists(CONFIG.libs.ytdlBin)
    const known = configStore.getValue('ytdlpInstalledVersion')
    if (isInstalled && known && !isForced) return known
    // A program that is too busy to answer is still the one that we know.
    const version = isInstalled ? ((await askVersion(CONFIG.libs.ytdlBin)) ?? known) : undefined
    if (version !== known) configStore.setValue('ytdlpInstalledVersion', version)
    return version
  }
}

export const ytDlpAction = new YtDlpAction()

/** The installed program gives way only to one that is what was released, and runs. Answers its version. */
async function replaceProgram({ tag, downloadUrl, sizeBytes, sha256 }: Release): Promise<string> {
  const target = CONFIG.libs.ytdlBin
  // In the same folder as the target, so that the rename stays within one file system.
  const arriving = `${target}.download`
  await mkdir(dirname(target), { recursive: true })
  try {
    const outcome = await downloadAction.start({
      url: downloadUrl,
      path: arriving,
      tag: 'yt-dlp',
      cancelId: Date.now(),
      progressEvent: IpcMainSendType.YtDlpDownloadProgress,
      sizeBytes,
      sha256,
      isHashPinned: sha256 !== undefined,
    })
    const { result, details = '', error = '' } = outcome
    // Cancel and failure arrive as results. They are thrown to reach the catch in installFrom,
    // which tells them apart by type.
    if (result === DownloadResult.Cancel) throw new YtDlpFailure('Download cancelled', YtDlpErrorType.DownloadCancelled)
    if (result === DownloadResult.Failed) throw toYtDlpFailure(details || error || 'Download failed')
    // Must come before askVersion, which starts the file.
    await chmod(arriving, 0o755)
    const version = await askVersion(arriving)
    if (!version) throw new YtDlpFailure('The new program does not run', YtDlpErrorType.InstallationFailed)
    // Until here the installed program is untouched, so an earlier failure leaves it in use. The
    // versions are stored after the rename, when they are true.
    await rename(arriving, target)
    configStore.setValue('ytdlpLatestVersion', tag)
    configStore.setValue('ytdlpInstalledVersion', version)
    return version
  } finally {
    // Runs after success too, when the file has already moved; force accepts that. A failed
    // removal is swallowed so that it cannot replace the outcome.
    for (const rest of ['', '.part', '.part.json']) await rm(arriving + rest, { force: true }).catch(() => {})
  }
}

async function askVersion(program: string): Promise<string | undefined> {
  const run = await Command.shared.getProcessRunner('YT_DLP_VERSION', { ignoreErrorFn: () => true })
  // With reject: false, a failed or timed-out run sets failed instead of throwing.
  const options = { timeout: VERSION_TIMEOUT_MS, killSignal: 'SIGKILL', stdin: 'ignore', reject: false } as const
  const { stdout, failed } = await run(program, ['--version'], options)
  // Output of ' 1.2\nmore' gives '1.2'. Empty output becomes undefined, just like a failed run.
  return (!failed && stdout.trim().split('\n')[0]?.trim()) || undefined
}
