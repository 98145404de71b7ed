/*
 * Provides the German texts for the task list: details, queue, the empty state and the reasons why
 * a transcription is waiting.
 */
import type { Translated } from '../locale-module'

/**
 * Each waitsFor entry pairs a title with a hint on how the wait ends. For file and room, work
 * resumes by itself once the drive is back or space is free; for model, the user must first
 * download it again. confirmStopTask promises that words already transcribed stay, so that text
 * depends on how stopping behaves.
 */
export const task: Translated<'task'> = {
  details: {
    fileName: 'Name',
    status: 'Status',
    progress: 'Fortschritt',
    modalTitle: 'Aufgaben',
    modalDescription: 'Verfolgen Sie die Aufgaben, die laufen oder warten.',
    actions: 'Aktionen',
    removeFromQueueTooltip: 'Aus der Warteschlange nehmen',
    confirmStopTask: {
      title: 'Diese Aufgabe stoppen?',
      body: 'Schon transkribierte Worte bleiben. Sie können die Aufgabe später erneut starten.',
    },
  },
  title: 'Aufgabe',
  runningTask: 'Aufgaben in Arbeit',
  allTaskDone: 'Es laufen keine Aufgaben',
  saveFailed:
    'Das Transkript konnte nicht gespeichert werden. Bitte prüfen Sie den freien Speicherplatz und versuchen Sie es erneut.',
  status: {
    running: 'Läuft',
  },
  waitsFor: {
    file: {
      title: 'Wartet auf die Datei',
      hint: 'Die Datei ist nicht zu finden. Die Transkription geht von selbst weiter, sobald ihr Laufwerk oder ihre Speicherkarte verbunden ist.',
    },
    room: {
      title: 'Wartet auf Speicherplatz',
      hint: 'Der Datenträger ist voll. Die Transkription geht von selbst weiter, sobald wieder Speicherplatz frei ist.',
    },
    model: {
      title: 'Wartet auf das Modell',
      hint: 'Das Sprachmodell dafür fehlt oder ist beschädigt. Laden Sie es erneut herunter, dann geht die Transkription von selbst weiter.',
    },
  },
  queue: {
    title: 'Aufgaben',
    empty: 'Keine Aufgaben dieser Art',
  },
  emptyState: {
    title: 'Es läuft nichts',
    description:
      'Hier erscheinen Dateien, die transkribiert werden oder darauf warten. Fertige finden Sie in Ihren Notizen.',
  },
}
