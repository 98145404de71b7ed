/*
 * Korean notices for slow operations, most of them worded as a title with a start, a success and a
 * failure text.
 */
import type { Translated } from '../locale-module'

/**
 * `saveRecording` adds three progress texts, chosen by what is being produced: plain audio,
 * compressed audio, or audio with video. `downloadCUDA` has no start or success text, so code that
 * expects all three outcomes must not use it.
 */
export const notification: Translated<'notification'> = {
  login: {
    title: '로그인 확인',
    start: '로그인 정보를 확인하고 있습니다. 잠시 기다려 주세요',
    success: '로그인 정보를 확인했습니다',
    failed: '로그인하지 못했습니다. 나중에 다시 시도해 주세요',
  },
  runModel: {
    title: '모델 실행',
    start: '전사 모델을 시작하는 데 시간이 조금 걸립니다. 잠시 기다려 주세요',
    success: '모델이 시작되어 정상적으로 실행 중입니다',
    failed: '모델을 실행하는 중 문제가 발생했습니다. 다시 시도해 주세요',
  },
  dictation: {
    title: '받아쓰기 엔진',
    start: '받아쓰기 엔진을 준비하고 있습니다. 잠시 기다려 주세요',
    success: '받아쓰기 엔진이 준비되었습니다',
    failed: '받아쓰기 엔진을 시작하지 못했습니다. 다시 시도해 주세요',
  },
  saveRecording: {
    title: '녹음 저장',
    start: '녹음을 저장하는 데 시간이 조금 걸립니다. 잠시 기다려 주세요',
    success: '녹음을 저장했습니다',
    failed: '녹음을 저장하지 못했습니다',
    processingAudio: '녹음을 중지하고 저장하며 오디오 파일을 준비하는 중입니다',
    processingCompressedAudio: '녹음을 중지하고 저장하며 오디오를 압축하는 중입니다',
    processingAudioVideo: '녹화를 중지하고 저장하며 오디오와 동영상 파일을 준비하는 중입니다',
  },
  downloadCUDA: {
    title: 'CUDA 라이브러리 다운로드',
    failed: '다운로드하지 못했습니다',
  },
}
