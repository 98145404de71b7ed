/*
 * Chinese words for short alerts: unsaved changes, loading, a lost network, a virtual microphone,
 * and closing a window while transcription still runs.
 */
import type { Translated } from '../locale-module'

export const alert: Translated<'alert'> = {
  confirm: {
    discard: '放弃更改',
  },
  error: {
    networkError: '无法连接网络',
  },
  info: {
    loading: '加载中...',
    uploading: '上传中...',
  },
  stop: {
    title: '仍在转录',
    body: '请先停止转录，再关闭此窗口。',
  },
  virtualMicrophone: '这似乎是虚拟麦克风，可能收不到你的声音。',
  warning: {
    title: '警告',
    unsavedChanges: '有未保存的更改，要放弃吗？',
  },
}
