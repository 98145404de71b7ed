/*
 * Chinese words for live transcription of what the computer plays: choosing a source and the state
 * of the session.
 */
import type { Translated } from '../locale-module'

/**
 * In group, the key app labels windows and playing labels programs, so go by the texts.
 */
export const realtimeApp: Translated<'realtimeApp'> = {
  title: '实时转录',
  selectApp: '选择要转录的声音来源',
  selectAppTip: '仅转录你在此选择的对象的声音。最小化的窗口可能不在列表中。',
  everything: '电脑播放的所有声音',
  playingHint: '程序一开始播放就会显示在这里。',
  reselectWindow: '重新选择',
  group: {
    screen: '屏幕',
    playing: '程序',
    app: '窗口',
  },
  settings: {
    scene: '场景',
  },
  status: {
    ready: '就绪',
    selectSource: '请选择来源',
    starting: '正在启动',
    inProgress: '录制中',
    listening: '正在聆听',
    paused: '已暂停',
    finishing: '正在转写最后几句话',
    stopped: '已停止',
    finished: '已完成',
    disconnected: '已断开',
  },
}
