/*
 * Provides the German warnings for actions that can't go ahead yet, or that go ahead with a
 * restriction. Most of them name the obstacle and then the way out, such as stopping a task,
 * downloading a model or choosing another folder. The module messages.ts includes this object
 * under its warning key.
 */
import type { Translated } from '../locale-module'

/**
 * Similar keys mark different situations. After a lost microphone, the Fallback text says the
 * default one takes over, while the Disabled text asks the user to choose. modelHeldByDictation is
 * resolved by switching dictation off or giving it another model, modelInUse by waiting.
 * {{backlog}} is followed by a fixed "s", so it takes a bare number of seconds: 12 reads "12 s
 * Rückstand".
 */
export const warning: Translated<'warning'> = {
  deleteWaitingTask: 'Dieser Eintrag steht in der Warteschlange und kann gerade nicht gelöscht werden',
  deleteRunningTask:
    'Dieser Eintrag wird gerade transkribiert. Bitte stoppen Sie die Transkription, bevor Sie ihn löschen.',
  fileOrFolderNotExist: 'Die Datei oder der Ordner existiert nicht',
  noTranscriptionHistory: 'Es gibt noch keine Transkription. Bitte transkribieren Sie zuerst die Datei.',
  manualCloseBeforeExit: 'Bitte stoppen Sie zuerst die laufende Aufgabe',
  downloadModelFirst: 'Bitte laden Sie zuerst in den Einstellungen ein Modell herunter',
  languageDetectFallbackModel: 'Die Spracherkennung hat automatisch zu {{model}} gewechselt',
  featureInProgress: 'Diese Funktion ist noch in Entwicklung',
  inLoading: 'Bitte warten, die Daten werden geladen...',
  loginAndTry: 'Sie sind nicht angemeldet. Bitte melden Sie sich an und versuchen Sie es erneut',
  reachedUsageLimit: 'Das Nutzungslimit dieser Funktion ist erreicht',
  taskInRunning: 'Die Aufgabe läuft noch. Bitte versuchen Sie es erneut, wenn sie fertig ist',
  realtimeOverloaded:
    'Das Gerät ist überlastet ({{backlog}} s Rückstand). Die Echtzeit-Transkription kann sich verzögern, und Teile des Tons können verloren gehen.',
  adviceToSwitchGPU: 'Für dieses Modell wird eine GPU empfohlen. Wechseln Sie sonst zu einem kleineren Modell',
  adviceNoGPU: 'Keine GPU gefunden. Die Transkription läuft möglicherweise auf der CPU und damit langsamer',
  appNotFound: 'Keine Anwendung gefunden. Bitte prüfen Sie, ob sie geöffnet ist und nicht im Vollbild läuft',
  microphoneDeviceDisconnectedFallback:
    'Das gewählte Mikrofon ist nicht verfügbar. Es wird wieder das Standardmikrofon verwendet.',
  microphoneDeviceDisconnectedDisabled: 'Das gewählte Mikrofon ist nicht verfügbar. Bitte wählen Sie ein anderes.',
  modelPathInUse:
    'Der Modellpfad kann nicht geändert werden, solange Modelle in Gebrauch sind. Bitte warten Sie, bis Diktat, Datei- und App-Transkription beendet sind.',
  modelPathInvalid:
    'Der Modellpfad darf nur englische Buchstaben, Ziffern, Doppelpunkte, Schrägstriche und „-“ enthalten, keine Leer- oder anderen Sonderzeichen.',
  modelPathNested: 'Bitte wählen Sie einen Ordner außerhalb des jetzigen Modellordners.',
  modelFolderMissing:
    'Der Modellordner ist nicht da. Schließen Sie seinen Datenträger an, oder wählen Sie in den Einstellungen einen anderen Ordner.',
  modelHeldByDictation:
    'Das Diktat hält dieses Modell bereit. Schalten Sie das Diktat aus, oder wählen Sie dafür ein anderes Modell, und versuchen Sie es erneut.',
  modelInUse:
    'Dieses Modell ist in Gebrauch. Bitte versuchen Sie es erneut, wenn die Transkription oder der Download beendet ist.',
}
