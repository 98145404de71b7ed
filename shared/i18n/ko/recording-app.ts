import type { Translated } from '../locale-module'

export const recordingApp: Translated<'recordingApp'> = {
  title: '앱 녹화',
  selectApp: '창 또는 화면 선택',
  selectAppTip: '여기에서 선택한 대상만 소리와 함께 녹화합니다. 최소화한 창은 목록에 없을 수 있습니다.',
  stopFirst: '이 창을 닫으려면 먼저 녹화를 중지하세요.',
  recordingCompleted: '녹화 영상',
}
