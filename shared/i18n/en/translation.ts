/**
 * Texts for translating a transcript and for the state of the translation model. `workerStatus`
 * and `workerDescription` have the same five keys, so one state selects both the short word and
 * its explanation, and a new state needs an entry in each. The percent sign is part of
 * `resumePartialHint`, so 40 is passed for "40% translated", not 0.4.
 */
export const translation = {
  title: 'Translation',
  settings: { showApiKey: 'Show', hideApiKey: 'Hide' },
  opusMT: {
    workerStatus: {
      idle: 'Idle',
      warming: 'Warming up',
      active: 'Ready',
      translating: 'Translating',
      error: 'Error',
    },
    workerDescription: {
      idle: 'The model is loaded when it is first needed.',
      warming: 'The model is being loaded.',
      active: 'The model is loaded and waits for text.',
      translating: 'The model is translating.',
      error: 'The model could not be run.',
    },
  },
  status: {
    stale: 'The transcript has changed since it was translated',
  },
  messages: {
    resumePartialHint: '{{progress}}% translated',
  },
}
