/*
 * Gives the Russian texts of a file and folder chooser, typed by FileChooserTexts from the English
 * module instead of by Translated.
 */
import type { FileChooserTexts } from '../en/file-chooser'

/**
 * replaceQuestion merely states that the name is taken; the choice itself is worded by replace and
 * cancel.
 */
export const fileChooser: FileChooserTexts = {
  file: 'Открыть',
  folder: 'Выбрать папку',
  save: 'Сохранить',
  cancel: 'Отмена',
  replace: 'Заменить',
  replaceQuestion: 'Файл с таким именем уже существует.',
  newFolder: 'Новая папка',
  typeFolderName: 'Сначала введите имя новой папки.',
  up: 'На уровень выше',
  name: 'Имя или путь',
  contents: 'Содержимое папки',
  fileType: 'Тип файла',
  notFound: 'Файл или папка не найдены.',
  cannotOpen: 'Не удаётся открыть эту папку.',
  cannotCreate: 'Не удалось создать папку.',
}
