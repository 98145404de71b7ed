/*
 * Chinese warnings for actions that cannot go ahead, and for fallbacks to another model, device or
 * processor.
 */
import type { Translated } from '../locale-module'

/**
 * The unit 秒 is part of realtimeOverloaded, so {{backlog}} has to be a number of seconds: 12 reads
 * as 积压 12 秒. The text of modelPathInvalid lists the characters that a path may have, and must
 * change together with that rule.
 */
export const warning: Translated<'warning'> = {
  deleteWaitingTask: '要删除的项目正在队列中，暂时无法删除',
  deleteRunningTask: '要删除的项目正在转录，请先手动停止再删除。',
  fileOrFolderNotExist: '文件或文件夹不存在',
  noTranscriptionHistory: '未找到转录记录，请先转录该文件。',
  manualCloseBeforeExit: '请先手动停止当前任务，再执行此操作',
  downloadModelFirst: '请先在设置中下载模型',
  languageDetectFallbackModel: '语言检测已自动切换到 {{model}}',
  featureInProgress: '该功能正在开发中，敬请期待',
  inLoading: '请稍候，数据加载中...',
  loginAndTry: '你尚未登录，请登录后重试',
  reachedUsageLimit: '该功能已达到使用上限',
  taskInRunning: '任务正在运行，请等待完成后再试',
  realtimeOverloaded: '当前设备负载过高（积压 {{backlog}} 秒），实时转录可能延迟，部分音频可能被丢弃。',
  adviceToSwitchGPU: '当前模型建议使用 GPU，或切换到更小的模型',
  adviceNoGPU: '未检测到 GPU，转录可能改用 CPU（性能可能受到影响）',
  appNotFound: '未找到应用，请确认应用已打开且未处于全屏模式',
  microphoneDeviceDisconnectedFallback: '当前麦克风不可用，已切换回默认麦克风。',
  microphoneDeviceDisconnectedDisabled: '当前麦克风不可用，请选择其他麦克风。',
  modelPathInUse: '模型正在使用中，无法修改模型路径。请等待听写、文件转录和应用转录完成后再试。',
  modelPathInvalid: '模型路径只能包含英文字母、数字、冒号、斜杠或“-”，不能包含空格或其他特殊字符。',
}
