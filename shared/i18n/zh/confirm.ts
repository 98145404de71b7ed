/*
 * Chinese questions asked before an action that deletes, replaces, stops or starts something, each
 * with a title and a body.
 */
import type { Translated } from '../locale-module'

/**
 * The bodies promise what will be lost, so they must stay true to the code that deletes.
 * removeMedia keeps the original media file and removeMediaWithFile deletes it; clearChat keeps
 * the conversation, while removeChatMessage also takes the messages after the chosen one.
 * removeUnpublishedModel differs from removeModel because such a model cannot be downloaded again.
 * The 435MB of the CUDA library is written out by hand, so it does not follow a change in the
 * download.
 */
export const confirm: Translated<'confirm'> = {
  removeCommon: {
    title: '确定要删除吗？',
    body: '此操作不可撤销，请再次确认',
  },
  removeChatMessage: {
    title: '删除消息？',
    body: '之后的所有消息也将被删除',
  },
  removeChatQuestion: {
    title: '删除问题？',
    body: '它的回答也会一起删除。',
  },
  clearChat: {
    title: '删除所有消息？',
    body: '此对话中的所有消息都将被删除，对话本身会保留。',
  },
  editChatMessage: {
    title: '编辑消息？',
    body: '编辑将删除之后的所有消息并重新生成回复',
  },
  refreshChatMessage: {
    title: '重新回答？',
    body: '新的回答会替换原回答及其后的所有消息。',
  },
  removeMedia: {
    title: '确定要删除吗？',
    body: '该转录、你写在旁边的备注和相关对话都会被删除，原始媒体文件会保留。',
  },
  removeMediaWithFile: {
    title: '确定要删除吗？',
    body: '该转录、你写在旁边的备注、相关对话和原始媒体文件都会被删除，且不可撤销。',
  },
  watchCopyToNotesSourceDeleted: {
    title: '源文件已删除',
    body: '源文件已不存在，导出时将仅使用已保存的转录文本。是否继续？',
  },
  removeModel: {
    title: '确定要删除吗？',
    body: '这将移除当前模型，之后可通过网络重新下载',
  },
  removeUnpublishedModel: {
    title: '确定要删除吗？',
    body: '此模型没有公开的下载来源，无法重新下载。如果没有该文件的其他副本，它将永久丢失。',
  },
  downloadModel: {
    title: '请先下载模型',
    body: '下载模型需要设备连接互联网，是否立即下载？',
  },
  stop: {
    title: '确定要停止吗？',
    body: '此操作将停止当前任务，是否继续？',
  },
  rebindFile: {
    title: '未找到媒体文件',
    body: '媒体文件已不存在，可能已被删除或移动。是否选择新文件重新绑定？',
  },
  rebindFileConfirm: {
    title: '确认重新绑定文件',
    body: '此操作将替换当前笔记绑定的媒体文件，是否继续？',
  },
  login: {
    title: '你尚未登录',
    body: '是否现在登录？',
  },
  logout: {
    title: '确定要退出登录吗？',
    body: '此操作将退出当前账号，是否继续？',
  },
  downloadCUDA: {
    title: '下载 CUDA 库',
    body: '尚未下载 CUDA 库，是否立即下载（435MB）？请确认你的显卡支持 CUDA。',
  },
  moveModelToNewLocation: {
    title: '将模型移动到新位置',
    body: '模型路径已更改，是否将现有模型移动到新位置？',
  },
  reset: {
    title: '恢复默认',
    body: '所有提示词都会替换为默认提示词，您编写或修改过的提示词会被删除。',
  },
  cancelDownload: {
    title: '取消下载',
    body: '正在下载，确定要取消吗？',
  },
}
