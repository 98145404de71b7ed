/*
 * Spanish texts for the list of transcription tasks: its columns, the question before a stop, the
 * reasons for waiting and the empty views. Nothing here takes a placeholder, so the strings can be
 * shown as they are.
 */
import type { Translated } from '../locale-module'

/**
 * The waitsFor hints differ in what the user must do. For file and room the work resumes once the
 * disk is connected or has space, while model asks for a new download first. queue.empty speaks of
 * one kind of task, emptyState of having no work at all.
 */
export const task: Translated<'task'> = {
  details: {
    fileName: 'Nombre',
    status: 'Estado',
    progress: 'Progreso',
    modalTitle: 'Tareas',
    modalDescription: 'Sigue las tareas en curso o en espera.',
    actions: 'Acciones',
    removeFromQueueTooltip: 'Quitar de la cola',
    confirmStopTask: {
      title: '¿Detener esta tarea?',
      body: 'Las palabras ya transcritas se conservan. Podrás repetirla más tarde.',
    },
  },
  title: 'Tarea',
  runningTask: 'Tareas en curso',
  allTaskDone: 'No hay tareas en curso',
  saveFailed: 'No se pudo guardar la transcripción. Comprueba el espacio libre del disco e inténtalo de nuevo.',
  status: {
    running: 'En curso',
  },
  waitsFor: {
    file: {
      title: 'Espera su archivo',
      hint: 'No se encuentra el archivo. La transcripción seguirá sola en cuanto se conecte su disco o tarjeta.',
    },
    room: {
      title: 'Espera espacio en el disco',
      hint: 'El disco está lleno. La transcripción seguirá sola en cuanto haya espacio.',
    },
    model: {
      title: 'Espera su modelo',
      hint: 'El modelo de voz para esto falta o está dañado. Descárgalo de nuevo y la transcripción seguirá sola.',
    },
  },
  queue: {
    title: 'Todas las tareas',
    empty: 'No hay tareas de este tipo',
  },
  emptyState: {
    title: 'No hay nada en curso',
    description: 'Aquí aparecen los archivos que se transcriben o esperan su turno. Los terminados están en tus notas.',
  },
}
