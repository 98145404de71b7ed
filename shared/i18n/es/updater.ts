/*
 * Spanish texts for an app update, in the order a user meets them: the offer, the download, then
 * the choice of when to install.
 */
import type { Translated } from '../locale-module'

/**
 * installNextTime means on quitting, installNow means a restart at once. No text has a slot for a
 * version number.
 */
export const updater: Translated<'updater'> = {
  askUpdate: {
    title: 'Nueva versión',
    message: 'Hay una versión más reciente de Quillmere. ¿Descargarla ahora?',
    downloadNow: 'Descargar',
    downloadInProgress: 'Descargando la actualización',
  },
  updateDownloaded: {
    title: 'La actualización está lista',
    message: 'Reinicia ahora para instalar Quillmere',
    installNextTime: 'Instalar al salir',
    installNow: 'Reiniciar e instalar',
  },
  messages: {
    upToDate: 'Tienes la última versión',
  },
  status: {
    installing: 'Se está preparando la actualización. Esto tarda un momento.',
  },
  downloadInBackground: 'La actualización sigue en segundo plano.',
}
