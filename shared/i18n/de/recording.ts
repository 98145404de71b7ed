/*
 * Holds the German texts for recording the microphone and for rescuing recordings that were
 * interrupted before they were saved. The first half covers the session itself: its status, the
 * question before discarding, and the errors that can prevent or spoil a recording. The recovery
 * group then lists the interrupted recordings with their origin, error, folder and size, and
 * offers to restore, delete or postpone them.
 */
import type { Translated } from '../locale-module'

/**
 * Counts follow a colon, as in "Wartend: {{count}}", so one text reads correctly for 1 and for 3
 * without plural forms. {{filePath}} in notInNotes tells the user where the file is although it is
 * missing from the notes, so dropping it would lose the one pointer to it. The directory and
 * storageFull errors have no closing full stop, unlike the other errors. Deleting is described as
 * final both in discardSelected and in discardConfirmBody, while note promises that undecided
 * recordings stay; keep these statements in step with what the actions do.
 */
export const recording: Translated<'recording'> = {
  title: 'Mikrofon aufnehmen',
  microphone: 'Mikrofon',
  stopFirst: 'Stoppen Sie die Aufnahme, bevor Sie dieses Fenster schließen.',
  discard: {
    title: 'Diese Aufnahme löschen?',
    body: 'Alles bisher Aufgenommene geht verloren.',
    action: 'Löschen',
    keep: 'Weiter aufnehmen',
  },
  status: {
    idle: 'Bereit',
    recording: 'Nimmt auf',
    paused: 'Pausiert',
    saving: 'Wird gespeichert',
    completed: 'Gespeichert',
  },
  messages: {
    recordingSaved: 'Die Aufnahme ist in Ihren Notizen.',
  },
  errors: {
    noMicrophone: 'Es wurde kein Mikrofon gefunden. Schließen Sie eines an und versuchen Sie es erneut.',
    microphoneMuted:
      'Das Mikrofon ist stummgeschaltet, daher ist Ihre Stimme nicht zu hören. Schalten Sie es in den Toneinstellungen oder am Headset ein.',
    microphoneGone:
      'Es ist kein Mikrofon angeschlossen, daher ist nichts zu hören. Schließen Sie eines an, um fortzufahren.',
    noComputerSound:
      'Der Ton dieses Computers ist nicht erreichbar. Prüfen Sie die Toneinstellungen und versuchen Sie es erneut.',
    microphoneFailed:
      'Das Mikrofon ließ sich nicht öffnen. Prüfen Sie, ob es angeschlossen ist und kein anderes Programm es sperrt.',
    notInNotes:
      'Die Aufnahme wurde als {{filePath}} gespeichert, konnte aber nicht zu Ihren Notizen hinzugefügt werden.',
    saveDirectoryNotFolder: 'Der Ort für Ihre Aufnahmen ist kein Ordner',
    saveDirectoryNoPermission: 'Quillmere darf nicht in den Ordner für Ihre Aufnahmen schreiben',
    recoveryDirectoryNotFolder: 'Der Ort, an dem Aufnahmen gesichert werden, ist kein Ordner',
    recoveryDirectoryNoPermission: 'Quillmere darf nicht in den Ordner schreiben, in dem Aufnahmen gesichert werden',
    storageFull: 'Für eine Aufnahme ist zu wenig Platz frei',
  },
  startValidation: {
    changeSaveLocationBody: 'Wählen Sie einen anderen Ordner. Dort werden Ihre Aufnahmen von nun an gespeichert.',
    changeSaveLocationAction: 'Ordner wählen',
  },
  recovery: {
    title: 'Aufnahmen wiederherstellen',
    desc: 'Sie wurden unterbrochen, bevor sie gespeichert werden konnten.',
    summary: 'Wartend: {{count}}',
    note: 'Beim Wiederherstellen werden daraus abspielbare Dateien. Sie können auch später entscheiden: Bis dahin bleiben sie.',
    scenes: {
      microphoneRecord: 'Mikrofonaufnahme',
      appRecord: 'Aufnahme einer Anwendung',
      realtimeMicrophone: 'Echtzeit-Transkription des Mikrofons',
      realtimeApp: 'Echtzeit-Transkription einer Anwendung',
      globalRealtime: 'Echtzeit-Transkription des Systems',
    },
    lastError: 'Was schiefging',
    targetFile: 'Dateiname',
    saveLocation: 'Ordner',
    tempFileSize: 'Größe',
    startTime: 'Begonnen',
    defer: 'Später entscheiden',
    recoverToOtherDirectory: 'Wiederherstellen in…',
    recoverToOriginalDirectory: 'Jede in dem Ordner speichern, für den sie gedacht war',
    discardSelected: 'Die ausgewählten Aufnahmen endgültig löschen',
    buttonDelete: 'Löschen',
    buttonRecover: 'Wiederherstellen',
    discardConfirmTitle: 'Die ausgewählten Aufnahmen löschen?',
    discardConfirmBody: 'Sie lassen sich danach nicht zurückholen.',
    recoverSuccess: 'Wiederhergestellt',
    discardSuccess: 'Gelöscht',
    navLabel: 'Unterbrochene Aufnahmen',
    navSummary: 'Unterbrochene Aufnahmen: {{count}}',
  },
}
