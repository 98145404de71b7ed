/**
 * Supplies the English texts for setting up AI services and for editing the prompts of a chat.
 * This unexported constant is the shared `modelTips` of five services: openai, anthropic, grok,
 * gemini and copilot, so a change here changes all five. It must stay above `aiService`, whose
 * object literal reads it while the module loads; placed below, it would throw a ReferenceError.
 * Every entry of `services` has `name` and `desc`, but `modelTips` and `baseUrlTips` stand only on
 * some: deepseek and ollama have neither, and custom has only the second. Code that reads a tip
 * must therefore expect undefined.
 */
const fillInKeyFirst = 'Please fill in the API Key before loading the list of models'

/** The settings of AI services. */
export const aiService = {
  title: 'AI Services',
  desc: 'Quillmere provides AI assistant service out of the box, of course you can always add your favorite AI service as custom support',
  descWithoutAccount:
    'Add the AI service that you like, in the cloud or on your own computer. It gets what you ask, and a transcript once you ask about it.',
  addService: 'Add Service',
  keyCopied: 'API key copied',
  noKey: 'No API key is stored',
  empty: 'No AI service yet',
  services: {
    official: { name: 'Official AI', desc: 'The official AI service out of the box' },
    openai: {
      name: 'OpenAI',
      desc: 'Offers powerful GPT models, highly versatile.',
      modelTips: fillInKeyFirst,
    },
    anthropic: {
      name: 'Anthropic',
      desc: 'Claude models, safe and great at reasoning.',
      modelTips: fillInKeyFirst,
    },
    deepseek: { name: 'Deepseek', desc: 'Efficient models, cost-effective.' },
    grok: {
      name: 'Grok',
      desc: 'xAI models with strong reasoning and coding capabilities.',
      modelTips: fillInKeyFirst,
    },
    gemini: {
      name: 'Gemini',
      desc: 'Google Gemini models via OpenAI-compatible endpoint.',
      modelTips: fillInKeyFirst,
    },
    copilot: {
      name: 'Copilot',
      desc: 'GitHub Copilot/Models via OpenAI-compatible endpoint.',
      modelTips: fillInKeyFirst,
    },
    ollama: { name: 'Ollama', desc: 'Runs models locally, simple to use.' },
    lmstudio: {
      name: 'LM Studio',
      desc: 'Local dev tool, GPU-supported.',
      modelTips: 'Please ensure that LM Studio has been started and the corresponding model has been loaded',
      baseUrlTips: 'LM Studio uses ws, wss protocols',
    },
    llamacpp: {
      name: 'llama.cpp',
      desc: 'Local llama.cpp server with OpenAI-compatible API.',
      modelTips: 'Please ensure llama.cpp server is running and the model is loaded',
      baseUrlTips: 'Default endpoint: http://127.0.0.1:8080/v1',
    },
    vllm: {
      name: 'vLLM',
      desc: 'Local vLLM server with OpenAI-compatible API.',
      modelTips: 'Please ensure vLLM server is running and the model is loaded',
      baseUrlTips: 'Default endpoint: http://127.0.0.1:8000/v1',
    },
    custom: {
      name: 'Custom Service',
      desc: 'Custom AI services',
      baseUrlTips: 'Supports OpenAI-compatible providers (e.g. Doubao / Qwen / Yuanbao)',
    },
  },
  form: {
    name: 'Name',
    namePlaceholder: 'Please enter the name of the service',
    serviceProvider: 'AI Service',
    baseUrl: 'Base URL',
    baseUrlPlaceholder: 'Please enter the base URL of the service',
    apiKey: 'API Key',
    apiKeyPlaceholder: 'Please enter the API key of the service',
    model: 'Model',
    modelPlaceholder: 'Please enter the model of the service',
    modelOptions: 'Model Options',
    keyIsStored: 'Stored. Type a new key to replace it.',
  },
}

/** The settings of the prompts that a chat offers. */
export const prompts = {
  title: 'AI Prompt',
  desc: 'Quillmere provides several commonly used scene prompts by default, and you can also freely add, modify, and delete these prompts.',
  editPrompt: 'Edit Prompt',
  addPrompt: 'Add Prompt',
  form: {
    name: 'Name',
    namePlaceholder: 'Please enter the name of the prompt',
    content: 'Content',
    contentPlaceholder: 'Please enter the content of the prompt',
    category: 'Category',
    categoryPlaceholder: 'Please enter the category of the prompt',
    categorySelectPlaceholder: 'Please select the category of the prompt',
    isNewCategory: 'Create new category',
  },
}
