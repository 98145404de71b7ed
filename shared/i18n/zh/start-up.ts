/*
 * Chinese words for trouble at start-up. A line break parts the problem and its {{path}} from the
 * advice, and both library texts promise an unchanged file.
 */
import type { StartUpTexts } from '../en/start-up'

export const startUp: StartUpTexts = {
  failed: 'Quillmere 无法启动',
  noRoom: '磁盘已满：{{path}}\n请释放一些空间，然后重新启动 Quillmere。',
  foreignData:
    '数据文件夹属于另一个账户，该账户可能会读取您的笔记：{{path}}\n请为 Quillmere 指定一个属于您自己的文件夹。',
  libraryDamaged: '笔记库文件已损坏：{{path}}\n文件未被改动。请用备份替换它，或将它移走，以便从空的笔记库开始。',
  libraryTooNew: '笔记库上次由更新版本的 Quillmere 使用过：{{path}}\n文件未被改动。请更新 Quillmere。',
  settingsDamaged: '设置文件已损坏，因此 Quillmere 以默认设置启动。',
  settingsKept: '您的笔记不受影响。损坏的文件已保留：{{path}}',
}
