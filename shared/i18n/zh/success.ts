/*
 * Chinese words for actions that worked. {{language}} takes the detected language, and
 * languageDetectedAndUpdated is for when the language was changed to it as well.
 */
import type { Translated } from '../locale-module'

export const success: Translated<'success'> = {
  copySuccess: '已复制到剪贴板',
  deleteSuccess: '删除成功',
  modelDeleteSuccess: '模型删除成功',
  exportSuccess: '文件导出成功',
  downloadSuccess: '下载成功',
  feedbackSuccess: '提交成功',
  saveSuccess: '保存成功',
  modifySuccess: '修改成功',
  logoutSuccess: '已退出登录',
  operationSuccess: '操作成功',
  accessAiServiceSuccess: 'AI 服务状态正常',
  fileRebindSuccess: '文件重新绑定成功',
  languageDetected: '检测到语言：{{language}}',
  languageDetectedAndUpdated: '已检测并更新语言：{{language}}',
}
