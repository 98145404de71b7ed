/*
 * Labels a history of transcription runs in Russian: column headings, run states, a filter and
 * actions on a run.
 */
import type { Translated } from '../locale-module'

/**
 * queued, waiting and unfinished are separate states with their own words. useGPU and runtime
 * share the heading «Задано», so the label alone does not tell them apart.
 */
export const runningHistory: Translated<'runningHistory'> = {
  columns: {
    actions: 'Действия',
  },
  status: {
    queued: 'В очереди',
    failed: 'Ошибка',
    finished: 'Готово',
    running: 'Выполняется',
    waiting: 'Ожидает',
    unfinished: 'Не завершено',
  },
  filter: {
    all: 'Все',
  },
  header: {
    language: 'Язык',
    model: 'Модель',
    duration: 'Заняло',
    status: 'Состояние',
    useGPU: 'Задано',
    runtime: 'Задано',
    actions: 'Действия',
    createdDate: 'Начало',
    failedLog: 'Что пошло не так',
  },
  actions: {
    view: 'Посмотреть',
    copyFailedLog: 'Журнал ошибки',
    useTranscription: 'Выбрать эту расшифровку',
  },
  contextMenu: {
    openLocation: 'Показать в папке',
  },
}
