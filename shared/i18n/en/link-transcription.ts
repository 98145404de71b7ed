export const linkTranscription = {
  errorMessages: {
    configError: 'The saved download settings could not be read',
  },
  errorDetails: {
    technicalDetails: 'Technical details',
  },
  errorSolutions: {
    checkProxy: 'A proxy is switched on. Check its settings, or try without it.',
  },
  settings: {
    recognitionTimeout: 'Link Recognition Timeout',
    timeout: 'Download Timeout',
  },
  transcriptDetailTitle: 'Transcript',
  transcription: {
    empty: 'This transcription has no text.',
  },
}
