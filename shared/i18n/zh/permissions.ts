/*
 * Chinese words for the guide to missing permissions, which covers the microphone and screen
 * recording. {{helper}} is the name the user must look for in the system settings.
 */
import type { Translated } from '../locale-module'

export const permissions: Translated<'permissions'> = {
  actions: {
    openSettings: '打开设置',
  },
  homeGuide: {
    title: '权限',
    requiredTitle: '需要权限',
    description: '请在系统设置中允许以下权限，然后重新检查。',
    actions: {
      recheck: '重新检查',
    },
    permissions: {
      microphone: {
        title: '麦克风',
        description: '用于录制和转录你的声音。',
      },
      screenRecording: {
        title: '屏幕录制',
        description: '用于捕获应用和系统的声音。',
      },
    },
    helperIdentity: '请在系统设置中找到 {{helper}}。',
  },
}
