/*
 * Supplies the Russian texts for spaces, which group notes by project or topic: choosing,
 * creating, editing, moving notes, deleting, and the warnings shown when work is still running
 * during a switch. The constant has no logic; values such as a name or a count enter through
 * placeholders in double braces.
 */
import type { Translated } from '../locale-module'

/**
 * Counts stand after a colon so that the noun needs no agreement with the number: fileCount gives
 * «Заметок: 1» and «Заметок: 5» with the same form. The two switch warnings differ in substance:
 * links must finish or be cancelled first, whereas watched files may be stopped and start from the
 * beginning on return. The limits of 20 and 50 characters are written into the sentences, so they
 * must be edited whenever the accepted lengths change. confirmDeleteMessage and
 * defaultWorkspaceDescription make the same promise, that notes of a deleted space move to the
 * default one.
 */
export const space: Translated<'space'> = {
  messages: {
    switchFailed: 'Не удалось сменить пространство. Повторите попытку.',
    moveToSpaceSuccess: 'Перемещено в «{{spaceName}}»',
    saveFailed: 'Не удалось сохранить пространство. Повторите попытку.',
    removeFailed: 'Не удалось удалить пространство. Повторите попытку.',
  },
  switchConfirm: {
    linkBlockedTitle: 'Ссылки ещё расшифровываются',
    linkBlockedBody:
      'Ссылок этого пространства в работе: {{count}}. Дождитесь их завершения или отмените их, прежде чем менять пространство.',
    goHandleLinkTasks: 'Показать ссылки',
    watchBlockedTitle: 'Файлы ещё расшифровываются',
    watchBlockedBody:
      'Расшифровывается файлов из отслеживаемых папок этого пространства: {{count}}. При смене пространства расшифровка остановится, а когда вы вернётесь, начнётся сначала.',
    stopAndSwitch: 'Остановить и сменить',
    stayInCurrentSpace: 'Остаться здесь',
  },
  workspace: 'Пространство',
  defaultWorkspace: 'Основное пространство',
  actions: {
    moveToSpace: 'Переместить в пространство',
  },
  selectWorkspace: 'Выбрать пространство',
  dialogSubtitle:
    'В пространстве собраны заметки одного проекта или одной темы. Пока вы в другом пространстве, его папки не отслеживаются.',
  createNewSpace: 'Новое пространство',
  editSpace: 'Изменить пространство',
  addSpace: 'Создать пространство',
  searchSpaces: 'Поиск пространств',
  noSpacesFound: 'Пространства не найдены',
  noSpacesFoundDescription: 'Попробуйте другое слово или создайте новое пространство.',
  footerText: 'Чтобы переместить заметку в другое пространство, щёлкните её в списке правой кнопкой мыши.',
  defaultBadge: 'Основное',
  selectedSpace: 'Текущее',
  fileCount: 'Заметок: {{count}}',
  defaultWorkspaceDescription: 'Есть всегда. Сюда же попадают заметки удалённых пространств.',
  noDescription: 'Без описания',
  spaceName: 'Название',
  spaceDescription: 'Описание',
  workspaceNameLabel: 'Измените название пространства или его назначение.',
  workspaceNamePlaceholder: 'Интервью',
  descriptionPlaceholder: 'Что относится к этому пространству?',
  spaceNameRequired: 'Дайте пространству название.',
  spaceNameTooLong: 'В названии может быть не больше 20 символов.',
  spaceNameExists: 'Пространство с таким названием уже есть.',
  spaceDescriptionTooLong: 'В описании может быть не больше 50 символов.',
  confirmDelete: 'Удалить это пространство?',
  confirmDeleteMessage:
    'Его заметки сохранятся: они перейдут в основное пространство. Отслеживание его папок будет приостановлено.',
}
