import type { Translated } from '../locale-module'

export const recordingApp: Translated<'recordingApp'> = {
  title: 'Enregistrer une application',
  selectApp: 'Choisissez une fenêtre ou un écran',
  selectAppTip:
    'Le film ne montre que ce que vous choisissez ici, avec son son. Les fenêtres réduites peuvent manquer dans la liste.',
  stopFirst: 'Arrêtez l’enregistrement avant de fermer cette fenêtre.',
  recordingCompleted: 'Votre film',
}
