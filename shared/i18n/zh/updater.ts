/*
 * Simplified Chinese texts for updating the app, from the offer to download a new version to the
 * choice between restarting now and installing on exit.
 */
import type { Translated } from '../locale-module'

export const updater: Translated<'updater'> = {
  askUpdate: {
    title: '新版本',
    message: 'Quillmere 有新版本可用，是否立即下载？',
    downloadNow: '下载',
    downloadInProgress: '正在下载更新',
  },
  updateDownloaded: {
    title: '更新已就绪',
    message: '立即重启以安装 Quillmere',
    installNextTime: '退出时安装',
    installNow: '重启并安装',
  },
  messages: {
    upToDate: '已是最新版本',
  },
  status: {
    installing: '正在准备更新，请稍候。',
  },
  downloadInBackground: '更新将在后台继续下载。',
}
