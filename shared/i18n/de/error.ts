/*
 * Collects the German error messages that users see, nearly all as flat keys with one string each.
 * The messages say what failed and, where something can be done, what to try next. The longest
 * ones deal with captures that stop midway, and these come in families for app capture,
 * system-wide capture and the microphone. Within a family the wording depends on the cause: a
 * general interruption lists frequent reasons, while the BySystem variants blame a locked screen
 * or sleep during the session. There is no logic here, so picking the right variant is up to the
 * code that shows the message.
 */
import type { Translated } from '../locale-module'

/**
 * The families are not symmetrical: globalCaptureInterrupted has a BySystem body but no BySystem
 * title, and filmInterruptedBody and captureInterruptedLikelySystemKillBody have no title of their
 * own, so a key built by appending "Title" can miss. The 25 GB limit is fixed text without a
 * placeholder. memoryFull is about working memory and suggests a smaller model, while diskFull is
 * about storage; "Arbeitsspeicher" and "Speicherplatz" must not be swapped. fileNotExist is an
 * object with title and desc, not a string. {{name}} in noSoundInFile is the single placeholder:
 * "a.mp4" gives "Aus a.mp4 ließ sich kein Ton lesen".
 */
export const error: Translated<'error'> = {
  pleaseTryAgain: 'Bei diesem Vorgang gab es ein Problem, bitte versuchen Sie es erneut',
  somethingWentWrong: 'Etwas ist schiefgelaufen, bitte versuchen Sie es später erneut.',
  somethingFailed: 'Etwas ist schiefgelaufen. Sie können das Problem melden oder die Anwendung neu starten',
  startRecordingFailed:
    'Die Aufnahme ist fehlgeschlagen. Bitte aktualisieren Sie die App-Liste und versuchen Sie es erneut',
  displayAudioTrackMissing:
    'Für das gewählte Fenster wurde kein Systemton gefunden. Prüfen Sie, ob das geteilte Fenster Ton abspielt, und versuchen Sie es erneut.',
  failToChangeLanguage: 'Die Sprache konnte nicht gewechselt werden',
  translateFailed:
    'Die Übersetzung ist fehlgeschlagen. Bitte versuchen Sie es erneut oder wählen Sie einen anderen Dienst',
  noSoundInFile: 'Aus {{name}} ließ sich kein Ton lesen',
  convertFfmpegFailed: 'Beim Umwandeln des Audioformats gab es ein Problem',
  stopWhisperStreamFailed:
    'Beim Stoppen der Echtzeit-Transkription gab es ein unbekanntes Problem, bitte versuchen Sie es erneut',
  pauseFailed: 'Die Echtzeit-Transkription konnte nicht pausiert werden',
  continueFailed: 'Die Echtzeit-Transkription konnte nicht fortgesetzt werden',
  transcribeFailed: 'Die Transkription ist fehlgeschlagen, bitte versuchen Sie es später erneut',
  taskAlreadyRunning: 'Die Aufgabe läuft bereits, bitte warten Sie, bis sie fertig ist.',
  fileNotExist: {
    title: 'Die Datei existiert nicht',
    desc: 'Bitte prüfen Sie Ihre Mediendatei',
  },
  alreadyInQueue:
    'Diese Aufgabe steht schon in der Warteschlange. Bitte warten Sie, bis die laufende Aufgabe fertig ist, bevor Sie eine neue starten',
  downloadFailed: 'Der Download ist fehlgeschlagen, bitte versuchen Sie es später erneut',
  offline: 'Die Netzwerkverbindung wurde getrennt',
  recordSaveFailed: 'Die Aufnahmedatei konnte nicht gespeichert werden',
  checkUpdateFailed:
    'Die Suche nach Updates ist fehlgeschlagen. Wenn ein neuer Versuch nicht hilft, laden Sie die neueste Version von der offiziellen Website herunter',
  accessAIFailed: 'Beim Zugriff auf die KI gab es ein Problem, bitte versuchen Sie es später erneut',
  accessAiServiceFailed: 'Der KI-Dienst ist nicht erreichbar, bitte prüfen Sie seinen Status',
  accessAiServiceModelFailed: 'Das gewählte Modell konnte nicht geladen werden, bitte prüfen Sie, ob es bereitsteht',
  listModelFailed: 'Die Modellliste konnte nicht abgerufen werden, bitte prüfen Sie die baseUrl',
  getListDataFailed: 'Die Liste konnte nicht geladen werden, bitte versuchen Sie es später erneut',
  loadModelFailed:
    'Das Modell konnte nicht geladen werden. Bitte prüfen Sie die Modelldatei und versuchen Sie es erneut',
  invalidModel: 'Dieses Sprachmodell fehlt oder ist beschädigt. Laden Sie es in den Einstellungen erneut herunter.',
  languageDetectionFailed: 'Die Sprache konnte nicht erkannt werden, bitte versuchen Sie es erneut',
  captureInterruptedTitle: 'App-Aufnahme unterbrochen',
  captureInterruptedBody:
    'Die Quelle der Echtzeit-Transkription wurde unterbrochen. Häufige Ursachen sind Bildschirmsperre, Ruhezustand, Bildschirmschoner, das Schließen oder Wechseln des geteilten Fensters oder eine geänderte Berechtigung zur Bildschirmaufnahme. Bitte wählen Sie das Fenster erneut und starten Sie noch einmal.',
  filmInterruptedBody:
    'Die Aufnahme wurde unterbrochen. Häufige Ursachen sind ein geschlossenes Fenster, eine Bildschirmsperre oder der Ruhezustand. Was bis dahin aufgenommen wurde, wird gespeichert.',
  captureInterruptedLikelySystemKillBody:
    'Das System hat die Aufnahme des Systemtons unterbrochen. Die Sitzung wurde beendet und der bisherige Ton gespeichert. Unter macOS kann knapper Speicherplatz den Audiostrom von ScreenCaptureKit beenden. Prüfen Sie, ob weniger als 25 GB frei sind, schaffen Sie Platz und starten Sie erneut.',
  captureInterruptedBySystemTitle: 'Ein Wechsel des Systemzustands hat die Aufnahme unterbrochen',
  captureInterruptedBySystemBody:
    'Während der Sitzung wurde der Bildschirm gesperrt oder der Ruhezustand aktiviert, daher wurde die App-Aufnahme unterbrochen. Bitte entsperren oder wecken Sie das System, wählen Sie das Fenster erneut und starten Sie noch einmal.',
  globalCaptureInterruptedTitle: 'Globale Echtzeit-Transkription gestoppt',
  globalCaptureInterruptedBody:
    'Die Aufnahme des Systemtons für die globale Echtzeit-Transkription wurde unterbrochen. Die Sitzung wurde beendet und der bisherige Ton gespeichert. Prüfen Sie vor einem neuen Start die Berechtigung zur Bildschirmaufnahme, die Tonausgabe und den geteilten Bildschirm.',
  globalCaptureInterruptedBySystemBody:
    'Während der Sitzung wurde der Bildschirm gesperrt oder der Ruhezustand aktiviert, daher wurde die Aufnahme des Systemtons für die globale Echtzeit-Transkription unterbrochen. Bitte entsperren oder wecken Sie das System und starten Sie erneut.',
  microphoneInterruptedTitle: 'Mikrofonaufnahme unterbrochen',
  microphoneInterruptedBody:
    'Die Mikrofonaufnahme wurde unterbrochen. Häufige Ursachen sind Bildschirmsperre, Ruhezustand, ein getrenntes Mikrofon oder eine geänderte Mikrofonberechtigung. Bitte prüfen Sie das Eingabegerät und starten Sie erneut.',
  microphoneInterruptedBySystemTitle: 'Ein Wechsel des Systemzustands hat die Mikrofonaufnahme unterbrochen',
  microphoneInterruptedBySystemBody:
    'Während der Sitzung wurde der Bildschirm gesperrt oder der Ruhezustand aktiviert, daher wurde die Mikrofonaufnahme unterbrochen. Bitte entsperren oder wecken Sie das System, prüfen Sie das Eingabegerät und starten Sie erneut.',
  copyFailed: 'Der Text konnte nicht kopiert werden',
  memoryFull:
    'Für dieses Modell reicht der Arbeitsspeicher nicht. Wählen Sie ein kleineres, oder schließen Sie andere Programme.',
  diskFull: 'Der Datenträger ist voll. Geben Sie Speicherplatz frei und versuchen Sie es erneut.',
  libraryHeld: 'Quillmere kann gerade nicht in die Bibliothek schreiben und versucht es weiter.',
  diskMissing: 'Das Laufwerk mit dem gewählten Ordner ist nicht verbunden',
  pathNotAllowed: 'Quillmere hat keinen Zugriff auf diese Datei oder diesen Ordner. Bitte wählen Sie sie erneut aus.',
}
