/*
 * Words the Russian guide that asks for microphone and screen recording access and offers to check
 * again afterwards.
 */
import type { Translated } from '../locale-module'

/**
 * The two descriptions leave out their subject and agree with the title above: «Нужен» with
 * «Микрофон», «Нужна» with «Запись экрана». Rewording a title can therefore break its description.
 */
export const permissions: Translated<'permissions'> = {
  actions: {
    openSettings: 'Открыть настройки',
  },
  homeGuide: {
    title: 'Разрешения',
    requiredTitle: 'Нужно разрешение',
    description: 'Разрешите следующее в настройках системы, а затем проверьте снова.',
    actions: {
      recheck: 'Проверить снова',
    },
    permissions: {
      microphone: {
        title: 'Микрофон',
        description: 'Нужен, чтобы записывать и расшифровывать ваш голос.',
      },
      screenRecording: {
        title: 'Запись экрана',
        description: 'Нужна, чтобы получать звук приложений и системы.',
      },
    },
    helperIdentity: 'Найдите {{helper}} в настройках системы.',
  },
}
