/*
 * Gives the rest of the app one object for local translation: finding, reading and deleting
 * models, running the worker, and handling manual transcript jobs. The class holds no state; calls
 * go on to the model folder functions, `opusMtTranslationService` or
 * `manualTranslationJobService`. Failures leave it in different shapes: `ensureOpusMtWorker` turns
 * them into a result, `translateByOpusMT` throws a described error, and the plain forwarding
 * methods pass on whatever the service does.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { pathAccess } from '@main/core/path-access'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { ManualTranslationJobRequest, ManualTranslationJobSnapshot } from '@shared/translation/jobs'
import type { OpusMtModelInfo } from '@shared/translation/opus-mt'
import type { OpusMtRuntimeState } from '@shared/translation/runtime-state'
import type { ActionResult } from '@shared/types/ipc'
import { manualTranslationJobService } from './jobs/job.service'
import { describeLocalFailure, OPUS_MT_MODEL_SWITCH_BLOCKED_ERROR } from './local/failures'
import { deleteModel, type FolderNode, initModelPath, readFolderTree, readModelFolder } from './local/model-folder'
import { opusMtTranslationService } from './local/opus-mt.service'

/**
 * `title` is set on the error branch alone and holds a translation key, not finished text.
 */
export type EnsureWorkerResult = ActionResult<null> & { title?: string }

/** The models on this computer, and the translation of whole transcripts. */
export class TranslationActions {
  /** Never fails: the log tells why there is no folder. */
  initModelPath(modelPath: string): Promise<void> {
    return initModelPath(modelPath)
  }

  readModelFolder(): Promise<OpusMtModelInfo[]> {
    return readModelFolder()
  }

  /**
   * The path goes through `assertReadable` first, and what that answers is read, not the raw
   * argument. Being async, the method turns a refusal into a rejected promise instead of a
   * synchronous throw.
   */
  async readFolderTree(dirPath: string): Promise<FolderNode[]> {
    return readFolderTree(pathAccess.assertReadable(dirPath))
  }

  async deleteModel(modelInfo: OpusMtModelInfo): Promise<void> {
    await deleteModel(modelInfo)
    // Reached after a successful deletion only: if `deleteModel` rejects, the service is not told
    // to release anything.
    await opusMtTranslationService.releaseModel(modelInfo)
  }

  async ensureOpusMtWorker(modelInfo: OpusMtModelInfo): Promise<EnsureWorkerResult> {
    try {
      await opusMtTranslationService.ensureReady(modelInfo)
      return { type: 'success', value: null }
    } catch (error) {
      const errMsg = tryGetErrorMessage(error)
      // A blocked model switch is answered to the caller like other failures, but stays out of the
      // error log.
      if (errMsg !== OPUS_MT_MODEL_SWITCH_BLOCKED_ERROR) {
        OBS_LOGGER.error({ event: 'translation.opusmt.ensure.failed', extra: { errMsg } })
      }
      return {
        type: 'error',
        title: I18nKey.translation.opusMT.title,
        message: describeLocalFailure(error),
      }
    }
  }

  /** False for any failure; the runtime state tells which. */
  retryOpusMtWorker(modelInfo: OpusMtModelInfo): Promise<boolean> {
    return opusMtTranslationService.retry(modelInfo)
  }

  async translateByOpusMT(
    texts: string[],
    modelInfo: OpusMtModelInfo,
    options?: { timeoutMs?: number },
  ): Promise<string[]> {
    try {
      return await opusMtTranslationService.translate(modelInfo, texts, { timeoutMs: options?.timeoutMs })
    } catch (error) {
      // The message is the described failure; the original error survives as `cause` for whoever
      // needs its stack.
      throw new Error(describeLocalFailure(error), { cause: error })
    }
  }

  async getOpusMtRuntimeState(): Promise<OpusMtRuntimeState> {
    return opusMtTranslationService.getRuntimeState()
  }

  releaseOpusMtWorker(): Promise<void> {
    return opusMtTranslationService.release()
  }

  startManualNoteJob(payload: ManualTranslationJobRequest): Promise<ManualTranslationJobSnapshot> {
    return manualTranslationJobService.startNoteJob(payload)
  }

  startManualTestJob(payload: ManualTranslationJobRequest): Promise<ManualTranslationJobSnapshot> {
    return manualTranslationJobService.startTestJob(payload)
  }

  cancelManualJob(jobId: string): Promise<ManualTranslationJobSnapshot | null> {
    return manualTranslationJobService.cancelJob(jobId)
  }

  /**
   * Looks the job up by the run it belongs to, whereas `cancelManualJob` needs the id of the job
   * itself.
   */
  async getManualJobSnapshot(runHistoryId: number): Promise<ManualTranslationJobSnapshot | null> {
    return manualTranslationJobService.getJobSnapshotByRunHistory(runHistoryId)
  }
}

export const translationActions = new TranslationActions()
