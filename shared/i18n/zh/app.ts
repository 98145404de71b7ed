/*
 * Chinese words for the frame of the app: its title, the navigation and the loading screen.
 */
import type { Translated } from '../locale-module'

/**
 * The entries directly under initialization name single steps, while phases names the broader
 * stages that group them; both have a completed text with the same word for ready.
 */
export const app: Translated<'app'> = {
  title: 'Quillmere',
  loading: {
    title: 'Quillmere AI',
    subtitle: '正在初始化语音智能...',
  },
  menu: '应用菜单',
  navigation: '页面',
  homeNav: '首页',
  mediaNav: '笔记',
  aiChatNav: '助手',
  watchNav: '监控',
  linkNav: '链接',
  settingNav: '设置',
  colorScheme: '切换深色/浅色',
  initialization: {
    loadingConfig: '正在加载设置...',
    settingUpI18n: '正在设置语言...',
    initializingDownloads: '正在准备下载...',
    loadingSpaces: '正在加载空间...',
    loadingPrompts: '正在加载提示词...',
    loadingAIServices: '正在加载 AI 服务...',
    completed: '就绪',
    phases: {
      critical: '正在启动',
      secondary: '正在加载你的内容',
      background: '即将完成',
      completed: '就绪',
    },
  },
  side: {
    doc: '文档',
    feedback: '反馈',
  },
}
