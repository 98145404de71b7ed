/*
 * Russian texts for two parts of the settings: the AI services and the prompts offered in a chat.
 * Each is exported by itself and typed by indexing into the English settings group, so each part
 * is checked alone, before it is placed in a larger tree. The service part holds a card for each
 * provider and the labels of the form that edits one. The prompt part has the same build, with a
 * heading and a form.
 */
import type { Translated } from '../locale-module'

/**
 * Shared by the providers whose model list can be loaded only with an API key: OpenAI, Anthropic,
 * Grok, Gemini and Copilot. One constant keeps the five hints alike. The local servers have their
 * own `modelTips`, which ask the user to check that the server runs and a model is loaded. A
 * provider without a tip, such as Deepseek or Ollama, cannot get one here alone, because the type
 * takes its keys from English. The default addresses in the tips differ by port, 8080 for
 * llama.cpp and 8000 for vLLM, so do not copy one to the other.
 */
const fillInKeyFirst = 'Чтобы загрузить список моделей, сначала введите ключ API'

/** The settings of AI services. */
export const aiService: Translated<'settings'>['aiService'] = {
  title: 'Сервисы ИИ',
  desc: 'В Quillmere уже есть ИИ-ассистент, но вы можете добавить и свой любимый сервис ИИ',
  descWithoutAccount:
    'Добавьте сервис ИИ, который вам нравится, в облаке или на своём компьютере. Он получит ваши вопросы, а расшифровку — только когда вы о ней спросите.',
  addService: 'Добавить сервис',
  keyCopied: 'Ключ API скопирован',
  noKey: 'Ключ API не сохранён',
  empty: 'Сервисов ИИ пока нет',
  services: {
    official: { name: 'Официальный ИИ', desc: 'Официальный сервис ИИ, готовый к работе' },
    openai: {
      name: 'OpenAI',
      desc: 'Мощные универсальные модели GPT.',
      modelTips: fillInKeyFirst,
    },
    anthropic: {
      name: 'Anthropic',
      desc: 'Модели Claude: безопасные и сильные в рассуждениях.',
      modelTips: fillInKeyFirst,
    },
    deepseek: { name: 'Deepseek', desc: 'Эффективные и недорогие модели.' },
    grok: {
      name: 'Grok',
      desc: 'Модели xAI, сильные в рассуждениях и программировании.',
      modelTips: fillInKeyFirst,
    },
    gemini: {
      name: 'Gemini',
      desc: 'Модели Google Gemini через интерфейс, совместимый с OpenAI.',
      modelTips: fillInKeyFirst,
    },
    copilot: {
      name: 'Copilot',
      desc: 'GitHub Copilot/Models через интерфейс, совместимый с OpenAI.',
      modelTips: fillInKeyFirst,
    },
    ollama: { name: 'Ollama', desc: 'Запускает модели на вашем компьютере, прост в использовании.' },
    lmstudio: {
      name: 'LM Studio',
      desc: 'Локальная программа для работы с моделями, поддерживает GPU.',
      modelTips: 'Убедитесь, что LM Studio запущена и нужная модель загружена',
      baseUrlTips: 'LM Studio использует протоколы ws и wss',
    },
    llamacpp: {
      name: 'llama.cpp',
      desc: 'Локальный сервер llama.cpp с API OpenAI.',
      modelTips: 'Убедитесь, что сервер llama.cpp запущен и модель загружена',
      baseUrlTips: 'Адрес по умолчанию: http://127.0.0.1:8080/v1',
    },
    vllm: {
      name: 'vLLM',
      desc: 'Локальный сервер vLLM с API, совместимым с OpenAI.',
      modelTips: 'Убедитесь, что сервер vLLM запущен и модель загружена',
      baseUrlTips: 'Адрес по умолчанию: http://127.0.0.1:8000/v1',
    },
    custom: {
      name: 'Свой сервис',
      desc: 'Любой другой сервис ИИ',
      baseUrlTips: 'Подойдут сервисы, совместимые с OpenAI (например, Doubao / Qwen / Yuanbao)',
    },
  },
  form: {
    name: 'Название',
    namePlaceholder: 'Введите название сервиса',
    serviceProvider: 'Сервис ИИ',
    baseUrl: 'Базовый URL',
    baseUrlPlaceholder: 'Введите базовый URL сервиса',
    apiKey: 'Ключ API',
    apiKeyPlaceholder: 'Введите ключ API сервиса',
    model: 'Модель',
    modelPlaceholder: 'Введите модель сервиса',
    modelOptions: 'Доступные модели',
    keyIsStored: 'Сохранён. Чтобы заменить его, введите новый ключ.',
  },
}

/** The settings of the prompts that a chat offers. */
export const prompts: Translated<'settings'>['prompts'] = {
  title: 'Промпты ИИ',
  desc: 'В Quillmere есть готовые промпты для частых случаев. Добавляйте свои, изменяйте их и удаляйте.',
  editPrompt: 'Изменить промпт',
  addPrompt: 'Добавить промпт',
  form: {
    name: 'Название',
    namePlaceholder: 'Введите название промпта',
    content: 'Текст',
    contentPlaceholder: 'Введите текст промпта',
    category: 'Категория',
    categoryPlaceholder: 'Введите категорию промпта',
    categorySelectPlaceholder: 'Выберите категорию промпта',
    isNewCategory: 'Создать категорию',
  },
}
