/*
 * Korean texts of the home page: a heading, one card for each way to start working, and the
 * messages of the area where files are dropped.
 */
import type { Translated } from '../locale-module'

/**
 * Idle, accept and reject are three states of one drag, so their texts should read as a series.
 * `supportedFormats` puts the list first: "MP3, WAV" gives "MP3, WAV 등의 형식 지원". The subtitle says
 * that files stay on this computer, as `text5` in `global.ts` does for sound.
 */
export const home: Translated<'home'> = {
  title: '음성을 텍스트로',
  subtitle: '파일은 이 컴퓨터에서 변환되며 외부로 전송되지 않습니다.',
  header: {
    toolbar: '홈 도구 모음',
  },
  mainCards: {
    files: {
      title: '파일 전사',
      desc: '일반적인 오디오 및 동영상 파일을 전사합니다',
      buttonText: '파일 선택',
    },
    realTime: {
      title: '마이크 실시간 전사',
      desc: '마이크 소리를 실시간으로 전사합니다',
      buttonText: '전사 시작',
    },
    recording: {
      title: '녹음',
      desc: '마이크 소리를 녹음합니다',
      buttonText: '녹음 시작',
    },
    recordApp: {
      title: '앱 녹화',
      desc: '앱의 소리와 화면을 녹화합니다',
      buttonText: '앱 녹화',
    },
    batch: {
      title: '일괄 전사',
      desc: '여러 파일을 동시에 전사합니다',
      buttonText: '전사 준비',
    },
    realTimeApp: {
      title: '앱 실시간 전사',
      desc: '앱의 소리를 실시간으로 전사합니다',
      buttonText: '전사 시작',
    },
    global: {
      title: '시스템 전체 실시간 전사',
      desc: '시스템 소리를 실시간으로 전사합니다',
      buttonText: '전사 시작',
    },
    dictation: {
      title: '받아쓰기',
      desc: '음성을 실시간으로 텍스트로 바꿔 입력해 줍니다',
      buttonText: '받아쓰기',
    },
  },
  idleDragTitle: '미디어 파일을 끌어다 놓아 전사하세요.',
  browseHint: '또는 여기를 클릭하여 파일을 선택하세요.',
  acceptDragTitle: '파일을 놓으면 전사가 시작됩니다.',
  rejectDragTitle: '지원하지 않는 파일 형식입니다. 지원되는 미디어 파일을 놓아 주세요.',
  notMediaFiles: '오디오나 동영상이 아니어서 제외했습니다',
  supportedFormats: '{{formats}} 등의 형식 지원',
  moreFormats: '기타',
}
