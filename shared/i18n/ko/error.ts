/*
 * Korean messages for things that fail: recording, transcription, models, AI services, downloads
 * and storage. The object is plain data, and `messages.ts` puts it under its own `error` key, so
 * an edit here also changes that tree. Its type fixes the key names and the nesting, but sees each
 * text only as a string. A slot such as `{{name}}` in `noSoundInFile` is therefore not checked by
 * the compiler and has to be kept by hand.
 */
import type { Translated } from '../locale-module'

/**
 * The interruption texts differ by what was captured (an app, the whole system, the microphone)
 * and by what is known of the cause. The `BySystem` bodies say that a screen lock or sleep was
 * detected, while the app and microphone bodies without it list common causes. Some bodies, such
 * as `filmInterruptedBody`, have no title of the same name, so their heading must come from
 * another text. Several bodies also tell the user that the sound or picture received so far is
 * saved; keep that statement in step with what the capture does.
 */
export const error: Translated<'error'> = {
  pleaseTryAgain: '작업 중 문제가 발생했습니다. 다시 시도해 주세요',
  somethingWentWrong: '문제가 발생했습니다. 나중에 다시 시도해 주세요.',
  somethingFailed: '문제가 발생했습니다. 문제를 신고하거나 앱을 다시 시작할 수 있습니다',
  startRecordingFailed: '녹화하지 못했습니다. 앱 목록을 새로 고친 뒤 다시 시도해 주세요',
  displayAudioTrackMissing:
    '선택한 창에서 시스템 소리를 감지하지 못했습니다. 공유한 창에서 소리가 재생되는지 확인한 뒤 다시 시도해 주세요.',
  failToChangeLanguage: '언어를 변경하지 못했습니다',
  translateFailed: '번역하지 못했습니다. 다시 시도하거나 다른 서비스로 바꿔 주세요',
  noSoundInFile: '{{name}}에서 소리를 읽을 수 없습니다',
  convertFfmpegFailed: '오디오 형식을 변환하는 중 문제가 발생했습니다',
  stopWhisperStreamFailed: '실시간 전사를 중지하는 중 알 수 없는 문제가 발생했습니다. 다시 시도해 주세요',
  pauseFailed: '실시간 전사를 일시 정지하지 못했습니다',
  continueFailed: '실시간 전사를 재개하지 못했습니다',
  transcribeFailed: '전사하지 못했습니다. 나중에 다시 시도해 주세요',
  taskAlreadyRunning: '작업이 이미 실행 중입니다. 끝날 때까지 기다려 주세요.',
  fileNotExist: {
    title: '파일이 없습니다',
    desc: '미디어 파일을 확인해 주세요',
  },
  alreadyInQueue: '이 작업은 대기열에 있습니다. 실행 중인 작업이 끝난 뒤 새 작업을 실행해 주세요',
  downloadFailed: '다운로드하지 못했습니다. 나중에 다시 시도해 주세요',
  offline: '네트워크 연결이 끊어졌습니다',
  recordSaveFailed: '녹음 파일을 저장하지 못했습니다',
  checkUpdateFailed:
    '업데이트를 확인하지 못했습니다. 다시 시도해도 해결되지 않으면 공식 웹사이트에서 최신 설치 파일을 다운로드해 주세요',
  accessAIFailed: 'AI에 접속하는 중 문제가 발생했습니다. 나중에 다시 시도해 주세요',
  accessAiServiceFailed: 'AI 서비스에 접속하지 못했습니다. 서비스 상태를 확인해 주세요',
  accessAiServiceModelFailed: '현재 모델을 불러오지 못했습니다. 모델이 로드되어 있는지 확인해 주세요',
  listModelFailed: '모델 목록을 가져오지 못했습니다. baseUrl을 확인해 주세요',
  getListDataFailed: '목록을 가져오지 못했습니다. 나중에 다시 시도해 주세요',
  loadModelFailed: '모델을 불러오지 못했습니다. 모델 파일을 확인한 뒤 다시 시도해 주세요',
  invalidModel: '이 음성 모델이 없거나 손상되었습니다. 설정에서 다시 다운로드해 주세요.',
  languageDetectionFailed: '언어를 감지하지 못했습니다. 다시 시도해 주세요',
  captureInterruptedTitle: '앱 캡처가 중단되었습니다',
  captureInterruptedBody:
    '앱 실시간 전사의 캡처 소스가 중단되었습니다. 흔한 원인은 화면 잠금, 절전, 화면 보호기, 공유한 창의 종료나 전환, 화면 녹화 권한 변경입니다. 창을 다시 선택한 뒤 시작해 주세요.',
  filmInterruptedBody:
    '녹화가 중단되었습니다. 흔한 원인은 창 닫기, 화면 잠금, 절전입니다. 그때까지 녹화된 내용은 저장됩니다.',
  captureInterruptedLikelySystemKillBody:
    '시스템이 시스템 소리 캡처를 중단했습니다. 세션을 중지하고 지금까지 받은 소리를 저장했습니다. macOS에서는 디스크 여유 공간이 부족하면 ScreenCaptureKit 오디오 스트림이 종료될 수 있습니다. 여유 공간이 25GB 미만인지 확인하고 공간을 확보한 뒤 다시 시작해 주세요.',
  captureInterruptedBySystemTitle: '시스템 상태가 바뀌어 캡처가 중단되었습니다',
  captureInterruptedBySystemBody:
    '세션 중 화면 잠금이나 절전이 감지되어 앱 캡처가 중단되었습니다. 잠금을 해제하거나 시스템을 깨운 뒤 창을 다시 선택하고 시작해 주세요.',
  globalCaptureInterruptedTitle: '시스템 전체 실시간 전사가 중지되었습니다',
  globalCaptureInterruptedBody:
    '시스템 전체 실시간 전사의 시스템 소리 캡처가 중단되었습니다. 세션을 중지하고 지금까지 받은 소리를 저장했습니다. 다시 시작하기 전에 화면 녹화 권한, 시스템 소리 출력, 공유한 디스플레이 상태를 확인해 주세요.',
  globalCaptureInterruptedBySystemBody:
    '세션 중 화면 잠금이나 절전이 감지되어 시스템 전체 실시간 전사의 시스템 소리 캡처가 중단되었습니다. 잠금을 해제하거나 시스템을 깨운 뒤 다시 시작해 주세요.',
  microphoneInterruptedTitle: '마이크 캡처가 중단되었습니다',
  microphoneInterruptedBody:
    '마이크 캡처가 중단되었습니다. 흔한 원인은 화면 잠금, 절전, 마이크 연결 해제, 마이크 권한 변경입니다. 입력 장치를 확인한 뒤 다시 시작해 주세요.',
  microphoneInterruptedBySystemTitle: '시스템 상태가 바뀌어 마이크 캡처가 중단되었습니다',
  microphoneInterruptedBySystemBody:
    '세션 중 화면 잠금이나 절전이 감지되어 마이크 캡처가 중단되었습니다. 잠금을 해제하거나 시스템을 깨우고 입력 장치를 확인한 뒤 다시 시작해 주세요.',
  copyFailed: '텍스트를 복사하지 못했습니다',
  memoryFull: '이 모델을 쓰기에는 메모리가 부족합니다. 더 작은 모델을 고르거나 다른 프로그램을 닫아 주세요.',
  diskFull: '디스크가 가득 찼습니다. 공간을 확보한 뒤 다시 시도해 주세요.',
  libraryHeld: '지금은 라이브러리에 쓸 수 없습니다. Quillmere가 계속 시도합니다.',
  diskMissing: '선택한 폴더가 있는 드라이브가 연결되어 있지 않습니다',
  pathNotAllowed: 'Quillmere가 이 파일 또는 폴더에 접근할 수 없습니다. 다시 선택해 주세요.',
}
