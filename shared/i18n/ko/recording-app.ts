/*
 * Korean texts for recording an app's window or a screen with its sound.
 */
import type { Translated } from '../locale-module'

/**
 * The two desktop hints differ in the sound they announce: `hintAll` says everything the computer
 * plays, `hintProgram` only the sound of `{{name}}`.
 */
export const recordingApp: Translated<'recordingApp'> = {
  title: '앱 녹화',
  selectApp: '창 또는 화면 선택',
  selectAppTip: '여기에서 선택한 대상만 소리와 함께 녹화합니다. 최소화한 창은 목록에 없을 수 있습니다.',
  nothingChosen: '녹화할 대상이 선택되지 않았습니다. 다시 시작하면 한 번 더 묻습니다.',
  gstreamerMissing: '이 데스크톱에서 녹화하려면 gstreamer1.0-pipewire 패키지를 설치하고 다시 시작하세요.',
  desktop: {
    choose: '데스크톱에서 선택…',
    hintAll:
      '녹음을 누르면 데스크톱이 어느 창이나 화면을 녹화할지 묻습니다. 컴퓨터에서 재생되는 모든 소리가 함께 녹음됩니다.',
    hintProgram: '녹음을 누르면 데스크톱이 어느 창이나 화면을 녹화할지 묻습니다. {{name}}의 소리만 함께 녹음됩니다.',
  },
  stopFirst: '이 창을 닫으려면 먼저 녹화를 중지하세요.',
  recordingCompleted: '녹화 영상',
}
