/*
 * Chinese words for the list of transcription runs: its columns, states and actions. queued and
 * waiting are separate states with their own words, while useGPU and runtime share one label, the
 * computing device.
 */
import type { Translated } from '../locale-module'

export const runningHistory: Translated<'runningHistory'> = {
  columns: {
    actions: '操作',
  },
  status: {
    queued: '排队中',
    failed: '失败',
    finished: '已完成',
    running: '运行中',
    waiting: '等待中',
    unfinished: '未完成',
  },
  filter: {
    all: '全部',
  },
  header: {
    language: '语言',
    model: '模型',
    duration: '用时',
    status: '状态',
    useGPU: '计算设备',
    runtime: '计算设备',
    actions: '操作',
    createdDate: '开始时间',
    failedLog: '错误原因',
  },
  actions: {
    view: '查看转录文本',
    copyFailedLog: '错误日志',
    useTranscription: '使用此转录',
  },
  contextMenu: {
    openLocation: '在文件夹中显示',
  },
}
