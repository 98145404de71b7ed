/*
 * Simplified Chinese texts for the task centre: the task list, its empty states, the question
 * before a task is stopped, and what a held-up task waits for.
 */
import type { Translated } from '../locale-module'

/**
 * `shared/link/task-error.ts` uses the key of `waitsFor.file.hint` as an error message, so that
 * hint must also make sense outside the task list.
 */
export const task: Translated<'task'> = {
  details: {
    fileName: '名称',
    status: '状态',
    progress: '进度',
    modalTitle: '任务中心',
    modalDescription: '查看正在运行和等待中的任务。',
    actions: '操作',
    removeFromQueueTooltip: '从队列中移除',
    confirmStopTask: {
      title: '停止此任务？',
      body: '已转录的文字会保留，之后可以重新运行。',
    },
  },
  title: '任务',
  runningTask: '进行中的任务',
  allTaskDone: '没有正在运行的任务',
  saveFailed: '无法保存转录文本。请检查可用磁盘空间后重试。',
  status: {
    running: '运行中',
  },
  waitsFor: {
    file: {
      title: '正在等待文件',
      hint: '找不到该文件。连接所在的磁盘或存储卡后，转录会自动继续。',
    },
    room: {
      title: '正在等待磁盘空间',
      hint: '磁盘已满。有可用空间后，转录会自动继续。',
    },
    model: {
      title: '正在等待模型',
      hint: '所需的语音模型缺失或已损坏。重新下载后，转录会自动继续。',
    },
  },
  queue: {
    title: '全部任务',
    empty: '没有此类任务',
  },
  emptyState: {
    title: '没有正在运行的任务',
    description: '正在转录或排队的文件会显示在这里，已完成的在笔记中。',
  },
}
