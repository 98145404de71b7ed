/*
 * Chinese words for failures of transcription, capture, downloads, AI services, the disk and
 * access to files. Most are a single line, while an interrupted capture has its title and body
 * under separate keys.
 */
import type { Translated } from '../locale-module'

/**
 * For an interrupted capture, the plain body lists possible causes, and the BySystem body is for a
 * session in which a lock or sleep was detected. Global capture has both bodies but one title, and
 * filmInterruptedBody and captureInterruptedLikelySystemKillBody have no title key of their own.
 * Those two and globalCaptureInterruptedBody also promise that what was received so far is saved,
 * so the code that stops a session must keep that true. The 25GB is advice to the user, not a
 * limit applied here.
 */
export const error: Translated<'error'> = {
  pleaseTryAgain: '当前操作出现问题，请重试',
  somethingWentWrong: '出了点问题，请稍后重试。',
  somethingFailed: '出了点问题，你可以反馈问题或重启应用',
  startRecordingFailed: '录制失败，请刷新应用列表后重试',
  displayAudioTrackMissing: '未检测到所选窗口的系统音频。请确认共享的窗口正在播放声音后重试。',
  failToChangeLanguage: '切换语言失败',
  translateFailed: '翻译失败，请重试或更换其他服务',
  noSoundInFile: '无法从 {{name}} 中读取声音',
  convertFfmpegFailed: '转换音频格式时出现问题',
  stopWhisperStreamFailed: '停止实时转录时出现未知问题，请重试',
  pauseFailed: '暂停实时转录失败',
  continueFailed: '继续实时转录失败',
  transcribeFailed: '转录失败，请稍后重试',
  taskAlreadyRunning: '任务已在运行，请等待其完成。',
  fileNotExist: {
    title: '文件不存在',
    desc: '请检查你的媒体文件',
  },
  alreadyInQueue: '当前任务已在等待列表中，请等待正在运行的任务完成后再运行新任务',
  downloadFailed: '下载失败，请稍后重试',
  offline: '网络已断开',
  recordSaveFailed: '保存录音文件失败',
  checkUpdateFailed: '检查更新失败。如果重试仍无法解决，请前往官网下载最新安装包',
  accessAIFailed: '访问 AI 时出现问题，请稍后重试',
  accessAiServiceFailed: '无法访问 AI 服务，请检查服务状态',
  accessAiServiceModelFailed: '加载当前模型失败，请确认该模型已加载',
  listModelFailed: '获取模型列表失败，请检查接口地址',
  getListDataFailed: '获取列表数据失败，请稍后重试',
  loadModelFailed: '加载模型失败，请检查模型文件后重试',
  invalidModel: '此语音模型缺失或已损坏。请在设置中重新下载。',
  languageDetectionFailed: '语言检测失败，请重试',
  captureInterruptedTitle: '应用捕获已中断',
  captureInterruptedBody:
    '应用实时转录的捕获源已中断。常见原因包括锁屏、睡眠、屏幕保护程序、关闭或切换共享窗口，或屏幕录制权限变更。请重新选择窗口后再次开始。',
  filmInterruptedBody: '录制已中断。常见原因包括窗口被关闭、屏幕锁定或进入睡眠。此前录制的内容会被保存。',
  captureInterruptedLikelySystemKillBody:
    '系统音频捕获被系统中断。会话已停止，已接收的音频已保存。在 macOS 上，可用磁盘空间不足可能导致 ScreenCaptureKit 音频流终止；请检查可用空间是否低于 25GB，清理空间后再次开始。',
  captureInterruptedBySystemTitle: '系统状态变化导致捕获中断',
  captureInterruptedBySystemBody:
    '本次会话中检测到锁屏或睡眠，应用捕获因此中断。请解锁或唤醒系统，重新选择窗口后再次开始。',
  globalCaptureInterruptedTitle: '全局实时转录已停止',
  globalCaptureInterruptedBody:
    '全局实时转录的系统音频捕获已中断。会话已停止，已接收的音频已保存。再次开始前，请检查屏幕录制权限、系统音频输出和共享显示器的状态。',
  globalCaptureInterruptedBySystemBody:
    '本次会话中检测到锁屏或睡眠，全局实时转录的系统音频捕获因此中断。请解锁或唤醒系统后再次开始。',
  microphoneInterruptedTitle: '麦克风捕获已中断',
  microphoneInterruptedBody:
    '麦克风捕获已中断。常见原因包括锁屏、睡眠、麦克风断开或麦克风权限变更。请检查输入设备后再次开始。',
  microphoneInterruptedBySystemTitle: '系统状态变化导致麦克风捕获中断',
  microphoneInterruptedBySystemBody:
    '本次会话中检测到锁屏或睡眠，麦克风捕获因此中断。请解锁或唤醒系统，检查输入设备后再次开始。',
  copyFailed: '无法复制文本',
  memoryFull: '内存不足以运行此模型。请选择较小的模型，或关闭其他程序。',
  diskFull: '磁盘已满，请释放一些空间后重试。',
  libraryHeld: '目前无法写入笔记库，Quillmere 会继续尝试。',
  diskMissing: '所选文件夹所在的驱动器未连接',
  pathNotAllowed: 'Quillmere 无权访问此文件或文件夹，请重新选择。',
}
