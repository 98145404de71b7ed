/*
 * Russian messages for problems met at start-up, typed by the English module's StartUpTexts.
 */
import type { StartUpTexts } from '../en/start-up'

/**
 * \n separates the problem with its {{path}} from the advice. settingsDamaged has no path;
 * settingsKept names the saved file.
 */
export const startUp: StartUpTexts = {
  failed: 'Не удалось запустить Quillmere',
  noRoom: 'На диске нет места: {{path}}\nОсвободите место и запустите Quillmere снова.',
  libraryDamaged:
    'Файл медиатеки повреждён: {{path}}\nОн оставлен без изменений. Замените его резервной копией или переместите, чтобы начать с пустой медиатеки.',
  libraryTooNew:
    'Медиатека в последний раз использовалась в более новой версии Quillmere: {{path}}\nОна оставлена без изменений. Обновите Quillmere.',
  settingsDamaged: 'Файл настроек был повреждён, поэтому Quillmere запущен с настройками по умолчанию.',
  settingsKept: 'Ваши заметки не пострадали. Повреждённый файл сохранён: {{path}}',
}
