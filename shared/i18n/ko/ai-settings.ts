/*
 * Holds the Korean texts for two parts of the settings, the AI services and the AI prompts. Each
 * is exported on its own and typed as one branch of the "settings" namespace, so neither is a
 * complete namespace by itself. Whatever builds the Korean settings texts has to place them under
 * "aiService" and "prompts".
 */
import type { Translated } from '../locale-module'

/**
 * Shared by the providers whose model list needs an API key first, so that their hints stay the
 * same. A change here shows up in each of them.
 */
const fillInKeyFirst = '모델 목록을 불러오려면 먼저 API 키를 입력해 주세요'

/**
 * Service entries have a name and a description; "modelTips" and "baseUrlTips" appear only where
 * there is something to add. The tips for LM Studio, llama.cpp and vLLM ask for a running server
 * with a loaded model instead of a key. The default endpoints, ports 8080 and 8000, are plain text
 * and have to be kept in step by hand. "descWithoutAccount" leaves out the ready-made service and
 * tells the user that transcripts are passed on only when a question is about them.
 */
export const aiService: Translated<'settings'>['aiService'] = {
  title: 'AI 서비스',
  desc: 'Quillmere에는 바로 쓸 수 있는 AI 서비스가 있습니다. 좋아하는 다른 AI 서비스를 추가할 수도 있습니다.',
  descWithoutAccount:
    '클라우드나 내 컴퓨터에서 쓰고 싶은 AI 서비스를 추가하세요. 질문한 내용이 전달되며, 전사문은 그에 대해 질문할 때만 전달됩니다.',
  addService: '서비스 추가',
  keyCopied: 'API 키를 복사했습니다',
  noKey: '저장된 API 키가 없습니다',
  empty: '아직 AI 서비스가 없습니다',
  services: {
    official: { name: '공식 AI', desc: '바로 쓸 수 있는 공식 AI 서비스' },
    openai: {
      name: 'OpenAI',
      desc: '강력하고 두루 쓰기 좋은 GPT 모델을 제공합니다.',
      modelTips: fillInKeyFirst,
    },
    anthropic: {
      name: 'Anthropic',
      desc: '안전하고 추론에 뛰어난 Claude 모델입니다.',
      modelTips: fillInKeyFirst,
    },
    deepseek: { name: 'Deepseek', desc: '효율적이고 비용 부담이 적은 모델입니다.' },
    grok: {
      name: 'Grok',
      desc: '추론과 코딩에 강한 xAI 모델입니다.',
      modelTips: fillInKeyFirst,
    },
    gemini: {
      name: 'Gemini',
      desc: 'OpenAI 호환 엔드포인트로 쓰는 Google Gemini 모델입니다.',
      modelTips: fillInKeyFirst,
    },
    copilot: {
      name: 'Copilot',
      desc: 'OpenAI 호환 엔드포인트로 쓰는 GitHub Copilot/Models입니다.',
      modelTips: fillInKeyFirst,
    },
    ollama: { name: 'Ollama', desc: '내 컴퓨터에서 모델을 간단히 실행합니다.' },
    lmstudio: {
      name: 'LM Studio',
      desc: 'GPU를 지원하는 로컬 개발 도구입니다.',
      modelTips: 'LM Studio가 실행 중이고 사용할 모델이 로드되어 있는지 확인해 주세요',
      baseUrlTips: 'LM Studio는 ws, wss 프로토콜을 사용합니다',
    },
    llamacpp: {
      name: 'llama.cpp',
      desc: 'OpenAI 호환 API를 제공하는 로컬 llama.cpp 서버입니다.',
      modelTips: 'llama.cpp 서버가 실행 중이고 모델이 로드되어 있는지 확인해 주세요',
      baseUrlTips: '기본 엔드포인트: http://127.0.0.1:8080/v1',
    },
    vllm: {
      name: 'vLLM',
      desc: 'OpenAI 호환 API를 제공하는 로컬 vLLM 서버입니다.',
      modelTips: 'vLLM 서버가 실행 중이고 모델이 로드되어 있는지 확인해 주세요',
      baseUrlTips: '기본 엔드포인트: http://127.0.0.1:8000/v1',
    },
    custom: {
      name: '사용자 지정 서비스',
      desc: '직접 추가하는 AI 서비스',
      baseUrlTips: 'OpenAI 호환 서비스를 지원합니다(예: Doubao / Qwen / Yuanbao)',
    },
  },
  form: {
    name: '이름',
    namePlaceholder: '서비스 이름을 입력하세요',
    serviceProvider: 'AI 서비스',
    baseUrl: 'Base URL',
    baseUrlPlaceholder: '서비스의 Base URL을 입력하세요',
    apiKey: 'API 키',
    apiKeyPlaceholder: '서비스의 API 키를 입력하세요',
    model: '모델',
    modelPlaceholder: '서비스의 모델을 입력하세요',
    modelOptions: '모델 선택',
    keyIsStored: '저장되어 있습니다. 바꾸려면 새 키를 입력하세요.',
  },
}

/**
 * The form has two ways to set a category, picking one or typing a new one, hence the separate
 * placeholders "categorySelectPlaceholder" and "categoryPlaceholder".
 */
export const prompts: Translated<'settings'>['prompts'] = {
  title: 'AI 프롬프트',
  desc: '자주 쓰는 프롬프트가 기본으로 들어 있습니다. 자유롭게 추가하고 수정하고 삭제할 수 있습니다.',
  editPrompt: '프롬프트 편집',
  addPrompt: '프롬프트 추가',
  form: {
    name: '이름',
    namePlaceholder: '프롬프트 이름을 입력하세요',
    content: '내용',
    contentPlaceholder: '프롬프트 내용을 입력하세요',
    category: '분류',
    categoryPlaceholder: '프롬프트 분류를 입력하세요',
    categorySelectPlaceholder: '프롬프트 분류를 선택하세요',
    isNewCategory: '새 분류 만들기',
  },
}
