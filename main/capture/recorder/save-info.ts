/*
 * Turns the unchecked object that a page sends into a SaveInfo that is built field by field, so
 * unknown properties are dropped. A bad folder or file name throws, because it decides where files
 * land. A bad value elsewhere falls back to a default or to undefined.
 */
import { extname } from 'node:path'
import { pathAccess } from '@main/core/path-access'
import { AUDIO_ARCHIVE_PRESETS } from '@shared/constants/audio-archive'
import { I18nKey } from '@shared/i18n/keys'
import { RecordingMode } from '@shared/types/enums'
import { RECORDING_SCENES, type SaveInfo, TEMP_FILE_STRATEGIES } from '@shared/types/recording'
import { isRecord } from '@shared/utils/is-record'

const FINAL_EXTENSIONS = { [RecordingMode.Audio]: ['.m4a', '.wav'], [RecordingMode.Video]: ['.mp4'] }

/** A page fills the temporary file with whatever it likes, so its name must not make it a program or a setting. */
function fileName(name: unknown, extensions: readonly string[]): string {
  // The first character may not be a dot, and no slash, backslash or NUL may follow: "talk.webm"
  // passes, "../talk.webm" and ".webm" do not.
  const isPlain = typeof name === 'string' && /^[^./\\\0][^/\\\0]*$/.test(name)
  if (!isPlain || !extensions.includes(extname(name).toLowerCase())) throw new Error(I18nKey.error.pathNotAllowed)
  return name
}

const oneOf = <Value>(values: readonly Value[], value: unknown): Value | undefined =>
  values.find((known) => known === value)

/** The save information that a page sent, if it may save there. Throws a translation key otherwise. */
export function checkSaveInfo(given: unknown): SaveInfo {
  const info = isRecord(given) ? given : {}
  const recordingMode = info.recordingMode === RecordingMode.Video ? RecordingMode.Video : RecordingMode.Audio
  const microphone = typeof info.microphone === 'string' ? info.microphone : undefined
  // Anything but a literal true counts as not saving, and returns before folder and names are
  // looked at.
  if (info.isSave !== true) {
    return { isSave: false, saveLocation: '', tempFileName: '', saveFileName: '', recordingMode, microphone }
  }
  const { frameRate, recovery } = info
  // False without a recovery object, undefined for an unknown scene; either way the result has no
  // recovery.
  const scene = isRecord(recovery) && oneOf(RECORDING_SCENES, recovery.scene)
  const tempFileStrategy = isRecord(recovery) ? oneOf(TEMP_FILE_STRATEGIES, recovery.tempFileStrategy) : undefined
  // A frame rate of 29.97 becomes 30 and 240 becomes 120, while 0.5 and NaN become undefined.
  return {
    isSave: true,
    saveLocation: pathAccess.assertUsableFolder(info.saveLocation),
    tempFileName: fileName(info.tempFileName, ['.webm']),
    saveFileName: fileName(info.saveFileName, FINAL_EXTENSIONS[recordingMode]),
    recordingMode,
    microphone,
    audioArchivePreset: oneOf(Object.values(AUDIO_ARCHIVE_PRESETS), info.audioArchivePreset),
    frameRate: typeof frameRate === 'number' && frameRate >= 1 ? Math.min(Math.round(frameRate), 120) : undefined,
    recovery: scene ? { scene, tempFileStrategy } : undefined,
  }
}
