/*
 * Supplies the German texts of the start page: its heading, the cards that lead to each way of
 * working, and the messages of the drop area. Three cards share the button text "Transkription
 * starten", so title and desc alone tell microphone, single application and system sound apart.
 */
import type { Translated } from '../locale-module'

/**
 * The drop area needs a text for each drag state: idle, acceptable and rejected. supportedFormats
 * already ends in "und weitere Formate", so {{formats}} should be a bare list: "MP3, WAV" gives
 * "Unterstützt MP3, WAV und weitere Formate".
 */
export const home: Translated<'home'> = {
  title: 'Sprache in Text verwandeln',
  subtitle: 'Dateien werden auf diesem Computer transkribiert und verlassen ihn nie.',
  header: {
    toolbar: 'Werkzeugleiste der Startseite',
  },
  mainCards: {
    files: {
      title: 'Dateien transkribieren',
      desc: 'Gängige Audio- und Videodateien transkribieren',
      buttonText: 'Dateien auswählen',
    },
    realTime: {
      title: 'Mikrofon in Echtzeit transkribieren',
      desc: 'Ton des Mikrofons in Echtzeit transkribieren',
      buttonText: 'Transkription starten',
    },
    recording: {
      title: 'Aufnahme',
      desc: 'Ton des Mikrofons aufnehmen',
      buttonText: 'Aufnahme starten',
    },
    recordApp: {
      title: 'Anwendungen aufnehmen',
      desc: 'Ton und Bild einer Anwendung aufnehmen',
      buttonText: 'App aufnehmen',
    },
    batch: {
      title: 'Stapeltranskription',
      desc: 'Mehrere Dateien gleichzeitig transkribieren',
      buttonText: 'Transkription vorbereiten',
    },
    realTimeApp: {
      title: 'App in Echtzeit transkribieren',
      desc: 'Ton einer Anwendung in Echtzeit transkribieren',
      buttonText: 'Transkription starten',
    },
    global: {
      title: 'Globale Echtzeit-Transkription',
      desc: 'Systemton in Echtzeit transkribieren',
      buttonText: 'Transkription starten',
    },
    dictation: {
      title: 'Diktat',
      desc: 'Sprache in Echtzeit in Text umwandeln und für Sie eintippen',
      buttonText: 'Diktat',
    },
  },
  idleDragTitle: 'Mediendateien zum Transkribieren hierher ziehen.',
  browseHint: 'Oder hier klicken, um sie auszuwählen.',
  acceptDragTitle: 'Loslassen, um die Transkription zu starten.',
  rejectDragTitle: 'Dieses Dateiformat wird nicht unterstützt. Bitte legen Sie eine unterstützte Mediendatei ab.',
  notMediaFiles: 'Ausgelassen: weder Audio noch Video',
  supportedFormats: 'Unterstützt {{formats}} und weitere Formate',
  moreFormats: 'usw.',
}
