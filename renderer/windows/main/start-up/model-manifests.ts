/*
 * Asks the main process to refresh the model manifests, and reports both kinds as skipped when
 * offline or when the request fails, so callers need no error handling.
 */
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { tryGetErrorMessage } from '@shared/log/errors'

const SKIPPED = { whisper: 'skipped', realtime: 'skipped' } as const

/** Never fails: the cached manifests go on being used. */
export async function refreshModelManifestsIfStale(reason: 'startup' | 'periodic' | 'network-restored') {
  if (!navigator.onLine) return SKIPPED
  try {
    return await ipcAction.file.refreshModelManifests({ force: false, reason })
  } catch (error) {
    OBS_LOGGER.warn({
      event: 'model.manifest.refresh-if-stale',
      message: 'Failed to refresh model manifests',
      extra: { reason, error: tryGetErrorMessage(error) },
    })
    return SKIPPED
  }
}
