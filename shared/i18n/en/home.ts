/**
 * Supplies the texts of a start page: a heading, a set of cards and an area that takes dropped
 * files. Each card has the same three keys, `title`, `desc` and `buttonText`, so one piece of
 * layout can serve them all. Three cards share the button text 'Start Transcription', so only the
 * title tells them apart. The drop area has one title for each state: idle, a file that is
 * accepted and a file that is rejected. `supportedFormats` has a slot: with "MP3, WAV" it reads
 * "Support MP3, WAV and more formats". The card `mainCards.global` is separate from the group
 * `global` in `en`.
 */
export const home = {
  title: 'Turn speech into text',
  subtitle: 'Files are transcribed on this computer and never leave it.',
  header: {
    toolbar: 'Home toolbar actions',
  },
  mainCards: {
    files: {
      title: 'Transcribe Files',
      desc: 'Transcribe common audio and video files',
      buttonText: 'Select Files',
    },
    realTime: {
      title: 'Real-time Microphone Transcription',
      desc: 'Transcribe microphone audio in real time',
      buttonText: 'Start Transcription',
    },
    recording: {
      title: 'Recording',
      desc: 'Record microphone audio',
      buttonText: 'Start Recording',
    },
    recordApp: {
      title: 'Record Applications',
      desc: 'Record application audio and video',
      buttonText: 'Record App',
    },
    batch: {
      title: 'Batch Transcription',
      desc: 'Transcribe multiple files at the same time',
      buttonText: 'Prepare for transcription',
    },
    realTimeApp: {
      title: 'Real-time App Transcription',
      desc: 'Transcribe application audio in real time',
      buttonText: 'Start Transcription',
    },
    global: {
      title: 'Global Real-Time Transcription',
      desc: 'Transcribe system audio in real time',
      buttonText: 'Start Transcription',
    },
    dictation: {
      title: 'Dictation',
      desc: 'Convert speech to text and type it for you in real time',
      buttonText: 'Dictation',
    },
  },
  idleDragTitle: 'Drag & Drop Media Files To Transcribe.',
  browseHint: 'Or click here to choose them.',
  acceptDragTitle: 'Release The File To Start Transcribe.',
  rejectDragTitle: 'File format not supported. Please drop a supported media file.',
  notMediaFiles: 'Left out: not audio or video',
  supportedFormats: 'Support {{formats}} and more formats',
  moreFormats: 'etc.',
}
