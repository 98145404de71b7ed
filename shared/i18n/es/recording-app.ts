/*
 * Supplies the Spanish texts for filming a window or screen with its sound, including the case
 * where the desktop itself asks what to film.
 */
import type { Translated } from '../locale-module'

/**
 * The two desktop hints differ in the sound they promise: hintAll says the film carries everything
 * the computer plays, hintProgram only the sound of {{name}}. gstreamer1.0-pipewire is a package
 * name that the user has to install, so it must not be translated.
 */
export const recordingApp: Translated<'recordingApp'> = {
  title: 'Grabar una aplicación',
  selectApp: 'Elige una ventana o una pantalla',
  selectAppTip:
    'El vídeo solo muestra lo que elijas aquí, con su sonido. Las ventanas minimizadas pueden faltar en la lista.',
  nothingChosen: 'No se eligió nada que filmar. Empiece otra vez y se le preguntará de nuevo.',
  gstreamerMissing: 'Para filmar en este escritorio, instale el paquete gstreamer1.0-pipewire y empiece otra vez.',
  desktop: {
    choose: 'Elegir en el escritorio…',
    hintAll:
      'Pulse Grabar y el escritorio preguntará qué ventana o pantalla filmar. La película llevará todo lo que suena en el equipo.',
    hintProgram:
      'Pulse Grabar y el escritorio preguntará qué ventana o pantalla filmar. La película llevará solo el sonido de {{name}}.',
  },
  stopFirst: 'Detén la grabación antes de cerrar esta ventana.',
  recordingCompleted: 'Tu vídeo',
}
