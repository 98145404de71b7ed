/*
 * Contains the German texts for following model downloads, for importing a model file by hand and
 * for moving models. The error texts pair a cause with a next step where the user can act, such as
 * checking the proxy or freeing space, so a new cause should get its own text rather than share
 * unknownError. Import has its own outcomes because a local file can fail in ways a download
 * cannot, for instance by carrying an unknown name.
 */
import type { Translated } from '../locale-module'

/**
 * The property name import is a reserved word: download.import.done works, but destructuring it
 * needs a new name. Double-brace placeholders must keep their spelling. The text adds no unit to
 * {{size}}, so the value has to bring one: "120 MB" gives "120 MB eines unfertigen Downloads
 * liegen auf dem Datenträger." moveNote warns that the imported file leaves its old place.
 */
export const download: Translated<'download'> = {
  errors: {
    networkError: 'Die Downloadquelle ist nicht erreichbar. Prüfen Sie die Verbindung und versuchen Sie es erneut.',
    requestTimeout: 'Die Downloadquelle hat zu lange nicht geantwortet. Bitte versuchen Sie es erneut.',
    proxyError: 'Der Proxy ist nicht erreichbar oder hat die Anfrage abgelehnt. Prüfen Sie die Proxy-Einstellungen.',
    permissionDenied:
      'Quillmere darf in diesen Ordner nicht schreiben. Wählen Sie einen anderen oder ändern Sie seine Rechte.',
    insufficientSpace:
      'Auf dem Datenträger ist nicht genug Speicherplatz. Geben Sie welchen frei und versuchen Sie es erneut.',
    fileNotFound: 'Die Downloadquelle hat diese Datei nicht.',
    refused: 'Die Downloadquelle hat die Anfrage abgelehnt. Bitte versuchen Sie es später erneut.',
    unknownError: 'Der Download ist fehlgeschlagen oder beschädigt angekommen. Bitte versuchen Sie es erneut.',
  },
  title: 'Downloads',
  description: 'Modell-Downloads verfolgen, abbrechen und wiederholen.',
  downloadStatus: 'Downloadstatus',
  sections: {
    active: 'Laufend und unfertig',
  },
  status: {
    downloading: 'Wird geladen',
    completed: 'Fertig',
    failed: 'Fehlgeschlagen',
    cancelled: 'Abgebrochen',
    pending: 'Wartet auf den Start',
  },
  actions: {
    cancel: 'Abbrechen',
    retry: 'Erneut versuchen',
  },
  emptyState: {
    title: 'Keine Downloads',
    description: 'Hier sehen Sie, wie weit der Download Ihrer Modelle ist.',
    action: 'Modelle ansehen',
  },
  import: {
    notAModel: 'Diese Datei ist kein Whisper-Modell, oder ein Teil davon fehlt.',
    importing: 'Das Modell wird importiert ...',
    button: 'Importieren',
    hint: 'Ein Whisper-Modell, das Sie schon als .bin-Datei haben, müssen Sie nicht herunterladen.',
    fromFile: 'Modelldatei importieren',
    onlyByImport: 'Kein öffentlicher Download. Wenn Sie {{fileName}} haben, importieren Sie die Datei.',
    moveNote: 'Eine importierte Datei wird in den Modellordner verschoben.',
    done: '{{model}} wurde importiert',
    unknownFile:
      'Diese Datei heißt wie kein bekanntes Modell. Geben Sie ihr den Namen, unter dem sie veröffentlicht wurde, etwa ggml-base.bin.',
    alreadyThere: 'Dieses Modell liegt schon im Modellordner.',
    failed: 'Das Modell konnte nicht importiert werden',
  },
  unfinished: '{{size}} eines unfertigen Downloads liegen auf dem Datenträger.',
  settingNotApplied: 'Die Einstellung konnte nicht übernommen werden',
  completedHint: 'Der Download ist fertig',
  moveModels: {
    move: 'Verschieben',
    moving: 'Modelle werden verschoben...',
  },
}
