/*
 * Russian texts for updating the application, from the offer to download through to installing.
 */
import type { Translated } from '../locale-module'

/**
 * installNow restarts at once, while installNextTime puts the installation off until the user
 * exits, despite the key's wording.
 */
export const updater: Translated<'updater'> = {
  askUpdate: {
    title: 'Новая версия',
    message: 'Вышла новая версия Quillmere. Скачать её сейчас?',
    downloadNow: 'Скачать',
    downloadInProgress: 'Обновление скачивается',
  },
  updateDownloaded: {
    title: 'Обновление готово',
    message: 'Перезапустите приложение, чтобы установить Quillmere',
    installNextTime: 'Установить при выходе',
    installNow: 'Перезапустить и установить',
  },
  messages: {
    upToDate: 'У вас последняя версия',
  },
  status: {
    installing: 'Готовим обновление. Это недолго.',
  },
  downloadInBackground: 'Обновление продолжается в фоне.',
}
