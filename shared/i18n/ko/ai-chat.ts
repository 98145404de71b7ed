/*
 * Holds the Korean texts for the AI chat: the list of chats, the message box, the prompt search,
 * and the reasons an answer failed or ended early. The "failure" group separates causes that look
 * alike to the user, because each calls for a different next step.
 */
import type { Translated } from '../locale-module'

/**
 * Among the failures, "cutOff" is a lost connection, "closed" is the app quitting, "endless" is an
 * answer that was stopped because it did not finish, and "tooLong" is the service's own length
 * limit. Ordinary addresses need http or https, LM Studio ones ws or wss. "keyNeeded" promises
 * that a key goes only to the address it was entered for, so keep that meaning. "{{seconds}}"
 * takes a bare number: 10 gives "10초 후에".
 */
export const aiChat: Translated<'aiChat'> = {
  title: 'AI 어시스턴트',
  desc: 'AI로 작업을 더 빠르게',
  searchPlaceholder: '채팅 검색...',
  defaultChat: {
    title: '새 채팅',
    content: '안녕하세요, AI 어시스턴트입니다. 무엇을 도와드릴까요?',
    typeMessage: '메시지를 입력하고 Enter를 눌러 보내세요...',
    thinking: '생각하는 중...',
  },
  chatToolbar: {
    resetContext: '대화 맥락 재설정',
    promptLibrary: '프롬프트',
  },
  noChatSelected: '선택한 채팅이 없습니다',
  prompt: {
    typePromptToSearch: '프롬프트 검색',
    noPromptResult: '프롬프트를 찾을 수 없습니다',
  },
  reasoningDetail: '추론 과정',
  pausing: 'AI 서비스가 바쁩니다. {{seconds}}초 후에 다시 묻습니다.',
  regenerateTitle: '제목 다시 만들기',
  rename: { title: '채팅 이름 바꾸기', placeholder: '채팅 이름' },
  titleFailed: 'AI 서비스가 새 제목을 만들지 못했습니다',
  selectChat: '채팅',
  messageCount: '메시지: {{count}}',
  service: '이 채팅의 AI 서비스',
  stop: '답변 중지',
  editHint: '메시지 수정 중...',
  saveHint: '보내기:',
  boundServiceDeleted: '이 채팅에 연결된 AI 서비스가 삭제되었습니다. 계속하려면 다른 서비스를 선택해 주세요.',
  deletedServiceLabel: '{{name}}(삭제됨)',
  failure: {
    unreachable: 'AI 서비스에 연결할 수 없습니다. 서비스가 실행 중인지, 주소가 맞는지 확인해 주세요.',
    silent: 'AI 서비스가 제때 응답하지 않았습니다. 다시 시도해 주세요.',
    redirected:
      'AI 서비스가 다른 주소로 안내했지만 연결하지 않았습니다. 믿을 수 있는 주소라면 설정에 직접 입력해 주세요.',
    cutOff: '답변이 끝나기 전에 연결이 끊어졌습니다.',
    closed: '답변이 끝나기 전에 Quillmere가 종료되었습니다.',
    noText: 'AI 서비스가 빈 답변을 보냈습니다.',
    badAddress: 'AI 서비스 주소는 http:// 또는 https://로 시작해야 합니다.',
    badSocketAddress: 'LM Studio 주소는 ws:// 또는 wss://로 시작해야 합니다.',
    endless: '답변이 끝나지 않아 중단했습니다.',
    tooLong: '답변이 완전하지 않습니다. AI 서비스의 길이 한도에 도달했습니다.',
    withheld: 'AI 서비스가 답변 또는 그 나머지를 보류했습니다.',
    noModelList:
      '이 주소는 응답하지만 모델 목록을 보내지 않습니다. 주소를 확인하세요. 많은 서비스에서 주소는 “/v1”로 끝납니다.',
    noModels: 'AI 서비스에 준비된 모델이 없습니다. 서비스에서 모델을 불러온 다음 다시 시도하세요.',
    fillInFirst: '먼저 위의 항목을 입력하세요.',
    keyNeeded: '주소가 바뀌었습니다. API 키를 다시 입력해 주세요. 키는 입력할 때의 주소로만 전송됩니다.',
    noBuiltIn:
      '이 버전에는 기본 제공 AI 서비스가 없습니다. 설정의 “AI 서비스”에서 추가한 뒤 채팅 아래에서 선택해 주세요.',
  },
}
