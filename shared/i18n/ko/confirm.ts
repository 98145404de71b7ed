/*
 * Holds the Korean questions asked before an action that deletes, replaces, stops or downloads
 * something, or that changes the sign-in. Each entry pairs a short title with a body that spells
 * out the consequence, so the body is what the user decides on.
 */
import type { Translated } from '../locale-module'

/**
 * Near twins differ in what is lost. "removeMedia" keeps the original media file while
 * "removeMediaWithFile" deletes it too; "removeModel" says the model can be downloaded again while
 * "removeUnpublishedModel" says it cannot. "clearChat" empties a chat but leaves the chat itself,
 * and editing or refreshing a message also drops the messages after it. Swapping two such bodies
 * would mislead the user about data that cannot be recovered. The CUDA download size is written
 * into the text and does not follow the real file.
 */
export const confirm: Translated<'confirm'> = {
  removeCommon: {
    title: '삭제할까요?',
    body: '이 작업은 되돌릴 수 없으니 한 번 더 확인해 주세요',
  },
  removeChatMessage: {
    title: '메시지를 삭제할까요?',
    body: '이후의 모든 메시지도 삭제됩니다',
  },
  removeChatQuestion: {
    title: '질문을 삭제할까요?',
    body: '그 답변도 함께 삭제됩니다.',
  },
  clearChat: {
    title: '모든 메시지를 삭제할까요?',
    body: '이 채팅의 모든 메시지가 삭제됩니다. 채팅 자체는 남습니다.',
  },
  editChatMessage: {
    title: '메시지를 수정할까요?',
    body: '수정하면 이후의 모든 메시지가 삭제되고 답변이 다시 생성됩니다',
  },
  refreshChatMessage: {
    title: '다시 답변할까요?',
    body: '새 답변이 이전 답변과 이후의 모든 메시지를 대신합니다.',
  },
  removeMedia: {
    title: '삭제할까요?',
    body: '전사와 그 옆에 적은 메모, 이에 대한 채팅이 삭제됩니다. 원본 미디어 파일은 남습니다.',
  },
  removeMediaWithFile: {
    title: '삭제할까요?',
    body: '전사와 그 옆에 적은 메모, 이에 대한 채팅, 원본 미디어 파일이 삭제되며 되돌릴 수 없습니다.',
  },
  watchCopyToNotesSourceDeleted: {
    title: '원본 파일이 삭제되었습니다',
    body: '원본 파일이 없습니다. 저장된 전사문만 내보냅니다. 계속할까요?',
  },
  removeModel: {
    title: '삭제할까요?',
    body: '이 모델을 삭제합니다. 나중에 다시 다운로드할 수 있습니다',
  },
  removeUnpublishedModel: {
    title: '삭제할까요?',
    body: '이 모델은 공개된 곳이 없어 다시 다운로드할 수 없습니다. 파일의 다른 사본이 없으면 사라집니다.',
  },
  downloadModel: {
    title: '먼저 모델을 다운로드해 주세요',
    body: '모델을 다운로드하려면 인터넷에 연결되어 있어야 합니다. 지금 다운로드할까요?',
  },
  stop: {
    title: '중지할까요?',
    body: '현재 작업이 중지됩니다. 계속할까요?',
  },
  rebindFile: {
    title: '미디어 파일을 찾을 수 없습니다',
    body: '미디어 파일이 없습니다. 삭제되었거나 이동되었을 수 있습니다. 새 파일을 선택해 다시 연결할까요?',
  },
  rebindFileConfirm: {
    title: '파일 다시 연결 확인',
    body: '이 노트에 연결된 미디어 파일이 교체됩니다. 계속할까요?',
  },
  login: {
    title: '로그인되어 있지 않습니다',
    body: '지금 로그인할까요?',
  },
  logout: {
    title: '로그아웃할까요?',
    body: '현재 계정에서 로그아웃됩니다. 계속할까요?',
  },
  downloadCUDA: {
    title: 'CUDA 라이브러리 다운로드',
    body: 'CUDA 라이브러리가 없습니다. 지금 다운로드할까요(435MB)? 그래픽 카드가 CUDA를 지원하는지 확인해 주세요.',
  },
  moveModelToNewLocation: {
    title: '모델을 새 위치로 이동',
    body: '모델 경로가 변경되었습니다. 기존 모델을 새 위치로 옮길까요?',
  },
  reset: {
    title: '기본값으로 재설정',
    body: '모든 프롬프트가 기본 프롬프트로 바뀝니다. 직접 작성하거나 수정한 프롬프트는 삭제됩니다.',
  },
  cancelDownload: {
    title: '다운로드 취소',
    body: '다운로드 중입니다. 취소할까요?',
  },
}
