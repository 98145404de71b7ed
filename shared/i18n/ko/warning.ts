/*
 * Korean warnings that mostly explain why an action is held back and what to do first;
 * `messages.ts` puts them under its `warning` key.
 */
import type { Translated } from '../locale-module'

/**
 * Similar texts stand for different cases. After a microphone is lost, `Fallback` says that the
 * default one took over, while `Disabled` asks the user to choose. `modelHeldByDictation` means
 * that dictation keeps the model ready, `modelInUse` that a transcription or download is using it.
 * `realtimeOverloaded` gives the delay in seconds: 12 for `{{backlog}}` reads "12초 지연".
 */
export const warning: Translated<'warning'> = {
  deleteWaitingTask: '이 항목은 대기열에 있어 지금은 삭제할 수 없습니다',
  deleteRunningTask: '이 항목은 전사 중입니다. 중지한 뒤 삭제해 주세요.',
  fileOrFolderNotExist: '파일 또는 폴더가 없습니다',
  noTranscriptionHistory: '전사 기록이 없습니다. 먼저 파일을 전사해 주세요.',
  manualCloseBeforeExit: '이 작업을 하기 전에 현재 작업을 중지해 주세요',
  downloadModelFirst: '먼저 설정에서 모델을 다운로드해 주세요',
  languageDetectFallbackModel: '언어 감지 모델을 자동으로 전환했습니다: {{model}}',
  featureInProgress: '이 기능은 개발 중입니다. 조금만 기다려 주세요',
  inLoading: '데이터를 불러오는 중입니다. 잠시 기다려 주세요...',
  loginAndTry: '로그인되어 있지 않습니다. 로그인한 뒤 다시 시도해 주세요',
  reachedUsageLimit: '이 기능의 사용 한도에 도달했습니다',
  taskInRunning: '작업이 실행 중입니다. 완료된 뒤 다시 시도해 주세요',
  realtimeOverloaded:
    '기기에 과부하가 걸렸습니다({{backlog}}초 지연). 실시간 전사가 늦어지거나 일부 소리가 누락될 수 있습니다.',
  adviceToSwitchGPU: '이 모델은 GPU를 사용하거나 더 작은 모델로 바꾸는 것이 좋습니다',
  adviceNoGPU: 'GPU를 찾지 못했습니다. CPU로 전사할 수 있으며 성능이 떨어질 수 있습니다',
  appNotFound: '앱을 찾지 못했습니다. 앱이 열려 있고 전체 화면 모드가 아닌지 확인해 주세요',
  microphoneDeviceDisconnectedFallback: '현재 마이크를 사용할 수 없어 기본 마이크로 전환했습니다.',
  microphoneDeviceDisconnectedDisabled: '현재 마이크를 사용할 수 없습니다. 다른 마이크를 선택해 주세요.',
  modelPathInUse:
    '모델을 사용 중이어서 경로를 바꿀 수 없습니다. 받아쓰기, 파일 전사, 앱 전사가 끝난 뒤 다시 시도해 주세요.',
  modelPathInvalid:
    '모델 경로에는 영문자, 숫자, 콜론, 슬래시, "-"만 쓸 수 있으며 공백이나 다른 특수 문자는 쓸 수 없습니다.',
  modelPathNested: '현재 모델 폴더 밖에 있는 폴더를 선택해 주세요.',
  modelFolderMissing: '모델 폴더가 없습니다. 디스크를 연결하거나 설정에서 다른 폴더를 선택해 주세요.',
  modelHeldByDictation:
    '받아쓰기가 이 모델을 준비해 두고 있습니다. 받아쓰기를 끄거나 다른 모델을 선택한 뒤 다시 시도해 주세요.',
  modelInUse: '이 모델은 사용 중입니다. 전사나 다운로드가 끝난 뒤 다시 시도해 주세요.',
}
