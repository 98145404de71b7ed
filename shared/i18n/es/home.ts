/*
 * Supplies the Spanish texts of the home screen: its heading, a card for each way of recording or
 * transcribing, and the hints of a drop area for media files. Each card carries the same three
 * fields, title, desc and buttonText, so the cards can be treated alike.
 */
import type { Translated } from '../locale-module'

/**
 * Three cards, realTime, realTimeApp and global, share the button text "Iniciar transcripción", so
 * only their title and desc tell the sound sources apart. The drop hints follow the state of a
 * drag: idle invites files, accept tells the user to let go, reject says the format is not
 * supported. In supportedFormats the {{formats}} slot sits in mid-sentence: "MP3, WAV" gives
 * "Admite MP3, WAV y otros formatos", so the inserted list should not bring its own ending.
 */
export const home: Translated<'home'> = {
  title: 'Convierte la voz en texto',
  subtitle: 'Los archivos se transcriben en este equipo y nunca salen de él.',
  header: {
    toolbar: 'Barra de herramientas de inicio',
  },
  mainCards: {
    files: {
      title: 'Transcribir archivos',
      desc: 'Transcribe archivos comunes de audio y vídeo',
      buttonText: 'Seleccionar archivos',
    },
    realTime: {
      title: 'Transcripción del micrófono en tiempo real',
      desc: 'Transcribe el audio del micrófono en tiempo real',
      buttonText: 'Iniciar transcripción',
    },
    recording: {
      title: 'Grabación',
      desc: 'Graba el audio del micrófono',
      buttonText: 'Iniciar grabación',
    },
    recordApp: {
      title: 'Grabar aplicaciones',
      desc: 'Graba el audio y el vídeo de una aplicación',
      buttonText: 'Grabar aplicación',
    },
    batch: {
      title: 'Transcripción por lotes',
      desc: 'Transcribe varios archivos a la vez',
      buttonText: 'Preparar la transcripción',
    },
    realTimeApp: {
      title: 'Transcripción de aplicaciones en tiempo real',
      desc: 'Transcribe el audio de una aplicación en tiempo real',
      buttonText: 'Iniciar transcripción',
    },
    global: {
      title: 'Transcripción global en tiempo real',
      desc: 'Transcribe el audio del sistema en tiempo real',
      buttonText: 'Iniciar transcripción',
    },
    dictation: {
      title: 'Dictado',
      desc: 'Convierte tu voz en texto y lo escribe por ti en tiempo real',
      buttonText: 'Dictado',
    },
  },
  idleDragTitle: 'Arrastra y suelta archivos multimedia para transcribirlos.',
  browseHint: 'O haz clic aquí para elegirlos.',
  acceptDragTitle: 'Suelta el archivo para empezar a transcribir.',
  rejectDragTitle: 'Formato no admitido. Suelta un archivo multimedia compatible.',
  notMediaFiles: 'Omitido: no es audio ni vídeo',
  supportedFormats: 'Admite {{formats}} y otros formatos',
  moreFormats: 'etc.',
}
