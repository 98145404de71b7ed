/*
 * Gathers the converter's functions, which sibling modules implement, on one class and exports a
 * shared instance of it. The class keeps no state between calls: its fields are references to
 * those functions, and one of them hands the WAV conversion on to another. A smaller object wraps
 * two of the functions for pages and has the path checked before the shared instance sees it.
 */
import { CONFIG } from '@main/core/config'
import { pathAccess } from '@main/core/path-access'
import type { AudioArchivePreset } from '@shared/constants/audio-archive'
import * as cleanAudio from './clean-audio'
import * as engineWav from './engine-wav'
import * as mediaInfo from './media-info'
import { mergeVideoAudio } from './merge'
import * as recordings from './recordings'
import { execFfmpeg } from './run-ffmpeg'
import * as streamDecoder from './stream-decoder'

export type { PreparedAudio } from './engine-wav'

/** The media converter: everything that the application does with ffmpeg. */
export class FfmpegAction {
  /**
   * Read from CONFIG at each access, so a path that changes after the instance was made still
   * counts.
   */
  get binPath(): string {
    return CONFIG.libs.ffmpegBin
  }

  readonly execFfmpeg = execFfmpeg

  readonly getMediaInfo = mediaInfo.getMediaInfo
  readonly measureBeginning = mediaInfo.measureBeginning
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
  /**
   * The WAV conversion goes in as a callback, looked up on this object only when it is called.
   */
  readonly convertToAudioArchive = (inputPath: string, outputPath: string, preset?: AudioArchivePreset) =>
    recordings.convertToAudioArchive(inputPath, outputPath, preset, (...paths) => this.convertToWav(...paths))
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
  // Being async turns a throw of the path check into a rejected promise.
  getMediaInfo: async (path: string) => ffmpegAction.getMediaInfo(pathAccess.assertReadable(path)),
  // Only the path is checked here; a name such as ../out is refused by the conversion itself.
  convertToWavWithName: async (path: string, name: string | number) =>
    ffmpegAction.convertToWavWithName(pathAccess.assertReadable(path), name),
}
