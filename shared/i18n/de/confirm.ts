/*
 * Holds the German wording of the dialogs that ask before something is deleted, replaced, stopped,
 * moved or downloaded, and before signing in or out. Each entry pairs a `title` with a `body`, and
 * the body mostly tells what agreeing will bring about. The entries are independent strings
 * without placeholders, so a dialog cannot name the file or model in question.
 */
import type { Translated } from '../locale-module'

/**
 * Similar entries differ in what is lost, so using the wrong one would mislead people about their
 * data. `removeMedia` keeps the original media file, `removeMediaWithFile` deletes it too.
 * `removeModel` promises that the model can be downloaded again, `removeUnpublishedModel` says
 * that it cannot. `removeChatMessage` takes all later messages along, `removeChatQuestion` just
 * the answer, and `clearChat` empties the chat but keeps it. `rebindFile` offers to link a new
 * file, and `rebindFileConfirm` asks about replacing the linked one. The 435 MB in `downloadCUDA`
 * is typed into the sentence and has to be updated by hand.
 */
export const confirm: Translated<'confirm'> = {
  removeCommon: {
    title: 'Wirklich löschen?',
    body: 'Das lässt sich nicht rückgängig machen, bitte bestätigen Sie noch einmal',
  },
  removeChatMessage: {
    title: 'Nachricht löschen?',
    body: 'Alle folgenden Nachrichten werden ebenfalls gelöscht',
  },
  removeChatQuestion: {
    title: 'Frage löschen?',
    body: 'Die Antwort darauf wird mit ihr gelöscht.',
  },
  clearChat: {
    title: 'Alle Nachrichten löschen?',
    body: 'Alle Nachrichten dieses Chats werden gelöscht. Der Chat selbst bleibt.',
  },
  editChatMessage: {
    title: 'Nachricht bearbeiten?',
    body: 'Dabei werden alle folgenden Nachrichten gelöscht und die Antwort wird neu erstellt',
  },
  refreshChatMessage: {
    title: 'Erneut antworten?',
    body: 'Die neue Antwort tritt an die Stelle der alten und aller späteren Nachrichten.',
  },
  removeMedia: {
    title: 'Wirklich löschen?',
    body: 'Das Transkript wird gelöscht, mit allem, was Sie daneben geschrieben haben, und den Chats darüber. Die ursprüngliche Mediendatei bleibt.',
  },
  removeMediaWithFile: {
    title: 'Wirklich löschen?',
    body: 'Das Transkript wird unwiderruflich gelöscht, mit allem, was Sie daneben geschrieben haben, den Chats darüber und der ursprünglichen Mediendatei.',
  },
  watchCopyToNotesSourceDeleted: {
    title: 'Quelldatei gelöscht',
    body: 'Die Quelldatei existiert nicht mehr. Exportiert werden nur die gespeicherten Transkripte. Fortfahren?',
  },
  removeModel: {
    title: 'Wirklich löschen?',
    body: 'Das Modell wird entfernt. Sie können es später wieder herunterladen',
  },
  removeUnpublishedModel: {
    title: 'Wirklich löschen?',
    body: 'Dieses Modell lässt sich nicht wieder herunterladen, da es nirgends öffentlich angeboten wird. Ohne eine andere Kopie der Datei ist es verloren.',
  },
  downloadModel: {
    title: 'Bitte laden Sie zuerst das Modell herunter',
    body: 'Für den Download muss Ihr Gerät mit dem Internet verbunden sein. Möchten Sie das Modell jetzt herunterladen?',
  },
  stop: {
    title: 'Wirklich stoppen?',
    body: 'Die laufende Aufgabe wird gestoppt. Möchten Sie fortfahren?',
  },
  rebindFile: {
    title: 'Mediendatei nicht gefunden',
    body: 'Die Mediendatei ist nicht mehr da. Sie wurde vielleicht gelöscht oder verschoben. Möchten Sie eine neue Datei verknüpfen?',
  },
  rebindFileConfirm: {
    title: 'Neue Verknüpfung bestätigen',
    body: 'Die mit diesem Projekt verknüpfte Mediendatei wird ersetzt. Möchten Sie fortfahren?',
  },
  login: {
    title: 'Sie sind nicht angemeldet',
    body: 'Möchten Sie sich jetzt anmelden?',
  },
  logout: {
    title: 'Wirklich abmelden?',
    body: 'Sie werden von diesem Konto abgemeldet. Möchten Sie fortfahren?',
  },
  downloadCUDA: {
    title: 'CUDA-Bibliotheken herunterladen',
    body: 'Die CUDA-Bibliothek wurde noch nicht heruntergeladen. Möchten Sie sie jetzt herunterladen (435 MB)? Prüfen Sie vorher, ob Ihre Grafikkarte CUDA unterstützt.',
  },
  moveModelToNewLocation: {
    title: 'Modelle an den neuen Ort verschieben',
    body: 'Der Modellpfad wurde geändert. Möchten Sie die vorhandenen Modelle an den neuen Ort verschieben?',
  },
  reset: {
    title: 'Auf Standard zurücksetzen',
    body: 'Alle Prompts werden durch die Standard-Prompts ersetzt. Selbst geschriebene und geänderte werden gelöscht.',
  },
  cancelDownload: {
    title: 'Download abbrechen',
    body: 'Der Download läuft noch. Möchten Sie ihn wirklich abbrechen?',
  },
}
