/*
 * Turns requests about unfinished recordings into answers that carry either a value or an error,
 * instead of promises that reject. Each method names its own failure for the log and hands its
 * work to `answer`, which runs it and builds the result. The recovering itself lies with the
 * service, and no state is kept here.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { pathAccess } from '@main/core/path-access'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { ActionResult } from '@shared/types/ipc'
import type { DiscardResult, PendingRecording, RecoveryResult } from '@shared/types/recording'
import { recordingsLeft } from '../recorder/held-recording'
import { recordingRecoveryService } from './recording-recovery.service'

async function answer<Value>(
  failure: { event: string; message: string; context?: Record<string, unknown> },
  work: () => Promise<Value>,
): Promise<ActionResult<Value>> {
  try {
    // `work` is called and awaited inside the `try`, so what it throws at once and what it rejects
    // with later both end in the `catch`.
    return { type: 'success', value: await work() }
  } catch (error) {
    OBS_LOGGER.error({ ...failure, extra: { error: tryGetErrorMessage(error) } })
    return { type: 'error', message: I18nKey.error.somethingWentWrong }
  }
}

/** Unfinished recordings, as the main window's dialog handles them. */
export class RecordingRecoveryAction {
  listPending(): Promise<ActionResult<PendingRecording[]>> {
    const failure = {
      event: 'recording-recovery.list-pending.failed',
      message: 'Failed to list pending recording recovery sessions',
    }
    return answer(failure, async () => {
      await recordingsLeft()
      return recordingRecoveryService.listPendingSessions()
    })
  }

  /** They become notes of the given space. */
  recoverSelected(sessionIds: string[], spaceId?: number): Promise<ActionResult<RecoveryResult>> {
    const failure = {
      event: 'recording-recovery.recover.failed',
      message: 'Failed to recover recording sessions',
      context: { sessionIds },
    }
    // Success means only that the run came to its end: sessions that could not be recovered are
    // listed under `failed` in the value.
    return answer(failure, () => recordingRecoveryService.recoverSessions(sessionIds, { spaceId }))
  }

  recoverSelectedToDirectory(
    sessionIds: string[],
    folder: string,
    spaceId?: number,
  ): Promise<ActionResult<RecoveryResult>> {
    const failure = {
      event: 'recording-recovery.recover-to-directory.failed',
      message: 'Failed to recover recording sessions to directory',
      context: { sessionIds, folder },
    }
    return answer(failure, async () => {
      // Comes first and within the work: if it throws, that is logged and answered as an error
      // before any session has been touched.
      const targetDirectory = pathAccess.assertUsableFolder(folder)
      return recordingRecoveryService.recoverSessions(sessionIds, { targetDirectory, spaceId })
    })
  }

  discardSelected(sessionIds: string[]): Promise<ActionResult<DiscardResult>> {
    const failure = {
      event: 'recording-recovery.discard.failed',
      message: 'Failed to discard recording sessions',
      context: { sessionIds },
    }
    return answer(failure, () => recordingRecoveryService.discardSessions(sessionIds))
  }
}

export const recordingRecoveryAction = new RecordingRecoveryAction()
