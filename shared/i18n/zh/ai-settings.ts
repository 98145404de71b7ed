/*
 * Chinese words for two parts of the settings: the AI services and the prompts of a chat. Each
 * export is typed by indexing into the settings section, so it is a piece of that section and not
 * a section by itself. The services block gives a name and a description per provider, with a tip
 * on the model or the address for some of them, and the form blocks label the fields for editing
 * an entry.
 */
import type { Translated } from '../locale-module'

/**
 * One text shared by the five services whose model list needs a key first: OpenAI, Anthropic,
 * Grok, Gemini and Copilot. Editing it changes all five tips. LM Studio, llama.cpp and vLLM have
 * model tips of their own, which ask that the program be running with a model loaded; the
 * remaining services have no model tip.
 */
const fillInKeyFirst = '请先填写 API 密钥，再加载模型列表'

/** The settings of AI services. */
export const aiService: Translated<'settings'>['aiService'] = {
  title: 'AI 服务',
  desc: 'Quillmere 提供开箱即用的 AI 助手服务，你也可以随时添加自己喜欢的 AI 服务',
  descWithoutAccount:
    '添加你喜欢的 AI 服务，云端或本机的都可以。它会收到你提出的问题；只有当你询问转录文本时，才会收到转录文本。',
  addService: '添加服务',
  keyCopied: 'API 密钥已复制',
  noKey: '未保存 API 密钥',
  empty: '暂无 AI 服务',
  services: {
    official: { name: '官方 AI', desc: '开箱即用的官方 AI 服务' },
    openai: {
      name: 'OpenAI',
      desc: '提供强大的 GPT 模型，用途广泛。',
      modelTips: fillInKeyFirst,
    },
    anthropic: {
      name: 'Anthropic',
      desc: 'Claude 模型，安全且擅长推理。',
      modelTips: fillInKeyFirst,
    },
    deepseek: { name: 'Deepseek', desc: '高效的模型，性价比高。' },
    grok: {
      name: 'Grok',
      desc: 'xAI 模型，推理和编程能力强。',
      modelTips: fillInKeyFirst,
    },
    gemini: {
      name: 'Gemini',
      desc: 'Google Gemini 模型，使用 OpenAI 兼容接口。',
      modelTips: fillInKeyFirst,
    },
    copilot: {
      name: 'Copilot',
      desc: 'GitHub Copilot/Models，使用 OpenAI 兼容接口。',
      modelTips: fillInKeyFirst,
    },
    ollama: { name: 'Ollama', desc: '在本机运行模型，简单易用。' },
    lmstudio: {
      name: 'LM Studio',
      desc: '本机开发工具，支持 GPU。',
      modelTips: '请确认 LM Studio 已启动，并已加载相应的模型',
      baseUrlTips: 'LM Studio 使用 ws、wss 协议',
    },
    llamacpp: {
      name: 'llama.cpp',
      desc: '本机 llama.cpp 服务器，提供 OpenAI 兼容接口。',
      modelTips: '请确认 llama.cpp 服务器正在运行，并已加载模型',
      baseUrlTips: '默认地址：http://127.0.0.1:8080/v1',
    },
    vllm: {
      name: 'vLLM',
      desc: '本机 vLLM 服务器，提供 OpenAI 兼容接口。',
      modelTips: '请确认 vLLM 服务器正在运行，并已加载模型',
      baseUrlTips: '默认地址：http://127.0.0.1:8000/v1',
    },
    custom: {
      name: '自定义服务',
      desc: '自定义 AI 服务',
      baseUrlTips: '支持兼容 OpenAI 接口的服务商（例如豆包、通义千问、元宝）',
    },
  },
  form: {
    name: '名称',
    namePlaceholder: '请输入服务名称',
    serviceProvider: 'AI 服务',
    baseUrl: '接口地址',
    baseUrlPlaceholder: '请输入服务的接口地址',
    apiKey: 'API 密钥',
    apiKeyPlaceholder: '请输入服务的 API 密钥',
    model: '模型',
    modelPlaceholder: '请输入服务的模型',
    modelOptions: '可选模型',
    keyIsStored: '已保存。输入新密钥即可替换。',
  },
}

/** The settings of the prompts that a chat offers. */
export const prompts: Translated<'settings'>['prompts'] = {
  title: 'AI 提示词',
  desc: 'Quillmere 默认提供几个常用场景的提示词，你也可以自由添加、修改和删除。',
  editPrompt: '编辑提示词',
  addPrompt: '添加提示词',
  form: {
    name: '名称',
    namePlaceholder: '请输入提示词名称',
    content: '内容',
    contentPlaceholder: '请输入提示词内容',
    category: '分类',
    categoryPlaceholder: '请输入提示词的分类',
    categorySelectPlaceholder: '请选择提示词的分类',
    isNewCategory: '新建分类',
  },
}
