import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { useMediaStore } from '@renderer/store/media.store'
import { NOTHING_SAVED, type SavedRecording } from '@renderer/store/recording/recording-fields'
import { useSpaceStore } from '@renderer/store/space.store'
import { getFileNameByPath } from '@renderer/utils/file-name'
import { toCustomProtocolMediaUrl } from '@renderer/utils/media-url'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { AudioFileType } from '@shared/types/enums'

/** Makes a saved recording a note of the current space. When that fails the user is told where the file is. */
export async function addRecordingToLibrary(filePath: string, isVideo: boolean): Promise<SavedRecording> {
  const { getCurrentSpaceId } = useSpaceStore.getState().actions
  try {
    const media = await ipcDB.media.addOne({
      name: getFileNameByPath(filePath),
      filePath,
      fileType: AudioFileType.Recording,
      isVideo,
      spaceId: getCurrentSpaceId(),
      // A shutdown meanwhile would take the note along.
      deferWavCache: true,
    })
    // The note is there, even when its list cannot be read just now.
    await useMediaStore
      .getState()
      .actions.loadList()
      .catch(() => {})
    return { media, recordedUrl: toCustomProtocolMediaUrl(filePath) }
  } catch (error) {
    const event = 'recording.add-to-library.failed'
    OBS_LOGGER.error({ event, context: { filePath }, extra: { error: tryGetErrorMessage(error) } })
    sendError(i18nT(I18nKey.recording.errors.notInNotes, { filePath }), { autoClose: false })
    return NOTHING_SAVED
  }
}
