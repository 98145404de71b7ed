/**
 * Supplies settings texts for models, hardware recommendations and downloads. Tabs pair a name
 * with a `Desc` key, and several badges pair with a `Tip` key: `modelFast` goes with
 * `modelFastTip`. The speed badges, `recommended`, `highLoad`, `currentMismatch` and `mlEngine`
 * have no tip, so a lookup built by adding `Tip` must allow for a missing text. Recommendations
 * come as a match and a mismatch, and both need the recommended value in their slot, `{{mode}}` or
 * `{{engine}}`. The warning about a heavier model stands under `downloads` and under
 * `transcription`, so a change of wording concerns both. A speed limit of 0 means unlimited, not
 * stopped.
 */
export const settings = {
  transcription: {
    speakerDiarizationDevOnly: 'Telling speakers apart is available in development builds only.',
    speakerDiarizationModelRequired: 'Download the speaker model first.',
    speakerDiarizationNoTranscription: 'Transcribe this file before telling its speakers apart.',
    modelLibrary: 'Model Library',
    modelSaveLocation: 'Model Folder',
    modelKind: 'Kind of model',
    tabHeaders: {
      official: 'Official',
      officialDesc:
        'The original Whisper models. Larger ones make fewer mistakes, but are slower and need more memory.',
      community: 'Community',
      communityDesc: 'Whisper models that others have made smaller, faster or better at one language.',
      realtime: 'Realtime',
      realtimeDesc: 'Models that are quick enough to follow live speech. They transcribe files as well.',
      other: 'Other',
      otherDesc: 'Models that work on the sound before or after it is transcribed.',
    },
    vocalSeparation: 'Vocal Separation',
    vocalSeparationTip: 'Keeps the voices and drops music and other sounds before a file is transcribed.',
    speakerDiarization: 'Speaker Diarization',
    speakerDiarizationTip: 'Tells who spoke when, after a file has been transcribed.',
    voiceEnhance: 'Voice Enhancement',
    voiceEnhanceTip: "Takes background noise out of the microphone's sound.",
    usageFileTranscription: 'File transcription',
    usageRealtimeTranscription: 'Live transcription',
  },
  recommendation: {
    badges: {
      modelRecommended: 'Recommended',
      modelFast: 'Fast',
      modelCompact: 'Compact',
      modelHighQuality: 'HQ',
      modelChinese: 'Chinese',
      modelNew: 'New',
      unverified: 'Unverified',
      recommended: 'Recommended',
      highLoad: 'High load',
      currentMismatch: 'Off recommendation',
      mlEngine: 'ml-engine',
      speedBlazing: '⚡ Blazing',
      speedFast: '🔥 Fast',
      speedNormal: '✅ Normal',
      speedSlow: '🐢 Slow',
      modelRecommendedTip: 'Best overall value model, suitable for most scenarios.',
      modelFastTip: 'Fast inference speed, ideal for latency-sensitive tasks.',
      modelCompactTip: 'Small file size, quick to download and low resource usage.',
      modelHighQualityTip: 'Higher recognition accuracy, suited for demanding content.',
      modelChineseTip: 'Fine-tuned on Chinese datasets with significantly better Chinese recognition.',
      modelNewTip: 'Newly added model.',
      unverifiedTip:
        'This model has not been systematically evaluated for transcription quality and may not differ significantly from the official model. Use with caution.',
    },
    downloads: {
      recommendedWhisperModel: 'Recommended Whisper model.',
      recommendedRealtimeModel: 'Recommended realtime model.',
      heavierThanRecommendedWhisperModel: 'Above the recommended tier. {{model}} or smaller is safer.',
    },
    transcription: {
      defaultModelHeavierThanRecommended: 'Above the recommended tier. {{model}} or smaller is safer.',
      whisperComputeMatchesRecommendation:
        'When using Whisper for file transcription, the benchmark recommends {{mode}} on this device.',
      whisperComputeMismatch:
        'The current Whisper compute setting differs from the benchmark recommendation of {{mode}}.',
      gpuEngineMatchesRecommendation:
        'The current Whisper GPU engine matches the benchmark recommendation of {{engine}}.',
      gpuEngineMismatch: 'The current Whisper GPU engine differs from the benchmark recommendation of {{engine}}.',
    },
  },
  downloads: {
    title: 'Downloads',
    generalSection: 'General Downloads',
    windowsManualImportHint:
      'Windows users: Only the .bin file is required. If you download from official sources with a filename like ggml-*.bin, the app will automatically rename it.',
    concurrentDownloads: 'Concurrent Downloads',
    concurrentDownloadsDesc:
      'Number of simultaneous downloads allowed (applies to model downloads and link transcription)',
    downloadSpeedLimit: 'Download Speed Limit',
    downloadSpeedLimitDesc: 'Set a throttle for downloads in MB/s (0 keeps it unlimited)',
    retryAttempts: 'Retry Attempts',
    retryAttemptsDesc: 'Number of automatic retries after a failed download',
  },
}
