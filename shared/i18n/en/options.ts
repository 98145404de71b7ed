/**
 * Labels for filters, file actions, select fields, the microphone and the theme. Keys and labels
 * may differ in wording: `theme.auto` reads 'System' and `file.modify` reads 'Change', so code
 * should compare keys and not the shown words.
 */
export const options = {
  audioType: {
    all: 'All',
    file: 'Files',
    recording: 'Recordings',
    realtime: 'Real-time',
    link: 'Links',
  },
  file: {
    open: 'Open',
    copy: 'Copy path',
    modify: 'Change',
  },
  form: {
    noOption: 'No options',
    searchOption: 'Search options',
    pleaseSelectOption: 'Select an option',
    disabledTag: 'Unavailable',
  },
  language: 'Language',
  microphone: {
    label: 'Microphone',
    enable: 'Turn microphone on',
    disable: 'Turn microphone off',
    followSystem: 'Follow the system',
  },
  theme: {
    auto: 'System',
    dark: 'Dark',
    light: 'Light',
  },
}
