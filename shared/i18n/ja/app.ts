/*
 * Japanese wording for the application frame: navigation labels, the menu, the colour switch and
 * the start-up screen.
 */
import type { Translated } from '../locale-module'

/**
 * initialization carries two levels of progress: its direct keys name single steps such as loading
 * the settings, and phases names the broader stage. Both levels have a completed entry with the
 * same wording, so change the two together. The product name stays in Latin letters.
 */
export const app: Translated<'app'> = {
  title: 'Quillmere',
  loading: {
    title: 'Quillmere AI',
    subtitle: '音声インテリジェンスを初期化しています…',
  },
  menu: 'アプリケーションメニュー',
  navigation: 'ページ',
  homeNav: 'ホーム',
  mediaNav: 'ノート',
  aiChatNav: 'AI',
  watchNav: '監視',
  linkNav: 'リンク',
  settingNav: '設定',
  colorScheme: 'ダーク/ライトを切り替え',
  initialization: {
    loadingConfig: '設定を読み込んでいます…',
    settingUpI18n: '言語を設定しています…',
    initializingDownloads: 'ダウンロードを準備しています…',
    loadingSpaces: 'スペースを読み込んでいます…',
    loadingPrompts: 'プロンプトを読み込んでいます…',
    loadingAIServices: 'AI サービスを読み込んでいます…',
    completed: '準備完了',
    phases: {
      critical: '起動中',
      secondary: '作業内容を読み込み中',
      background: 'まもなく完了',
      completed: '準備完了',
    },
  },
  side: {
    doc: 'ドキュメント',
    feedback: 'フィードバック',
  },
}
