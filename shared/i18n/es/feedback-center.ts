/*
 * Supplies the Spanish texts for a feedback area where users send comments and read replies as
 * conversations, including the empty, failed and signed-out cases.
 */
import type { Translated } from '../locale-module'

/**
 * unreadSummary puts the number after a colon so that the sentence needs no singular or plural
 * form: a count of 1 ends in "sin leer: 1" and a count of 5 in "sin leer: 5". The keys under types
 * are capitalised, unlike the others, and lookups are case-sensitive, so they must stay as they
 * are.
 */
export const feedbackCenter: Translated<'feedbackCenter'> = {
  title: 'Comentarios',
  unreadSummary: 'Comentarios, respuestas sin leer: {{count}}',
  types: {
    Advice: 'Sugerencia',
    Issue: 'Problema',
    Demand: 'Petición',
  },
  threads: 'Conversaciones',
  submit: 'Enviar',
  newFeedback: 'Nuevo comentario',
  emptyTitle: 'Aún no hay comentarios',
  emptyDescription: 'Cuéntanos qué echas en falta o qué salió mal. Nuestras respuestas aparecerán aquí.',
  selectThread: 'Elige una conversación',
  selectThreadHint: 'Aquí se mostrarán sus mensajes.',
  markCompleted: 'Marcar como terminada',
  markCompletedConfirmDescription: 'La conversación termina y nadie podrá escribir más en ella.',
  selectedAttachments: 'Imágenes',
  selectedAttachmentsHint: 'Las imágenes se envían junto con tu texto.',
  attachImage: 'Adjuntar imágenes',
  attachedLog: 'Registro adjunto',
  placeholder: 'Escribe una respuesta…',
  loadFailedTitle: 'No se pudieron cargar las conversaciones',
  loadFailedDescription: 'Comprueba tu conexión y actualiza después.',
  legacyEmailTitle: 'Respondido por correo',
  legacyEmailDescription:
    'Este comentario no tiene mensajes aquí. Si lo respondimos, la respuesta llegó a tu dirección de correo.',
  originalFeedback: 'Tu comentario',
  emailFollowUpTitle: 'No has iniciado sesión',
  emailFollowUpDescription: 'Inicia sesión primero para que podamos responderte aquí.',
}
