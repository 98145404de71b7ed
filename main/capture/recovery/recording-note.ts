import { basename } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { DB } from '@main/core/database/db'
import { mediaSchema } from '@main/core/database/schema/library'
import { mediaAction } from '@main/library/media.action'
import { spaceAction } from '@main/library/space.action'
import { AudioFileType, RecordingMode } from '@shared/types/enums'
import type { RecordingRecoverySession } from '@shared/types/recording'
import type { Media } from '@shared/types/records'
import { eq } from 'drizzle-orm'
import type { SessionText } from './session-texts'

/** The space may have been removed since the recording began. */
const existingSpace = async (id?: number): Promise<number> =>
  (await spaceAction.getOne(id ?? 0).catch(() => spaceAction.getDefault())).id

/** Also when the user has removed it since. */
export const isNote = (filePath: string): boolean =>
  DB.select({ id: mediaSchema.id }).from(mediaSchema).where(eq(mediaSchema.filePath, filePath)).get() !== undefined

/**
 * Makes a recording a note, with the words that were understood while it was made. Its file may be out of reach. Without
 * a space it goes to that of its session.
 */
export async function addRecordingNote(
  { recordingMode }: Pick<RecordingRecoverySession, 'recordingMode'>,
  filePath: string,
  { text, spaceId }: { text?: SessionText; spaceId?: number },
): Promise<Media> {
  const media = {
    name: basename(filePath),
    filePath,
    isVideo: recordingMode === RecordingMode.Video,
    spaceId: await existingSpace(spaceId ?? text?.note.spaceId),
    deferWavCache: true,
  }
  if (!text) return mediaAction.addOne({ ...media, fileType: AudioFileType.Recording })
  const { note, segments, translationMap, translatedBy, runLog } = text
  const probed = await ffmpegAction.getMediaInfo(filePath).catch(() => undefined)
  const fileDuration = probed?.duration || Math.ceil((segments.at(-1)?.stop ?? 0) / 100)
  const { params, realtimePreset } = note
  return mediaAction.addOneRealtime(
    {
      ...media,
      fileType: AudioFileType.RealTime,
      fileDuration,
      params,
      realtimePreset,
      translatedBy: translatedBy ?? undefined,
    },
    segments,
    translationMap,
    runLog,
  )
}
