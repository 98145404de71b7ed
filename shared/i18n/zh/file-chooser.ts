/*
 * Chinese words for the built-in file chooser, which systemTexts returns for a locale such as
 * "zh-CN".
 */
import type { FileChooserTexts } from '../en/file-chooser'

export const fileChooser: FileChooserTexts = {
  file: '打开',
  folder: '选择文件夹',
  save: '保存',
  cancel: '取消',
  replace: '替换',
  replaceQuestion: '已存在同名文件。',
  newFolder: '新建文件夹',
  typeFolderName: '请先输入新文件夹的名称。',
  up: '上一级文件夹',
  name: '名称或路径',
  contents: '文件夹内容',
  fileType: '文件类型',
  notFound: '未找到该文件或文件夹。',
  cannotOpen: '无法打开此文件夹。',
  cannotCreate: '无法创建文件夹。',
}
