/*
 * Holds the Japanese texts of the AI chat: the conversation and its tools, the choice of service,
 * and the reasons why an answer failed or ended early. The `failure` texts separate faults the
 * user can mend, such as a wrong address or a missing key, from those where trying again is all
 * that helps.
 */
import type { Translated } from '../locale-module'

/**
 * Answers that end early have their own causes: `cutOff` lost the connection, `closed` saw the app
 * quit, `endless` was broken off, `tooLong` met the service's length limit and `withheld` was held
 * back by the service. `badAddress` and `badSocketAddress` name different schemes, since LM Studio
 * is reached over WebSocket. `keyNeeded` explains that a key is sent only to the address it was
 * entered for, so a changed address requires it again.
 */
export const aiChat: Translated<'aiChat'> = {
  title: 'AI アシスタント',
  desc: 'AI で作業をもっと速く',
  searchPlaceholder: 'チャットを検索…',
  defaultChat: {
    title: '新しいチャット',
    content: 'こんにちは。AI アシスタントです。何かお手伝いできることはありますか？',
    typeMessage: 'メッセージを入力し、Enter キーで送信…',
    thinking: '考えています…',
  },
  chatToolbar: {
    resetContext: '文脈をリセット',
    promptLibrary: 'プロンプト',
  },
  noChatSelected: 'チャットが選択されていません',
  prompt: {
    typePromptToSearch: 'プロンプトを検索',
    noPromptResult: 'プロンプトが見つかりません',
  },
  reasoningDetail: '思考の過程',
  pausing: 'AI サービスが混み合っています。{{seconds}} 秒後にもう一度問い合わせます。',
  regenerateTitle: 'タイトルを付け直す',
  rename: { title: 'チャットの名前を変更', placeholder: 'チャットの名前' },
  titleFailed: 'AI サービスから新しいタイトルが返ってきませんでした',
  selectChat: 'チャット',
  messageCount: 'メッセージ：{{count}}',
  service: 'このチャットの AI サービス',
  stop: '回答を停止',
  editHint: 'メッセージを編集中…',
  saveHint: '送信：',
  boundServiceDeleted:
    'このチャットで使っていた AI サービスは削除されています。続けるには、別のサービスを選んでください。',
  deletedServiceLabel: '{{name}}（削除済み）',
  failure: {
    unreachable: 'AI サービスに接続できません。サービスが起動していること、アドレスが正しいことを確認してください。',
    silent: 'AI サービスから時間内に応答がありませんでした。もう一度お試しください。',
    redirected:
      'AI サービスが別のアドレスへ転送しようとしたため、接続しませんでした。信頼できるアドレスであれば、設定で入力してください。',
    cutOff: '回答の途中で接続が切れました。',
    closed: '回答の途中で Quillmere が終了しました。',
    noText: 'AI サービスから空の回答が返ってきました。',
    badAddress: 'AI サービスのアドレスは http:// または https:// で始まる必要があります。',
    badSocketAddress: 'LM Studio のアドレスは ws:// または wss:// で始まる必要があります。',
    endless: '回答が終わらないため、途中で打ち切りました。',
    tooLong: '回答は途中で終わっています。AI サービスの長さの上限に達しました。',
    withheld: 'AI サービスが回答、またはその続きを控えました。',
    noModelList:
      'このアドレスは応答しましたが、モデルの一覧ではありませんでした。アドレスをご確認ください。多くのサービスでは末尾が「/v1」です。',
    noModels: 'AI サービスに使用できるモデルがありません。サービス側でモデルを読み込んでから、もう一度お試しください。',
    fillInFirst: '先に上の項目を入力してください。',
    keyNeeded: 'アドレスが変わりました。API キーは入力時のアドレスにのみ送信されるため、もう一度入力してください。',
    noBuiltIn: '使用中の AI サービスがありません。チャットの下で選ぶか、設定の「AI サービス」で追加してください。',
  },
}
