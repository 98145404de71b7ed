/*
 * Spanish texts for two parts of the settings, the AI services and the prompts offered in a chat.
 * They are separate exports, each checked against its own member of the settings type by indexed
 * access, so either can be edited without touching the other. Provider entries share a name and a
 * description, and carry tips for the model or the base URL just where there is something to
 * explain. The local servers use those tips to ask whether the server runs and the model is
 * loaded, while several cloud services share one hint about the key.
 */
import type { Translated } from '../locale-module'

/**
 * Shared by the modelTips of openai, anthropic, grok, gemini and copilot, so one edit changes the
 * hint for all five. Services without this hint either have their own tip, as lmstudio does, or
 * none, as with deepseek and ollama. The constant has to stay above aiService: that object literal
 * reads it while the module loads, and reading a const before its declaration throws a
 * ReferenceError. It is not exported, so a service entry that needs other wording can take its own
 * string without effects outside this module.
 */
const fillInKeyFirst = 'Escribe la clave de API antes de cargar la lista de modelos'

/** The settings of AI services. */
export const aiService: Translated<'settings'>['aiService'] = {
  title: 'Servicios de IA',
  desc: 'Quillmere incluye un asistente de IA listo para usar. Por supuesto, puedes añadir tu servicio de IA favorito',
  descWithoutAccount:
    'Añade el servicio de IA que prefieras, en la nube o en tu propio equipo. Recibe lo que preguntas, y una transcripción en cuanto preguntas por ella.',
  addService: 'Añadir servicio',
  keyCopied: 'Clave de API copiada',
  noKey: 'No hay ninguna clave de API guardada',
  empty: 'Aún no hay servicios de IA',
  services: {
    official: { name: 'IA oficial', desc: 'El servicio de IA oficial, listo para usar' },
    openai: {
      name: 'OpenAI',
      desc: 'Modelos GPT potentes y muy versátiles.',
      modelTips: fillInKeyFirst,
    },
    anthropic: {
      name: 'Anthropic',
      desc: 'Modelos Claude, seguros y excelentes en razonamiento.',
      modelTips: fillInKeyFirst,
    },
    deepseek: { name: 'Deepseek', desc: 'Modelos eficientes y económicos.' },
    grok: {
      name: 'Grok',
      desc: 'Modelos de xAI, fuertes en razonamiento y programación.',
      modelTips: fillInKeyFirst,
    },
    gemini: {
      name: 'Gemini',
      desc: 'Modelos Google Gemini mediante una interfaz compatible con OpenAI.',
      modelTips: fillInKeyFirst,
    },
    copilot: {
      name: 'Copilot',
      desc: 'GitHub Copilot/Models mediante una interfaz compatible con OpenAI.',
      modelTips: fillInKeyFirst,
    },
    ollama: { name: 'Ollama', desc: 'Ejecuta modelos en tu equipo, fácil de usar.' },
    lmstudio: {
      name: 'LM Studio',
      desc: 'Herramienta local para desarrolladores, compatible con GPU.',
      modelTips: 'Comprueba que LM Studio esté abierto y que el modelo esté cargado',
      baseUrlTips: 'LM Studio usa los protocolos ws y wss',
    },
    llamacpp: {
      name: 'llama.cpp',
      desc: 'Servidor local de llama.cpp con API de OpenAI.',
      modelTips: 'Comprueba que el servidor de llama.cpp esté en marcha y que el modelo esté cargado',
      baseUrlTips: 'Dirección predeterminada: http://127.0.0.1:8080/v1',
    },
    vllm: {
      name: 'vLLM',
      desc: 'Servidor local de vLLM con una API compatible con OpenAI.',
      modelTips: 'Comprueba que el servidor de vLLM esté en marcha y que el modelo esté cargado',
      baseUrlTips: 'Dirección predeterminada: http://127.0.0.1:8000/v1',
    },
    custom: {
      name: 'Servicio personalizado',
      desc: 'Servicios de IA personalizados',
      baseUrlTips: 'Admite proveedores compatibles con OpenAI (p. ej., Doubao / Qwen / Yuanbao)',
    },
  },
  form: {
    name: 'Nombre',
    namePlaceholder: 'Escribe el nombre del servicio',
    serviceProvider: 'Servicio de IA',
    baseUrl: 'URL base',
    baseUrlPlaceholder: 'Escribe la URL base del servicio',
    apiKey: 'Clave de API',
    apiKeyPlaceholder: 'Escribe la clave de API del servicio',
    model: 'Modelo',
    modelPlaceholder: 'Escribe el modelo del servicio',
    modelOptions: 'Modelos disponibles',
    keyIsStored: 'Guardada. Escribe otra clave para sustituirla.',
  },
}

/** The settings of the prompts that a chat offers. */
export const prompts: Translated<'settings'>['prompts'] = {
  title: 'Instrucciones',
  desc: 'Quillmere incluye instrucciones para las tareas más comunes. Puedes cambiarlas, eliminarlas y añadir otras.',
  editPrompt: 'Editar la instrucción',
  addPrompt: 'Añadir instrucción',
  form: {
    name: 'Nombre',
    namePlaceholder: 'Escribe el nombre de la instrucción',
    content: 'Contenido',
    contentPlaceholder: 'Escribe el contenido de la instrucción',
    category: 'Categoría',
    categoryPlaceholder: 'Escribe la categoría de la instrucción',
    categorySelectPlaceholder: 'Elige la categoría de la instrucción',
    isNewCategory: 'Crear una categoría',
  },
}
