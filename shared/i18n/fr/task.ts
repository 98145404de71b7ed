/*
 * Describes transcription tasks in French: the list, its columns, the question before stopping
 * one, and the reasons why a task may be waiting.
 */
import type { Translated } from '../locale-module'

/**
 * Each `waitsFor` entry pairs a cause with what ends the wait, and all three promise that the
 * transcription resumes by itself. Only `model` asks for a download; `file` waits for a disk or
 * card, `room` for free space. `confirmStopTask.body` promises that words already transcribed are
 * kept.
 */
export const task: Translated<'task'> = {
  details: {
    fileName: 'Nom',
    status: 'État',
    progress: 'Progression',
    modalTitle: 'Tâches',
    modalDescription: 'Suivez les tâches en cours ou en attente.',
    actions: 'Actions',
    removeFromQueueTooltip: 'Retirer de la file',
    confirmStopTask: {
      title: 'Arrêter cette tâche ?',
      body: 'Les mots déjà transcrits sont gardés. Vous pourrez la relancer plus tard.',
    },
  },
  title: 'Tâche',
  runningTask: 'Tâches en cours',
  allTaskDone: 'Aucune tâche en cours',
  saveFailed: 'La transcription n’a pas pu être enregistrée. Vérifiez l’espace libre du disque et réessayez.',
  status: {
    running: 'En cours',
  },
  waitsFor: {
    file: {
      title: 'Attend son fichier',
      hint: 'Le fichier est introuvable. La transcription reprendra d’elle-même dès que son disque ou sa carte sera connecté.',
    },
    room: {
      title: 'Attend de la place sur le disque',
      hint: 'Le disque est plein. La transcription reprendra d’elle-même dès qu’il y aura de la place.',
    },
    model: {
      title: 'Attend son modèle',
      hint: 'Le modèle vocal nécessaire est absent ou endommagé. Téléchargez-le à nouveau et la transcription reprendra d’elle-même.',
    },
  },
  queue: {
    title: 'Tâches',
    empty: 'Aucune tâche de ce type',
  },
  emptyState: {
    title: 'Rien en cours',
    description:
      'Les fichiers en cours de transcription ou en attente s’affichent ici. Ceux qui sont terminés sont dans vos notes.',
  },
}
