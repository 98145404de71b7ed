/*
 * Carries out file downloads, both for pages and for the main process. A page's request enters
 * through `file`, which checks its addresses and target path before handing it to `start`; program
 * code calls `start` directly. `start` enters the download in the shared set `running`, takes the
 * lock for its path and lets `transfer` do the work. Progress travels separately as dispatched
 * events, while the outcome returns as the promise's answer, with a translation key if it failed.
 * `cancel` only aborts the signals it finds in `running`, so that set must hold an entry for as
 * long as its download lasts.
 */
import { basename, dirname, join } from 'node:path'
import { stayAwakeFor } from '@main/core/awake'
import { CONFIG } from '@main/core/config'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { KeyedLock } from '@main/core/keyed-lock'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { pathAccess } from '@main/core/path-access'
import { linkConfigService } from '@main/network/link-config.service'
import type { Sender } from '@platform'
import { I18nKey } from '@shared/i18n/keys'
import {
  DownloadErrorKind,
  type DownloadProgress,
  type DownloadProgressEvent,
  type DownloadRequest,
  type DownloadResponse,
  DownloadResult,
} from '@shared/types/download'
import type { ProxyConfig } from '@shared/types/download-config'
import { IpcMainSendType } from '@shared/types/ipc'
import { failureOf } from './download/failures'
import { type ProxyTestResult, testProxyConnection } from './download/proxy-test'
import type { TransferResult } from './download/types'
import { insideModelPlace, isModelFolderMissing } from './folder/model-location'
import { isModelSource } from './model-sources'
import { modelUse } from './model-use'
import { downloadModel } from './publishers/download-model'

/** What only the main process may decide about a download. */
export interface OwnDownloadRequest extends DownloadRequest {
  /**
   * The event under which progress is dispatched. When it is undefined, `progressForwarder` falls
   * back to `DownloadProgress`.
   */
  progressEvent?:
    | IpcMainSendType.DownloadProgress
    | IpcMainSendType.DownloadCUDAProgress
    | IpcMainSendType.YtDlpDownloadProgress
  /** For program code: `sha256` holds, whatever the source declares. */
  isHashPinned?: boolean
}

const { errors } = I18nKey.download

/**
 * Typed as a full record, so a new error kind does not compile until it has a text here. A damaged
 * file shares the general text with unknown errors.
 */
const ERROR_KEYS: Record<DownloadErrorKind, string> = {
  [DownloadErrorKind.SourceUnavailable]: errors.networkError,
  [DownloadErrorKind.RequestTimeout]: errors.requestTimeout,
  [DownloadErrorKind.ProxyError]: errors.proxyError,
  [DownloadErrorKind.PermissionDenied]: errors.permissionDenied,
  [DownloadErrorKind.DiskSpaceInsufficient]: errors.insufficientSpace,
  [DownloadErrorKind.IntegrityFailed]: errors.unknownError,
  [DownloadErrorKind.Unknown]: errors.unknownError,
}

export const mapDownloadErrorKindToI18nKey = (kind: DownloadErrorKind) => ERROR_KEYS[kind]

const ENDINGS = {
  [DownloadResult.Finish]: { status: 'success', message: 'Download completed' },
  [DownloadResult.Cancel]: { status: 'cancel', message: 'Download canceled' },
  [DownloadResult.Failed]: { status: 'fail', message: 'Download failed' },
} as const

export class DownloadAction {
  /**
   * A set of entries rather than a map by `cancelId`, because several downloads may carry the same
   * id and are then cancelled together.
   */
  private readonly running = new Set<{ cancelId: number; controller: AbortController }>()
  /** Two downloads of one file would share its partial file. */
  private readonly targets = new KeyedLock()

  /** For pages: models only, and only to where a page may write. The tag is the model's id, where it is one. */
  async file(request: DownloadRequest, sender: Sender): Promise<DownloadResponse> {
    // One foreign address rejects the whole request. The check goes through `sourcesOf`, as
    // `transfer` does, so the addresses checked are the ones used.
    const foreign = sourcesOf(request).find((address) => !isModelSource(address))
    if (foreign !== undefined) throw new Error(`No models lie at this address: ${foreign}`)
    const path = pathAccess.assertWritable(request.path)
    if (await isModelFolderMissing()) {
      return { result: DownloadResult.Failed, errorKey: I18nKey.warning.modelFolderMissing }
    }
    // The partial file, and the folder of a gathered model, lie beside the target.
    pathAccess.assertWritable(`${path}.part`)
    // The path that came back from the check replaces the requested one, and `progressEvent` is
    // overwritten, so a page cannot choose the event its progress is sent as.
    const download = modelUse.during(request.tag, () => this.start({ ...request, path, progressEvent: undefined }))
    // After a reload nobody would show, cancel or unpack it. Its partial file stays, to be resumed.
    return download.finally(sender.onGone(() => this.cancel([request.cancelId])))
  }

  /** For the main process. A failed download is an answer, not an exception. */
  async start(request: OwnDownloadRequest): Promise<DownloadResponse> {
    const { tag, url, path, cancelId } = request
    // Entered before the first wait, so that no cancel comes too early.
    const entry = { cancelId, controller: new AbortController() }
    this.running.add(entry)
    stayAwakeFor(this, true)
    try {
      return await observeOperation({
        event: 'download.file',
        context: { tag, url, path, cancelId },
        handler: async (collector) => {
          const note = (message: string) => collector.addMessage(message)
          // A cancel may come while this still waits for the lock; `transfer` then starts with a
          // signal that is already aborted.
          const response = await this.targets.run(path, () => transfer(request, entry.controller.signal, note))
          collector.end({ ...ENDINGS[response.result], extra: { ...response } })
          return response
        },
      })
    } finally {
      this.running.delete(entry)
      // The entry must be gone before this is asked. Of two downloads, the first to end leaves one
      // entry, so the computer stays awake; the second leaves none and releases it.
      stayAwakeFor(this, this.isRunning())
    }
  }

  isRunning(): boolean {
    return this.running.size > 0
  }

  /** The outcome reaches whoever started the download, as its answer. */
  cancel(cancelIds: number[]): void {
    // Aborting does not remove the entry; `start` does that once the transfer has wound up. A
    // repeated cancel before then finds it again and changes nothing.
    for (const cancelId of cancelIds) {
      const downloads = [...this.running].filter((entry) => entry.cancelId === cancelId)
      for (const { controller } of downloads) controller.abort()
      if (downloads.length > 0) continue
      OBS_LOGGER.warn({ event: 'download.cancel', message: 'Cancel failed: task not found', context: { cancelIds } })
    }
  }

  testProxyConnection(proxy?: ProxyConfig): Promise<ProxyTestResult> {
    return testProxyConnection(proxy)
  }
}

export const downloadAction = new DownloadAction()

/**
 * An empty list counts as no list: `sources: []` gives `[url]`.
 */
const sourcesOf = ({ sources, url }: DownloadRequest) => (sources?.length ? sources : [url])

/** A bare address, of which the catalogue knows nothing, gets one attempt and is never resumed. */
function isBareAddress({ sources, sizeBytes, sha256, finalFileName, downloadFileName }: DownloadRequest): boolean {
  // The size is tested by its type, so even a size of 0 counts as something the catalogue knows.
  return !(sources?.length || typeof sizeBytes === 'number' || sha256 || finalFileName || downloadFileName)
}

async function transfer(
  request: OwnDownloadRequest,
  signal: AbortSignal,
  note: (message: string) => void,
): Promise<DownloadResponse> {
  const isBare = isBareAddress(request)
  // The configuration is read once, so retries and time-out stay the same for the whole download.
  const settings = {
    ...linkConfigService.getDownloadConfig(),
    // The speed limit is a function because it is asked for again after each chunk, which lets a
    // change reach a running download.
    speedLimitMBps: () => linkConfigService.getDownloadConfig().downloadSpeedLimitMBps,
  }
  const outcome = insideModelPlace(dirname(request.path), (folder) =>
    downloadModel({
      sources: sourcesOf(request),
      finalPath: join(folder, basename(request.path)),
      expectedSize: request.sizeBytes,
      expectedHash: request.sha256,
      isHashPinned: request.isHashPinned,
      settings: isBare ? { ...settings, continueDownloads: false, maxRetryAttempts: CONFIG.limits.download } : settings,
      onProgress: progressForwarder(request, isBare),
      signal,
      note,
    }),
  )
  // A rejection becomes a failed result here, so that `start` can answer with it instead of
  // throwing.
  return withErrorText(await outcome.catch((error) => failureOf(error, settings)))
}

function progressForwarder(request: OwnDownloadRequest, onlyNewPercentages: boolean) {
  const { tag, cancelId, sizeBytes, progressEvent = IpcMainSendType.DownloadProgress } = request
  // Kept per download. With `onlyNewPercentages`, reports of 0, 0, 1, 1 and 2 percent send two
  // events, for 1 and 2.
  let lastPercentage = 0
  return (progress: DownloadProgress) => {
    if (onlyNewPercentages && progress.percentage === lastPercentage) return
    lastPercentage = progress.percentage
    // The size measured by the transfer wins over the one in the request; if neither is known, 0
    // is sent, so `totalBytes` is a number in every event.
    const event: DownloadProgressEvent = {
      ...progress,
      tag,
      cancelId,
      totalBytes: progress.totalBytes ?? sizeBytes ?? 0,
    }
    syncDispatchAction.dispatch(progressEvent, event)
  }
}

/**
 * `httpStatus` and `isOffline` are taken out here and do not reach the caller; the status only
 * helps to choose the text.
 */
function withErrorText({ errorKey: kind, httpStatus, isOffline, ...outcome }: TransferResult): DownloadResponse {
  if (!kind) return outcome
  if (httpStatus === 404 || httpStatus === 410) return { ...outcome, errorKey: errors.fileNotFound }
  // 403 reads as refused, while 503 or a missing status keeps the network text. 407 and 408 have
  // kinds of their own and keep those texts. 404 and 410 must be handled before this, since they
  // would pass as refused too.
  const isRefused = kind === DownloadErrorKind.SourceUnavailable && httpStatus && httpStatus < 500
  return { ...outcome, errorKey: isRefused ? errors.refused : mapDownloadErrorKindToI18nKey(kind) }
}
