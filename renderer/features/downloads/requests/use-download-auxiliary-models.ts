/*
 * Downloads and reports on the helper models for vocal separation, speaker diarization and voice
 * enhancement. A table holds what differs between them, and one general hook turns an entry into a
 * download function, a status lookup and a downloaded flag. The named hooks fix the entry and
 * rename the results.
 */
import { useConfigStore } from '@renderer/store/config.store'
import { I18nKey } from '@shared/i18n/keys'
import {
  DTLN_MODEL_CONFIG,
  SPEAKER_DIARIZATION_MODEL_CONFIG,
  VOCAL_SEPARATION_MODEL_CONFIG,
} from '@shared/models/auxiliary-models'
import { useCallback } from 'react'
import { statusOfTag, useRunningDownloads } from './model-status'
import { queueModel } from './queue-model'

const texts = I18nKey.settings.transcription

/**
 * `as const` keeps each `flag` and `category` a literal type, so that `settings[flag]` is checked
 * against the config store.
 */
export const AUXILIARY_MODELS = {
  vocalSeparation: {
    config: VOCAL_SEPARATION_MODEL_CONFIG,
    title: texts.vocalSeparation,
    family: 'vocal-separation',
    category: 'vocal-separation',
    flag: 'isVocalSeparationModelDownloaded',
  },
  speakerDiarization: {
    config: SPEAKER_DIARIZATION_MODEL_CONFIG,
    title: texts.speakerDiarization,
    family: 'speaker-diarization',
    category: 'speaker-diarization',
    flag: 'isSpeakerDiarizationModelDownloaded',
  },
  voiceEnhance: {
    config: DTLN_MODEL_CONFIG,
    title: texts.voiceEnhance,
    family: 'dtln',
    category: 'voice-enhance',
    flag: 'isDtlnModelDownloaded',
  },
} as const

export type AuxiliaryModel = (typeof AUXILIARY_MODELS)[keyof typeof AUXILIARY_MODELS]

function downloadAuxiliaryModel({ config, title, family, category, flag }: AuxiliaryModel): Promise<void> {
  // The config's `id` becomes the tag, and `getStatus` below looks the download up by the same id.
  const { id, sources, downloadFileName, appDirName } = config
  // The archive is saved under `downloadFileName`, while the task's final name is the folder
  // `appDirName`. The sources are copied, so the task does not share the config's array.
  return queueModel({
    family,
    fileName: downloadFileName,
    isSkipped: (settings) => settings[flag],
    task: {
      name: title,
      tag: id,
      url: sources[0] ?? '',
      sources: [...sources],
      isZip: true,
      category,
      downloadFileName,
      finalFileName: appDirName,
    },
  })
}

export function useAuxiliaryModel(model: AuxiliaryModel) {
  const downloads = useRunningDownloads()
  // `download` stays the same function as long as the same table entry is passed in. `getStatus`
  // is new on each render and answers from the downloads of that render.
  return {
    download: useCallback(() => downloadAuxiliaryModel(model), [model]),
    getStatus: () => statusOfTag(model.config.id, downloads),
    isDownloaded: useConfigStore((settings) => settings[model.flag]),
  }
}

/** @public */
export function useDownloadSpeakerDiarizationModel() {
  const { download, getStatus, isDownloaded } = useAuxiliaryModel(AUXILIARY_MODELS.speakerDiarization)
  return {
    downloadSpeakerDiarizationModel: download,
    getSpeakerDiarizationDownloadStatus: getStatus,
    isSpeakerDiarizationModelDownloaded: isDownloaded,
  }
}

/** @public */
export function useDownloadVocalSeparationModel() {
  const { download, getStatus, isDownloaded } = useAuxiliaryModel(AUXILIARY_MODELS.vocalSeparation)
  return {
    downloadVocalSeparationModel: download,
    getVocalSeparationDownloadStatus: getStatus,
    isVocalSeparationModelDownloaded: isDownloaded,
  }
}

/**
 * The table calls this model `voiceEnhance`, but its log name and its flag say DTLN.
 */
export function useDownloadDtlnModel() {
  const { download, getStatus, isDownloaded } = useAuxiliaryModel(AUXILIARY_MODELS.voiceEnhance)
  return { downloadDtlnModel: download, getDtlnDownloadStatus: getStatus, isDtlnModelDownloaded: isDownloaded }
}
