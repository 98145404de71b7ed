/*
 * Japanese texts for updates, from the offer to download through to installing.
 */
import type { Translated } from '../locale-module'

/**
 * The two install choices differ in time: "installNextTime" means on quitting the app,
 * "installNow" means restarting at once.
 */
export const updater: Translated<'updater'> = {
  askUpdate: {
    title: '新しいバージョン',
    message: 'Quillmere の新しいバージョンがあります。今すぐダウンロードしますか？',
    downloadNow: 'ダウンロード',
    downloadInProgress: 'アップデートをダウンロードしています',
  },
  updateDownloaded: {
    title: 'アップデートの準備ができました',
    message: '今すぐ再起動してインストールします：Quillmere',
    installNextTime: '終了時にインストール',
    installNow: '再起動してインストール',
  },
  messages: {
    upToDate: '最新バージョンです',
  },
  status: {
    installing: 'アップデートを準備しています。少しお待ちください。',
  },
  downloadInBackground: 'アップデートはバックグラウンドで続きます。',
}
