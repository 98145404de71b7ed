/**
 * English texts for the welcome area: a banner with two offers, each made of a title, a
 * description and an action, and the release notes with their section headings. The key
 * panel.whatsNew is a label, while the lower-case whatsnew is a separate group, so the spelling
 * decides which is read.
 */
export const welcome = {
  onboarding: {
    banner: {
      badge: 'Getting started',
      benchmarkTitle: 'Find the best model for this computer',
      benchmarkDescription: 'A short test measures this computer and recommends an engine and a model.',
      benchmarkAction: 'Run the test',
      permissionsTitle: 'Allow recording',
      permissionsDescription: 'Recording and live transcription need access to the microphone and the screen.',
      permissionsAction: 'Review permissions',
    },
  },
  panel: {
    welcome: 'Welcome to Quillmere',
    whatsNew: "What's new",
  },
  whatsnew: {
    empty: 'There are no notes for this version.',
    sections: {
      highlights: 'Highlights',
      features: 'New features',
      fixes: 'Fixes',
      perf: 'Performance',
      breaking: 'Breaking changes',
    },
  },
}
