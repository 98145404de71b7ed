/*
 * Korean labels of the media player's controls, captions and speed.
 */
import type { Translated } from '../locale-module'

/**
 * The states are the short 켬 and 끔, while showing and hiding captions are phrases that name the
 * action.
 */
export const transcription: Translated<'transcription'> = {
  player: {
    restart: '다시 시작',
    rewind: '되감기',
    fastForward: '빨리 감기',
    currentTime: '현재 시간',
    seek: '재생 위치',
    volume: '음량',
    mute: '음소거',
    unmute: '음소거 해제',
    enableCaptions: '자막 표시',
    disableCaptions: '자막 숨기기',
    enterFullscreen: '전체 화면',
    exitFullscreen: '전체 화면 종료',
    captions: '자막',
    pictureInPicture: '화면 속 화면',
    normal: '보통',
    disabled: '끔',
    enabled: '켬',
  },
  settings: {
    speed: '속도',
  },
}
