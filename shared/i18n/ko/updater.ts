/*
 * Korean texts for an app update, from the offer through the download to the installation.
 */
import type { Translated } from '../locale-module'

/**
 * The buttons of `updateDownloaded` differ in time: `installNextTime` installs on quitting,
 * `installNow` restarts at once.
 */
export const updater: Translated<'updater'> = {
  askUpdate: {
    title: '새 버전',
    message: 'Quillmere의 새 버전이 있습니다. 지금 다운로드할까요?',
    downloadNow: '다운로드',
    downloadInProgress: '업데이트를 다운로드하는 중',
  },
  updateDownloaded: {
    title: '업데이트가 준비되었습니다',
    message: '지금 다시 시작하면 설치됩니다: Quillmere',
    installNextTime: '종료할 때 설치',
    installNow: '다시 시작하고 설치',
  },
  messages: {
    upToDate: '최신 버전입니다',
  },
  status: {
    installing: '업데이트를 준비하고 있습니다. 잠시만 기다려 주세요.',
  },
  downloadInBackground: '업데이트는 백그라운드에서 계속됩니다.',
}
