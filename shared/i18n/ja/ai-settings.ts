/*
 * Supplies two parts of the Japanese `settings` texts, one for AI services and one for prompts.
 * Each constant is typed by its own key of `Translated<'settings'>`, so the compiler checks each
 * part by itself.
 */
import type { Translated } from '../locale-module'

/**
 * Shared by the five hosted services whose model list needs an API key first, so that their hints
 * stay the same.
 */
const fillInKeyFirst = 'モデルの一覧を読み込むには、先に API キーを入力してください'

/**
 * `descWithoutAccount` leaves out the built-in assistant that `desc` mentions, and states what is
 * sent to a service: the question, plus the transcript when the question is about one. The local
 * servers have their own `modelTips`, because there the model must be loaded first and no key is
 * asked for. The scheme named in LM Studio's `baseUrlTips` matches the one in
 * `aiChat.failure.badSocketAddress`, so change them together.
 */
export const aiService: Translated<'settings'>['aiService'] = {
  title: 'AI サービス',
  desc: 'Quillmere の AI アシスタントはすぐに使えます。お好みの AI サービスを追加することもできます',
  descWithoutAccount:
    'クラウド上またはこのコンピューター上の、お好みの AI サービスを追加できます。サービスには質問の内容が送られ、文字起こしについて質問したときはその文字起こしも送られます。',
  addService: 'サービスを追加',
  keyCopied: 'API キーをコピーしました',
  noKey: 'API キーは保存されていません',
  empty: 'AI サービスはまだありません',
  services: {
    official: { name: '公式 AI', desc: 'すぐに使える公式の AI サービス' },
    openai: {
      name: 'OpenAI',
      desc: '高性能で幅広い用途に使える GPT モデル。',
      modelTips: fillInKeyFirst,
    },
    anthropic: {
      name: 'Anthropic',
      desc: '安全で推論に優れた Claude モデル。',
      modelTips: fillInKeyFirst,
    },
    deepseek: { name: 'Deepseek', desc: '効率がよく、費用を抑えられるモデル。' },
    grok: {
      name: 'Grok',
      desc: '推論とコーディングに強い xAI のモデル。',
      modelTips: fillInKeyFirst,
    },
    gemini: {
      name: 'Gemini',
      desc: 'OpenAI 互換のエンドポイントで使う Google Gemini モデル。',
      modelTips: fillInKeyFirst,
    },
    copilot: {
      name: 'Copilot',
      desc: 'OpenAI 互換のエンドポイントで使う GitHub Copilot/Models。',
      modelTips: fillInKeyFirst,
    },
    ollama: { name: 'Ollama', desc: 'モデルをこのコンピューターで手軽に実行。' },
    lmstudio: {
      name: 'LM Studio',
      desc: 'GPU に対応したローカルの開発ツール。',
      modelTips: 'LM Studio が起動し、使うモデルが読み込まれていることを確認してください',
      baseUrlTips: 'LM Studio は ws または wss プロトコルを使います',
    },
    llamacpp: {
      name: 'llama.cpp',
      desc: 'OpenAI 互換 API を備えたローカルの llama.cpp サーバー。',
      modelTips: 'llama.cpp サーバーが起動し、モデルが読み込まれていることを確認してください',
      baseUrlTips: '既定のエンドポイント：http://127.0.0.1:8080/v1',
    },
    vllm: {
      name: 'vLLM',
      desc: 'OpenAI 互換 API を備えたローカルの vLLM サーバー。',
      modelTips: 'vLLM サーバーが起動し、モデルが読み込まれていることを確認してください',
      baseUrlTips: '既定のエンドポイント：http://127.0.0.1:8000/v1',
    },
    custom: {
      name: 'カスタムサービス',
      desc: '自分で設定する AI サービス',
      baseUrlTips: 'OpenAI 互換のサービス（Doubao、Qwen、Yuanbao など）に対応しています',
    },
  },
  form: {
    name: '名前',
    namePlaceholder: 'サービスの名前を入力',
    serviceProvider: 'AI サービス',
    baseUrl: 'ベース URL',
    baseUrlPlaceholder: 'サービスのベース URL を入力',
    apiKey: 'API キー',
    apiKeyPlaceholder: 'サービスの API キーを入力',
    model: 'モデル',
    modelPlaceholder: 'サービスのモデルを入力',
    modelOptions: 'モデルの候補',
    keyIsStored: '保存済み。置き換えるには新しいキーを入力します。',
  },
}

/**
 * The category has two placeholders because it can be typed or selected, and `isNewCategory`
 * labels the choice to create a new one.
 */
export const prompts: Translated<'settings'>['prompts'] = {
  title: 'AI プロンプト',
  desc: 'よく使う場面に合わせたプロンプトが最初から用意されています。自由に追加、変更、削除できます。',
  editPrompt: 'プロンプトを編集',
  addPrompt: 'プロンプトを追加',
  form: {
    name: '名前',
    namePlaceholder: 'プロンプトの名前を入力',
    content: '内容',
    contentPlaceholder: 'プロンプトの内容を入力',
    category: 'カテゴリ',
    categoryPlaceholder: 'プロンプトのカテゴリを入力',
    categorySelectPlaceholder: 'プロンプトのカテゴリを選択',
    isNewCategory: '新しいカテゴリを作成',
  },
}
