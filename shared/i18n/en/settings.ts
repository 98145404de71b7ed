export const settings = {
  transcription: {
    speakerDiarizationDevOnly: 'Telling speakers apart is available in development builds only.',
    speakerDiarizationModelRequired: 'Download the speaker model first.',
    speakerDiarizationNoTranscription: 'Transcribe this file before telling its speakers apart.',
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
    },
  },
}
