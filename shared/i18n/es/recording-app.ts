import type { Translated } from '../locale-module'

export const recordingApp: Translated<'recordingApp'> = {
  title: 'Grabar una aplicación',
  selectApp: 'Elige una ventana o una pantalla',
  selectAppTip:
    'El vídeo solo muestra lo que elijas aquí, con su sonido. Las ventanas minimizadas pueden faltar en la lista.',
  stopFirst: 'Detén la grabación antes de cerrar esta ventana.',
  recordingCompleted: 'Tu vídeo',
}
