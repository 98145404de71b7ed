/*
 * Japanese texts for the welcome page: the first steps, which are a speed test and the recording
 * permissions, and the news about the current version.
 */
import type { Translated } from '../locale-module'

/**
 * The section names sort the release news by kind, and "empty" stands in when a version has none.
 */
export const welcome: Translated<'welcome'> = {
  onboarding: {
    banner: {
      badge: 'はじめに',
      benchmarkTitle: 'このコンピューターに最適なモデルを探す',
      benchmarkDescription: '短いテストで性能を測り、おすすめのエンジンとモデルをご案内します。',
      benchmarkAction: 'テストを実行',
      permissionsTitle: '録音を許可する',
      permissionsDescription: '録音とリアルタイム文字起こしには、マイクと画面へのアクセスが必要です。',
      permissionsAction: '権限を確認',
    },
  },
  panel: {
    welcome: 'Quillmere へようこそ',
    whatsNew: '新着情報',
  },
  whatsnew: {
    empty: 'このバージョンのお知らせはありません。',
    sections: {
      highlights: '注目の変更',
      features: '新機能',
      fixes: '修正',
      perf: 'パフォーマンス',
      breaking: '互換性のない変更',
    },
  },
}
