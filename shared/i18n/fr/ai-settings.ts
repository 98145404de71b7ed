/*
 * French texts for two parts of the settings namespace, the AI services and the prompts. Each
 * export is typed by indexing Translated<'settings'>, so it holds just its own part and has to be
 * joined with the rest of the settings elsewhere. Within services, a key stands for one provider;
 * modelTips and baseUrlTips appear only for providers that have advice to give. desc mentions a
 * ready-made assistant, while descWithoutAccount leaves it out and says what data the chosen
 * service receives.
 */
import type { Translated } from '../locale-module'

/**
 * Shared by openai, anthropic, grok, gemini and copilot, so an edit here changes the advice for
 * all five. The local servers lmstudio, llamacpp and vllm have their own tips instead, which ask
 * whether the server runs and the model is loaded, since a key is not the obstacle there. It must
 * stay above aiService: that object reads the constant while the module loads, and reading a const
 * before its declaration throws.
 */
const fillInKeyFirst = 'Saisissez la clé API avant de charger la liste des modèles'

/** The settings of AI services. */
export const aiService: Translated<'settings'>['aiService'] = {
  title: 'Services d’IA',
  desc: 'Quillmere fournit un assistant IA prêt à l’emploi. Vous pouvez bien sûr ajouter votre service d’IA préféré',
  descWithoutAccount:
    'Ajoutez le service d’IA de votre choix, dans le cloud ou sur votre ordinateur. Il reçoit vos questions, et une transcription dès que vous l’interrogez à son sujet.',
  addService: 'Ajouter un service',
  keyCopied: 'Clé API copiée',
  noKey: 'Aucune clé API enregistrée',
  empty: 'Aucun service d’IA pour l’instant',
  services: {
    official: { name: 'IA officielle', desc: 'Le service d’IA officiel, prêt à l’emploi' },
    openai: {
      name: 'OpenAI',
      desc: 'Des modèles GPT puissants et très polyvalents.',
      modelTips: fillInKeyFirst,
    },
    anthropic: {
      name: 'Anthropic',
      desc: 'Les modèles Claude, sûrs et excellents en raisonnement.',
      modelTips: fillInKeyFirst,
    },
    deepseek: { name: 'Deepseek', desc: 'Des modèles efficaces et économiques.' },
    grok: {
      name: 'Grok',
      desc: 'Les modèles de xAI, forts en raisonnement et en programmation.',
      modelTips: fillInKeyFirst,
    },
    gemini: {
      name: 'Gemini',
      desc: 'Les modèles Google Gemini, par une interface compatible OpenAI.',
      modelTips: fillInKeyFirst,
    },
    copilot: {
      name: 'Copilot',
      desc: 'GitHub Copilot/Models, par une interface compatible OpenAI.',
      modelTips: fillInKeyFirst,
    },
    ollama: { name: 'Ollama', desc: 'Exécute les modèles sur votre ordinateur, simple à utiliser.' },
    lmstudio: {
      name: 'LM Studio',
      desc: 'Outil local pour développeurs, avec prise en charge du GPU.',
      modelTips: 'Vérifiez que LM Studio est lancé et que le modèle est chargé',
      baseUrlTips: 'LM Studio utilise les protocoles ws et wss',
    },
    llamacpp: {
      name: 'llama.cpp',
      desc: 'Serveur llama.cpp local, avec une API OpenAI.',
      modelTips: 'Vérifiez que le serveur llama.cpp est lancé et que le modèle est chargé',
      baseUrlTips: 'Adresse par défaut : http://127.0.0.1:8080/v1',
    },
    vllm: {
      name: 'vLLM',
      desc: 'Serveur vLLM local, avec une API compatible OpenAI.',
      modelTips: 'Vérifiez que le serveur vLLM est lancé et que le modèle est chargé',
      baseUrlTips: 'Adresse par défaut : http://127.0.0.1:8000/v1',
    },
    custom: {
      name: 'Service personnalisé',
      desc: 'Services d’IA personnalisés',
      baseUrlTips: 'Accepte les fournisseurs compatibles OpenAI (p. ex. Doubao / Qwen / Yuanbao)',
    },
  },
  form: {
    name: 'Nom',
    namePlaceholder: 'Saisissez le nom du service',
    serviceProvider: 'Service d’IA',
    baseUrl: 'URL de base',
    baseUrlPlaceholder: 'Saisissez l’URL de base du service',
    apiKey: 'Clé API',
    apiKeyPlaceholder: 'Saisissez la clé API du service',
    model: 'Modèle',
    modelPlaceholder: 'Saisissez le modèle du service',
    modelOptions: 'Modèles proposés',
    keyIsStored: 'Enregistrée. Saisissez une nouvelle clé pour la remplacer.',
  },
}

/** The settings of the prompts that a chat offers. */
export const prompts: Translated<'settings'>['prompts'] = {
  title: 'Prompts IA',
  desc: 'Quillmere fournit des prompts pour les usages courants. Vous pouvez les modifier, les supprimer et en ajouter.',
  editPrompt: 'Modifier le prompt',
  addPrompt: 'Ajouter un prompt',
  form: {
    name: 'Nom',
    namePlaceholder: 'Saisissez le nom du prompt',
    content: 'Contenu',
    contentPlaceholder: 'Saisissez le contenu du prompt',
    category: 'Catégorie',
    categoryPlaceholder: 'Saisissez la catégorie du prompt',
    categorySelectPlaceholder: 'Choisissez la catégorie du prompt',
    isNewCategory: 'Créer une catégorie',
  },
}
