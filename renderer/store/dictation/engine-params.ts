import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { isWhisperModel } from '@shared/models/whisper-models'
import { WhisperLanguage, WhisperModel } from '@shared/types/enums'
import { type DictationConfigState, languageOfDictation } from './dictation-config-data'

const WHISPER_DEFAULTS = {
  model: WhisperModel.Tiny,
  language: WhisperLanguage.Auto,
  deviceIndex: -1,
  isTranslateToEnglish: false,
  advances: {
    useGPU: true,
    useVad: false,
    vadThreshold: 0.6,
    threads: 4,
    length: 5000,
    step: 1500,
    flashAttn: true,
    autoPunct: true,
  },
}

/** The engine settings of one dictation. */
export function buildDictationParamsSnapshot({ general, realtime }: DictationConfigState) {
  const { whisper, sherpa } = structuredClone(realtime.engines)
  const { model } = general
  const language = languageOfDictation(general)
  const isWaitDictationDone = general.completeTranscription
  if (isSherpaOnnxModel(model)) {
    return {
      ...WHISPER_DEFAULTS,
      engine: sherpa.engine,
      language,
      sherpaModel: sherpa.sherpaModel,
      sherpaOnnxModel: model,
      advances: { ...WHISPER_DEFAULTS.advances, ...sherpa.advances, isWaitDictationDone },
    }
  }
  return {
    engine: whisper.engine,
    model: isWhisperModel(model) ? model : WHISPER_DEFAULTS.model,
    language,
    deviceIndex: whisper.deviceIndex,
    isTranslateToEnglish: whisper.isTranslateToEnglish,
    sherpaModel: whisper.sherpaModel,
    advances: { ...whisper.advances, isWaitDictationDone },
  }
}
