/*
 * Holds the Korean texts for model downloads: their progress, the reasons they fail, importing a
 * model file the user already has, and moving models to another folder. The error texts each name
 * a cause and, where the user can do something about it, the next step.
 */
import type { Translated } from '../locale-module'

/**
 * "unknownError" also covers a file that arrived damaged, not just a failed transfer. An import
 * moves the file into the model folder instead of copying it, which "moveNote" has to tell the
 * user beforehand. Models are recognised by file name, so "unknownFile" asks for the published
 * name, such as ggml-base.bin. In "unfinished", the particle after "{{size}}" suits a unit read as
 * ending in a vowel, as bytes are in Korean.
 */
export const download: Translated<'download'> = {
  errors: {
    networkError: '다운로드 서버에 연결할 수 없습니다. 인터넷 연결을 확인한 뒤 다시 시도해 주세요.',
    requestTimeout: '다운로드 서버의 응답이 너무 늦습니다. 다시 시도해 주세요.',
    proxyError: '프록시에 연결할 수 없거나 프록시가 요청을 거부했습니다. 프록시 설정을 확인해 주세요.',
    permissionDenied: 'Quillmere가 이 폴더에 쓸 수 없습니다. 다른 폴더를 선택하거나 폴더 권한을 바꿔 주세요.',
    insufficientSpace: '디스크 공간이 부족합니다. 공간을 확보한 뒤 다시 시도해 주세요.',
    fileNotFound: '다운로드 서버에 이 파일이 없습니다.',
    refused: '다운로드 서버가 요청을 거부했습니다. 잠시 후 다시 시도해 주세요.',
    unknownError: '다운로드하지 못했거나 받은 파일이 손상되었습니다. 다시 시도해 주세요.',
  },
  title: '다운로드',
  description: '모델 다운로드를 확인하고 취소하거나 다시 시도합니다.',
  downloadStatus: '다운로드 상태',
  sections: {
    active: '진행 중 및 미완료',
  },
  status: {
    downloading: '다운로드 중',
    completed: '완료됨',
    failed: '실패',
    cancelled: '취소됨',
    pending: '시작 대기 중',
  },
  actions: {
    cancel: '취소',
    retry: '다시 시도',
  },
  emptyState: {
    title: '진행 중인 다운로드가 없습니다',
    description: '모델을 다운로드하면 진행 상황이 여기에 표시됩니다.',
    action: '모델 둘러보기',
  },
  import: {
    notAModel: '이 파일은 Whisper 모델이 아니거나 일부가 빠져 있습니다.',
    importing: '모델을 가져오는 중...',
    button: '가져오기',
    hint: 'Whisper 모델의 .bin 파일이 이미 있다면 다운로드하지 않아도 됩니다.',
    fromFile: '모델 파일 가져오기',
    onlyByImport: '공개 다운로드가 없습니다. 파일이 있다면 가져오세요: {{fileName}}',
    moveNote: '가져온 파일은 모델 폴더로 이동합니다.',
    done: '모델을 가져왔습니다: {{model}}',
    unknownFile: '알려진 모델의 파일 이름이 아닙니다. ggml-base.bin처럼 배포될 때의 이름으로 바꿔 주세요.',
    alreadyThere: '이 모델은 이미 모델 폴더에 있습니다.',
    failed: '모델을 가져오지 못했습니다',
  },
  unfinished: '끝나지 않은 다운로드 {{size}}가 디스크에 있습니다.',
  settingNotApplied: '설정을 적용하지 못했습니다',
  completedHint: '다운로드가 끝났습니다',
  moveModels: {
    move: '이동',
    moving: '모델을 옮기는 중...',
  },
}
