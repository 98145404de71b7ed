/*
 * Chinese labels for choices: kinds of audio, file actions, the microphone, the theme and the
 * language. theme.auto and microphone.followSystem share one wording, as both leave the choice to
 * the system.
 */
import type { Translated } from '../locale-module'

export const options: Translated<'options'> = {
  audioType: {
    all: '全部',
    file: '文件',
    recording: '录音',
    realtime: '实时',
    link: '链接',
  },
  file: {
    open: '打开',
    copy: '复制路径',
    modify: '更改',
  },
  form: {
    noOption: '暂无选项',
    searchOption: '搜索选项',
    pleaseSelectOption: '请选择',
    disabledTag: '不可用',
  },
  microphone: {
    enable: '开启麦克风',
    disable: '关闭麦克风',
    followSystem: '跟随系统',
    label: '麦克风',
  },
  theme: {
    auto: '跟随系统',
    dark: '深色',
    light: '浅色',
  },
  language: '语言',
}
