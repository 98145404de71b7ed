/*
 * Chinese words for model downloads: their progress, the causes of a failure, and importing a
 * model file from disk.
 */
import type { Translated } from '../locale-module'

/**
 * The import texts promise that the chosen file is moved, not copied, into the model folder.
 * onlyByImport is for a model without a public download, so it names the file the user must
 * already have. {{fileName}}, {{model}} and {{size}} are filled in when shown and must keep their
 * spelling.
 */
export const download: Translated<'download'> = {
  errors: {
    networkError: '无法连接下载源。请检查网络连接后重试。',
    requestTimeout: '下载源响应超时，请重试。',
    proxyError: '无法连接代理，或代理拒绝了请求。请检查代理设置。',
    permissionDenied: 'Quillmere 无权写入此文件夹。请选择其他文件夹，或更改其权限。',
    insufficientSpace: '磁盘空间不足，请释放一些空间后重试。',
    fileNotFound: '下载源没有此文件。',
    refused: '下载源拒绝了请求，请稍后重试。',
    unknownError: '下载失败或文件已损坏，请重试。',
  },
  title: '下载',
  description: '查看、取消和重试模型下载。',
  downloadStatus: '下载状态',
  sections: {
    active: '进行中和未完成',
  },
  status: {
    downloading: '下载中',
    completed: '已完成',
    failed: '失败',
    cancelled: '已取消',
    pending: '等待开始',
  },
  actions: {
    cancel: '取消',
    retry: '重试',
  },
  emptyState: {
    title: '没有正在进行的下载',
    description: '下载模型时，进度会显示在这里。',
    action: '浏览模型',
  },
  import: {
    notAModel: '此文件不是 Whisper 模型，或缺少一部分。',
    importing: '正在导入模型...',
    button: '导入',
    hint: '如果你已有 .bin 格式的 Whisper 模型，无需再次下载。',
    fromFile: '导入模型文件',
    onlyByImport: '没有公开的下载。如果你有 {{fileName}}，可以导入。',
    moveNote: '导入的文件会移动到模型文件夹。',
    done: '成功导入模型 {{model}}',
    unknownFile: '无法识别模型文件，请检查文件名是否正确',
    alreadyThere: '模型已存在',
    failed: '导入失败',
  },
  unfinished: '磁盘上有 {{size}} 未完成的下载。',
  settingNotApplied: '设置未能生效',
  completedHint: '下载已完成',
  moveModels: {
    move: '移动模型',
    moving: '正在移动模型...',
  },
}
