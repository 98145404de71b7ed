/*
 * French texts for the AI chat: its toolbar, the prompt search, the messages and the reasons why
 * an answer failed. The failure group covers both requests that went wrong and settings that must
 * be corrected first. Strings use the typographic apostrophe, which does not end a single-quoted
 * literal and so needs no escape.
 */
import type { Translated } from '../locale-module'

/**
 * Counts avoid plural forms by standing after a colon: a {{count}} of 1 gives "Messages : 1".
 * saveHint is an open phrase that needs a key name after it. In failure, cutOff means a lost
 * connection, endless an answer that was stopped because it did not finish, and tooLong a limit
 * reached by the service. The two address texts differ in scheme because LM Studio is reached over
 * ws or wss, the others over http or https. keyNeeded tells the user that a key belongs to the
 * address it was entered for.
 */
export const aiChat: Translated<'aiChat'> = {
  title: 'Assistant IA',
  desc: 'Travaillez plus vite avec l’IA',
  searchPlaceholder: 'Rechercher...',
  defaultChat: {
    title: 'Nouvelle discussion',
    content: 'Bonjour, je suis l’assistant IA. Que puis-je faire pour vous aujourd’hui ?',
    typeMessage: 'Écrivez un message, Entrée l’envoie ...',
    thinking: 'Réflexion...',
  },
  chatToolbar: {
    resetContext: 'Réinitialiser le contexte',
    promptLibrary: 'Prompts',
  },
  noChatSelected: 'Aucune discussion choisie',
  prompt: {
    typePromptToSearch: 'Rechercher un prompt',
    noPromptResult: 'Aucun prompt trouvé',
  },
  reasoningDetail: 'Détail du raisonnement',
  pausing: 'Le service d’IA est occupé. Il sera interrogé de nouveau dans {{seconds}} s.',
  regenerateTitle: 'Générer un nouveau titre',
  rename: { title: 'Renommer la discussion', placeholder: 'Nom de la discussion' },
  titleFailed: 'Le service d’IA n’a trouvé aucun nouveau titre',
  selectChat: 'Discussions',
  messageCount: 'Messages : {{count}}',
  service: 'Service d’IA de cette discussion',
  stop: 'Arrêter la réponse',
  editHint: 'Modification du message...',
  saveHint: 'Appuyez sur',
  boundServiceDeleted: 'Le service d’IA de cette discussion a été supprimé. Choisissez-en un autre avant de continuer.',
  deletedServiceLabel: '{{name}} (supprimé)',
  failure: {
    unreachable: 'Le service d’IA est injoignable. Vérifiez qu’il est lancé et que son adresse est correcte.',
    silent: 'Le service d’IA n’a pas répondu à temps. Veuillez réessayer.',
    redirected:
      'Le service d’IA renvoie vers une autre adresse, qui n’a pas été suivie. Saisissez cette adresse dans les paramètres si vous lui faites confiance.',
    cutOff: 'La connexion a été coupée avant la fin de la réponse.',
    closed: 'Quillmere a été fermé avant la fin de la réponse.',
    noText: 'Le service d’IA a envoyé une réponse vide.',
    badAddress: 'L’adresse du service d’IA doit commencer par http:// ou https://.',
    badSocketAddress: 'L’adresse de LM Studio doit commencer par ws:// ou wss://.',
    endless: 'La réponse ne prenait pas fin ; elle a donc été interrompue.',
    tooLong: 'La réponse n’est pas complète : le service d’IA a atteint sa limite de longueur.',
    withheld: 'Le service d’IA a retenu sa réponse, ou la suite de celle-ci.',
    noModelList:
      'Cette adresse répond, mais pas par une liste de modèles. Vérifiez-la : pour beaucoup de services, elle se termine par « /v1 ».',
    noModels: 'Le service d’IA n’a aucun modèle prêt. Chargez-en un, puis réessayez.',
    fillInFirst: 'Remplissez d’abord les champs ci-dessus.',
    keyNeeded:
      'L’adresse a changé. Saisissez de nouveau la clé API : elle n’est envoyée qu’à l’adresse pour laquelle elle a été saisie.',
    noBuiltIn:
      'Aucun service d’IA n’est utilisé. Choisissez-en un sous la discussion, ou ajoutez-en un dans les paramètres, sous « Services d’IA ».',
  },
}
