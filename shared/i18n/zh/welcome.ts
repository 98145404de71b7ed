/*
 * Simplified Chinese texts for the welcome page: the onboarding banner with its model benchmark
 * and recording permissions, and the release notes, grouped into sections, with a line for a
 * version that has none.
 */
import type { Translated } from '../locale-module'

export const welcome: Translated<'welcome'> = {
  onboarding: {
    banner: {
      badge: '新手引导',
      benchmarkTitle: '找到最适合这台电脑的模型',
      benchmarkDescription: '通过简短的检测了解这台电脑的性能，并推荐引擎和模型。',
      benchmarkAction: '开始检测',
      permissionsTitle: '允许录制',
      permissionsDescription: '录音和实时转录需要访问麦克风和屏幕。',
      permissionsAction: '查看权限',
    },
  },
  panel: {
    welcome: '欢迎使用 Quillmere',
    whatsNew: '更新内容',
  },
  whatsnew: {
    empty: '此版本没有更新说明。',
    sections: {
      highlights: '亮点',
      features: '新功能',
      fixes: '问题修复',
      perf: '性能优化',
      breaking: '重大变更',
    },
  },
}
