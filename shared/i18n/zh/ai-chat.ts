/*
 * Chinese words for the AI assistant: the conversation, its toolbar and prompts, and what is said
 * when a service fails.
 */
import type { Translated } from '../locale-module'

/**
 * {{name}} is filled in when shown: "Ollama" gives "Ollama（已删除）". saveHint is only the word for
 * "press", so the name of a key has to follow it. The failure texts state behaviour that the code
 * must match: redirects are not followed, and a key goes only to the address it was entered for.
 */
export const aiChat: Translated<'aiChat'> = {
  title: 'AI 助手',
  desc: '用 AI 加快你的工作',
  searchPlaceholder: '搜索对话...',
  defaultChat: {
    title: '新对话',
    content: '你好，我是 AI 助手，有什么可以帮你？',
    typeMessage: '输入消息，按 Enter 发送...',
    thinking: '思考中...',
  },
  chatToolbar: {
    resetContext: '重置上下文',
    promptLibrary: '提示词',
  },
  noChatSelected: '未选择对话',
  prompt: {
    typePromptToSearch: '搜索提示词',
    noPromptResult: '未找到提示词',
  },
  reasoningDetail: '思考过程',
  regenerateTitle: '重新生成标题',
  rename: { title: '重命名对话', placeholder: '对话名称' },
  titleFailed: 'AI 服务未能生成新标题',
  selectChat: '对话',
  service: '此对话使用的 AI 服务',
  stop: '停止回答',
  editHint: '正在编辑消息...',
  saveHint: '按',
  boundServiceDeleted: '此对话使用的 AI 服务已被删除，请先选择其他服务再继续。',
  deletedServiceLabel: '{{name}}（已删除）',
  failure: {
    unreachable: '无法连接 AI 服务。请检查它是否正在运行，以及地址是否正确。',
    silent: 'AI 服务未及时响应，请重试。',
    redirected: 'AI 服务指向了另一个地址，Quillmere 没有跟随跳转。如果你信任该地址，请在设置中填入。',
    cutOff: '回答尚未完成，连接就中断了。',
    noText: 'AI 服务返回了空的回答。',
    badAddress: 'AI 服务的地址必须以 http:// 或 https:// 开头。',
    badSocketAddress: 'LM Studio 的地址必须以 ws:// 或 wss:// 开头。',
    keyNeeded: '地址已更改，请重新输入 API 密钥：密钥只会发送到输入时对应的地址。',
    noBuiltIn: '此版本没有内置 AI 服务。请在设置的“AI 服务”中添加，然后在对话下方选择它。',
  },
}
