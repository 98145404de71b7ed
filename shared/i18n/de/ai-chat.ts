/*
 * Holds the German wording of the chat with the AI assistant: its toolbar and chat list, the hints
 * around writing and editing a message, and a sentence for each kind of failed or incomplete
 * answer. It is plain data without logic. Texts are found by key, so wording can change here
 * alone, while a key has to agree with `Translated<'aiChat'>` and with whoever looks it up.
 */
import type { Translated } from '../locale-module'

/**
 * Names in double braces are places for values and must keep their spelling: with 20 for
 * `seconds`, `pausing` reads "In 20 s wird er erneut gefragt." `messageCount` puts the number
 * after a label, so it reads right for 1 as for 5 without a plural form. `noBuiltIn` quotes the
 * settings heading "KI-Dienste", which is `aiService.title` in the AI settings texts; rename both
 * together. `cutOff`, `tooLong` and `withheld` all concern incomplete answers but name different
 * causes, so they are not interchangeable.
 */
export const aiChat: Translated<'aiChat'> = {
  title: 'KI-Assistent',
  desc: 'Mit KI geht die Arbeit schneller von der Hand',
  searchPlaceholder: 'Chats suchen...',
  defaultChat: {
    title: 'Neuer Chat',
    content: 'Hallo, ich bin der KI-Assistent. Wobei kann ich Ihnen heute helfen?',
    typeMessage: 'Nachricht schreiben, Eingabe sendet ...',
    thinking: 'Denkt nach...',
  },
  chatToolbar: {
    resetContext: 'Kontext zurücksetzen',
    promptLibrary: 'Prompts',
  },
  noChatSelected: 'Kein Chat ausgewählt',
  prompt: {
    typePromptToSearch: 'Prompt suchen',
    noPromptResult: 'Kein Prompt gefunden',
  },
  reasoningDetail: 'Gedankengang',
  pausing: 'Der KI-Dienst ist ausgelastet. In {{seconds}} s wird er erneut gefragt.',
  regenerateTitle: 'Titel neu erstellen',
  rename: { title: 'Chat umbenennen', placeholder: 'Name des Chats' },
  titleFailed: 'Der KI-Dienst fand keinen neuen Titel',
  selectChat: 'Chats',
  messageCount: 'Nachrichten: {{count}}',
  service: 'KI-Dienst dieses Chats',
  stop: 'Antwort stoppen',
  editHint: 'Nachricht wird bearbeitet...',
  saveHint: 'Drücken Sie',
  boundServiceDeleted:
    'Der KI-Dienst dieses Chats wurde gelöscht. Bitte wählen Sie einen anderen Dienst, bevor Sie fortfahren.',
  deletedServiceLabel: '{{name}} (gelöscht)',
  failure: {
    unreachable: 'Der KI-Dienst ist nicht erreichbar. Prüfen Sie, ob er läuft und ob seine Adresse stimmt.',
    silent: 'Der KI-Dienst hat nicht rechtzeitig geantwortet. Bitte versuchen Sie es erneut.',
    redirected:
      'Der KI-Dienst verweist auf eine andere Adresse, der nicht gefolgt wurde. Tragen Sie diese Adresse in den Einstellungen ein, wenn Sie ihr vertrauen.',
    cutOff: 'Die Verbindung brach ab, bevor die Antwort vollständig war.',
    closed: 'Quillmere wurde beendet, bevor die Antwort vollständig war.',
    noText: 'Der KI-Dienst hat eine leere Antwort geschickt.',
    badAddress: 'Die Adresse des KI-Dienstes muss mit http:// oder https:// beginnen.',
    badSocketAddress: 'Die Adresse von LM Studio muss mit ws:// oder wss:// beginnen.',
    endless: 'Die Antwort nahm kein Ende und wurde deshalb abgebrochen.',
    tooLong: 'Die Antwort ist nicht vollständig: Der KI-Dienst hat seine Höchstlänge erreicht.',
    withheld: 'Der KI-Dienst hat seine Antwort oder den Rest davon zurückgehalten.',
    noModelList:
      'Diese Adresse antwortet, aber nicht mit einer Liste von Modellen. Prüfen Sie sie: Bei vielen Diensten endet sie auf „/v1“.',
    noModels: 'Der KI-Dienst hat kein Modell bereit. Laden Sie dort eines und versuchen Sie es dann erneut.',
    fillInFirst: 'Füllen Sie zuerst die Felder darüber aus.',
    keyNeeded:
      'Die Adresse hat sich geändert. Geben Sie den API-Schlüssel erneut ein: Er geht nur an die Adresse, für die er eingegeben wurde.',
    noBuiltIn:
      'Kein KI-Dienst ist in Gebrauch. Wählen Sie einen unter dem Chat aus, oder fügen Sie einen in den Einstellungen unter „KI-Dienste“ hinzu.',
  },
}
