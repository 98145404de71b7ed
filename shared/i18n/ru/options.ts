/*
 * Provides Russian labels for choices and selectors: audio types, file actions, form lists,
 * microphone, theme and language.
 */
import type { Translated } from '../locale-module'

/**
 * Two entries defer to the system in different words: microphone.followSystem reads «Как в
 * системе», theme.auto just «Система».
 */
export const options: Translated<'options'> = {
  audioType: {
    all: 'Все',
    file: 'Файлы',
    recording: 'Записи',
    realtime: 'Реальное время',
    link: 'Ссылки',
  },
  file: {
    open: 'Открыть',
    copy: 'Копировать путь',
    modify: 'Изменить',
  },
  form: {
    noOption: 'Нет вариантов',
    searchOption: 'Поиск вариантов',
    pleaseSelectOption: 'Выберите вариант',
    disabledTag: 'Недоступно',
  },
  microphone: {
    enable: 'Включить микрофон',
    disable: 'Выключить микрофон',
    followSystem: 'Как в системе',
    label: 'Микрофон',
  },
  theme: {
    auto: 'Система',
    dark: 'Тёмная',
    light: 'Светлая',
  },
  language: 'Язык',
}
