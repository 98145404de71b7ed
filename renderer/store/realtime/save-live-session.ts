/*
 * Turns a finished live session into a stored note and returns it. It first waits for open
 * translations, then takes the text from the main process, adds the settings of the session's
 * scope and writes everything in one call. Reloading the media list comes last and can't fail the
 * save.
 */
import { ipcAction } from '@renderer/ipc/action'
import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { useMediaStore } from '@renderer/store/media.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { tryGetErrorMessage } from '@shared/log/errors'
import { AudioFileType } from '@shared/types/enums'
import type { LiveScope } from '@shared/types/live-scope'
import type { Media } from '@shared/types/records'
import type { RealtimeParams } from '@shared/types/whisper'
import { realtimeConfigScopes } from './config-scopes'

interface FinishedSession {
  scope: LiveScope
  saveFilePath: string
  isVideo?: boolean
  isAsrModel: boolean
  isTranslationEnabled: boolean
  runLog: string
  /** Without pauses. */
  durationMs: number
}

/**
 * Makes a note of a finished live session. Its text is what the main process holds, so the next session of the same
 * source must not begin before this is done.
 */
export async function waitForTranslationAndSave(session: FinishedSession): Promise<Media> {
  const { scope, saveFilePath, isVideo = false, isAsrModel, runLog, durationMs } = session
  const { realtimeSessionAuthority: authority } = ipcAction
  // With translation off the wait is skipped. A negative answer is only logged, and the note is
  // saved with the translations that exist by then.
  if (session.isTranslationEnabled && !(await authority.waitForTranslationsSettled({ scope }))) {
    const message = 'Translation not settled before save'
    OBS_LOGGER.warn({ event: 'realtime.translation.timeout', message, context: { scope } })
  }
  // Must come after the wait, since a snapshot taken earlier would miss translations that arrived
  // during it.
  const { segments, translationMap } = await authority.getSnapshot(scope)
  const { store, snapshots } = realtimeConfigScopes[scope]
  const { currentSherpaPreset, currentWhisperPreset } = store.getState()
  // The name is the last part of the path after either kind of slash, so `C:\r\Talk.MOV` gives
  // `Talk.MOV`; a path that ends in a slash gives 'Untitled'. The duration is in whole seconds and
  // at least 1.
  const media = await ipcDB.media.addOneRealtime(
    {
      name: saveFilePath.split(/[\\/]/).at(-1) || 'Untitled',
      filePath: saveFilePath,
      fileType: AudioFileType.RealTime,
      isVideo,
      params: (isAsrModel ? snapshots.getSherpaParams() : snapshots.getWhisperParams()) as RealtimeParams,
      realtimePreset: isAsrModel ? currentSherpaPreset : currentWhisperPreset,
      fileDuration: Math.max(1, Math.round(durationMs / 1000)),
      deferWavCache: true,
      spaceId: useSpaceStore.getState().actions.getCurrentSpaceId(),
    },
    segments,
    translationMap,
    runLog,
  )
  // The note is there, even when its list cannot be read just now.
  await useMediaStore
    .getState()
    .actions.loadList()
    .catch((error) => {
      // Swallowed after logging: if this rejected, the caller would take a note that is already
      // stored for a failed save.
      const message = 'Failed to refresh media list after save'
      const context = { mediaId: media.id }
      OBS_LOGGER.warn({ event: 'realtime.save.list', message, context, extra: { error: tryGetErrorMessage(error) } })
    })
  return media
}
