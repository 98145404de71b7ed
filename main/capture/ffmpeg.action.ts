/*
 * Gathers the functions of the converter modules on one object, so that callers need a single
 * import. The work is done in those modules, and the class keeps no state of its own. Pages get a
 * much smaller object, which passes each path through the access check before the converter sees
 * it.
 */
import { CONFIG } from '@main/core/config'
import { pathAccess } from '@main/core/path-access'
import * as cleanAudio from './converter/clean-audio'
import * as engineWav from './converter/engine-wav'
import * as mediaInfo from './converter/media-info'
import { mergeVideoAudio } from './converter/merge'
import * as recordings from './converter/recordings'
import { execFfmpeg } from './converter/run-ffmpeg'
import * as streamDecoder from './converter/stream-decoder'

export type { PreparedAudio } from './converter/engine-wav'

/** The media converter: everything that the application does with ffmpeg. */
export class FfmpegAction {
  /**
   * Looked up on each access, so it follows the configuration.
   */
  get binPath(): string {
    return CONFIG.libs.ffmpegBin
  }

  /**
   * This field and those below hold plain module functions, taken over when the instance is built.
   * They do not rely on `this`, and can be handed on by themselves.
   */
  readonly execFfmpeg = execFfmpeg

  readonly getMediaInfo = mediaInfo.getMediaInfo
  readonly isWhisperCompatibleFormat = mediaInfo.isWhisperCompatibleFormat
  readonly isSpeakerDiarizationCompatibleFormat = mediaInfo.isSpeakerDiarizationCompatibleFormat

  readonly convertToWav = engineWav.convertToWav
  readonly ensureWhisperFormat = engineWav.ensureWhisperFormat
  readonly convertToWavWithName = engineWav.convertToWavWithName
  readonly convertToSpeakerDiarizationWav = engineWav.convertToSpeakerDiarizationWav
  readonly prepareSpeakerDiarizationAudio = engineWav.prepareSpeakerDiarizationAudio

  readonly prepareFileTranscribeAudio = cleanAudio.prepareFileTranscribeAudio
  readonly prepareVocalSeparation = cleanAudio.prepareVocalSeparation

  readonly convertToM4a = recordings.convertToM4a
  readonly convertToAudioArchive = recordings.convertToAudioArchive
  readonly convertRawPcmToAudioArchive = recordings.convertRawPcmToAudioArchive
  readonly convertToMp4 = recordings.convertToMp4
  readonly sliceRecordingWav = recordings.sliceRecordingWav
  readonly mergeVideoAudio = mergeVideoAudio

  readonly startStreamFfmpeg = streamDecoder.startStreamFfmpeg
  readonly catchFfmpeg = streamDecoder.catchFfmpeg
  readonly isStopTransientError = streamDecoder.isStopTransientError
}

export const ffmpegAction = new FfmpegAction()

/** The converter as pages reach it: only for files that they may read. */
export const ffmpegForPages = {
  // The converter gets the path that the check returns, not the one from the page. If the check
  // throws, the caller gets a rejected promise and the converter is not called.
  getMediaInfo: async (path: string) => ffmpegAction.getMediaInfo(pathAccess.assertReadable(path)),
  convertToWavWithName: async (path: string, name: string | number) =>
    ffmpegAction.convertToWavWithName(pathAccess.assertReadable(path), name),
}
