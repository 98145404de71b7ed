/*
 * Chinese words for a window that failed to start. With "听写窗口" as {{title}}, the headline reads
 * "听写窗口 初始化失败". copy, logs and report each go from label through working to done or failed.
 */
import type { Translated } from '../locale-module'

export const startupError: Translated<'startupError'> = {
  windows: { caption: '字幕窗口', dictation: '听写窗口', global: '全局实时窗口' },
  headline: '{{title}} 初始化失败',
  hint: '请重启应用后重试，若问题持续请查看应用日志。',
  copy: {
    label: '复制诊断',
    working: '复制中...',
    done: '诊断信息已复制到剪贴板。',
    failed: '复制失败，请手动复制错误信息。',
  },
  logs: { label: '打开日志目录', working: '打开中...', done: '已尝试打开日志目录。', failed: '打开日志目录失败。' },
  report: { label: '反馈/帮助', working: '打开中...', done: '已打开帮助页面。', failed: '打开帮助页面失败。' },
  reload: '重载窗口',
}
