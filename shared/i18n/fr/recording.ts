/*
 * Covers in French the life of a recording: its states, the question before discarding it, the
 * errors that stop or spoil it, and the recovery of interrupted recordings. Deleting is worded as
 * final both in `discard` and in `recovery`, while `recovery.defer` only postpones the choice, and
 * `recovery.note` promises that the recordings stay until then.
 */
import type { Translated } from '../locale-module'

/**
 * The microphone errors call for different remedies, so they must not be merged: `noMicrophone`
 * found none, `microphoneGone` has none connected, `microphoneMuted` has one that is silent, and
 * `microphoneFailed` could not open it. `notInNotes` must keep `{{filePath}}`, because the
 * recording exists but the notes do not lead to it. Counts follow a colon, which spares plural
 * forms: "En attente : 1" and "En attente : 12" both read correctly. `stopFirst` has the same
 * wording as in `recordingApp`, and the two are separate strings.
 */
export const recording: Translated<'recording'> = {
  title: 'Enregistrer le microphone',
  microphone: 'Microphone',
  stopFirst: 'Arrêtez l’enregistrement avant de fermer cette fenêtre.',
  discard: {
    title: 'Supprimer cet enregistrement ?',
    body: 'Tout ce qui a été enregistré jusqu’ici sera perdu.',
    action: 'Supprimer',
    keep: 'Continuer à enregistrer',
  },
  status: {
    idle: 'Prêt',
    recording: 'Enregistrement',
    paused: 'En pause',
    saving: 'Sauvegarde en cours',
    completed: 'Enregistré',
  },
  messages: {
    recordingSaved: 'L’enregistrement est dans vos notes.',
  },
  errors: {
    noMicrophone: 'Aucun microphone n’a été trouvé. Branchez-en un et réessayez.',
    microphoneMuted:
      'Le micro est coupé : on n’entend pas votre voix. Activez-le dans les réglages audio ou sur le casque.',
    microphoneGone: 'Aucun micro n’est branché, donc rien n’est entendu. Branchez-en un pour continuer.',
    noComputerSound: 'Le son de cet ordinateur est inaccessible. Vérifiez ses réglages audio et réessayez.',
    microphoneFailed:
      'Le microphone n’a pas pu être ouvert. Vérifiez qu’il est branché et qu’aucun autre programme ne le bloque.',
    notInNotes: 'L’enregistrement a été gardé sous {{filePath}}, mais n’a pas pu être ajouté à vos notes.',
    saveDirectoryNotFolder: 'L’emplacement de vos enregistrements n’est pas un dossier',
    saveDirectoryNoPermission: 'Quillmere ne peut pas écrire dans le dossier de vos enregistrements',
    recoveryDirectoryNotFolder: 'L’emplacement où les enregistrements sont mis à l’abri n’est pas un dossier',
    recoveryDirectoryNoPermission:
      'Quillmere ne peut pas écrire dans le dossier où les enregistrements sont mis à l’abri',
    storageFull: 'Il reste trop peu d’espace libre pour un enregistrement',
  },
  startValidation: {
    changeSaveLocationBody:
      'Choisissez un autre dossier, et vos enregistrements y seront gardés à partir de maintenant.',
    changeSaveLocationAction: 'Choisir un dossier',
  },
  recovery: {
    title: 'Récupérer vos enregistrements',
    desc: 'Ils ont été interrompus avant de pouvoir être gardés.',
    summary: 'En attente : {{count}}',
    note: 'La récupération en fait des fichiers que vous pouvez lire. Vous pouvez aussi décider plus tard : ils restent jusque-là.',
    scenes: {
      microphoneRecord: 'Enregistrement du microphone',
      appRecord: 'Enregistrement d’application',
      realtimeMicrophone: 'Transcription du microphone en temps réel',
      realtimeApp: 'Transcription d’application en temps réel',
      globalRealtime: 'Transcription du système en temps réel',
    },
    lastError: 'Ce qui n’a pas marché',
    targetFile: 'Nom du fichier',
    saveLocation: 'Dossier',
    tempFileSize: 'Taille',
    startTime: 'Début',
    defer: 'Décider plus tard',
    recoverToOtherDirectory: 'Récupérer dans…',
    recoverToOriginalDirectory: 'Garder chacun dans le dossier qui lui était destiné',
    discardSelected: 'Supprimer définitivement les enregistrements sélectionnés',
    buttonDelete: 'Supprimer',
    buttonRecover: 'Récupérer',
    discardConfirmTitle: 'Supprimer les enregistrements sélectionnés ?',
    discardConfirmBody: 'Ils ne pourront plus être retrouvés.',
    recoverSuccess: 'Récupéré',
    discardSuccess: 'Supprimé',
    navLabel: 'Enregistrements interrompus',
    navSummary: 'Enregistrements interrompus : {{count}}',
  },
}
