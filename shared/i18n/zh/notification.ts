/*
 * Chinese notices for work that takes a while, such as signing in, starting a model or saving a
 * recording.
 */
import type { Translated } from '../locale-module'

/**
 * A task goes from start to success or failed. saveRecording adds texts for what is being prepared
 * meanwhile, and downloadCUDA has only a title and a failure.
 */
export const notification: Translated<'notification'> = {
  login: {
    title: '登录验证',
    start: '正在验证登录信息，请稍候',
    success: '登录信息验证成功',
    failed: '登录失败，请稍后重试',
  },
  runModel: {
    title: '运行模型',
    start: '转录模型启动需要一些时间，请耐心等待',
    success: '模型已成功启动，运行正常',
    failed: '运行模型时出现问题，请重试',
  },
  dictation: {
    title: '听写引擎',
    start: '正在准备听写引擎，请稍候',
    success: '听写引擎已就绪',
    failed: '听写引擎启动失败，请重试',
  },
  saveRecording: {
    title: '保存录音',
    start: '保存录音需要一些时间，请耐心等待',
    success: '录音保存成功',
    failed: '录音保存失败',
    processingAudio: '正在停止并保存录音，准备音频文件',
    processingCompressedAudio: '正在停止并保存录音，压缩音频',
    processingAudioVideo: '正在停止并保存录制，准备音频和视频文件',
  },
  downloadCUDA: {
    title: '下载 CUDA 库',
    failed: '下载失败',
  },
}
