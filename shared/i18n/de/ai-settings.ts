/*
 * Supplies two German branches of the settings texts, one for AI services and one for the prompts
 * of a chat. Both are typed as members of `Translated<'settings'>`, so they are pieces of a larger
 * object and not a namespace of their own. Under `services`, each key holds a name and a
 * description for one kind of service. `modelTips` and `baseUrlTips` stand only where there is a
 * hint to give: `deepseek` and `ollama` have neither, `custom` has only the second. The default
 * addresses in the hints for `llamacpp` and `vllm` differ in their port, 8080 against 8000, so one
 * cannot be copied for the other.
 */
import type { Translated } from '../locale-module'

/**
 * One wording for the five services whose model list is asked for with a key: `openai`,
 * `anthropic`, `grok`, `gemini` and `copilot`. A change here shows in all five; a service that
 * needs other words gets its own string, as `lmstudio`, `llamacpp` and `vllm` do, whose hints are
 * about a running server and a loaded model instead. It has to stand above `aiService`, which
 * reads it while the module loads: a `const` used before its declaration throws a ReferenceError.
 */
const fillInKeyFirst = 'Bitte geben Sie den API-Schlüssel ein, bevor Sie die Modellliste laden'

/** The settings of AI services. */
export const aiService: Translated<'settings'>['aiService'] = {
  title: 'KI-Dienste',
  desc: 'Quillmere bringt einen KI-Assistenten mit. Natürlich können Sie auch Ihren bevorzugten KI-Dienst hinzufügen',
  descWithoutAccount:
    'Fügen Sie den KI-Dienst Ihrer Wahl hinzu, in der Cloud oder auf dem eigenen Computer. Er erhält Ihre Fragen und ein Transkript, sobald Sie danach fragen.',
  addService: 'Dienst hinzufügen',
  keyCopied: 'API-Schlüssel kopiert',
  noKey: 'Es ist kein API-Schlüssel gespeichert',
  empty: 'Noch kein KI-Dienst',
  services: {
    official: { name: 'Offizielle KI', desc: 'Der offizielle KI-Dienst, sofort einsatzbereit' },
    openai: {
      name: 'OpenAI',
      desc: 'Leistungsstarke und vielseitige GPT-Modelle.',
      modelTips: fillInKeyFirst,
    },
    anthropic: {
      name: 'Anthropic',
      desc: 'Claude-Modelle, sicher und stark im Schlussfolgern.',
      modelTips: fillInKeyFirst,
    },
    deepseek: { name: 'Deepseek', desc: 'Effiziente und preiswerte Modelle.' },
    grok: {
      name: 'Grok',
      desc: 'Modelle von xAI, stark im Schlussfolgern und Programmieren.',
      modelTips: fillInKeyFirst,
    },
    gemini: {
      name: 'Gemini',
      desc: 'Google-Gemini-Modelle über eine OpenAI-kompatible Schnittstelle.',
      modelTips: fillInKeyFirst,
    },
    copilot: {
      name: 'Copilot',
      desc: 'GitHub Copilot/Models über eine OpenAI-kompatible Schnittstelle.',
      modelTips: fillInKeyFirst,
    },
    ollama: { name: 'Ollama', desc: 'Führt Modelle auf dem eigenen Computer aus, einfach zu bedienen.' },
    lmstudio: {
      name: 'LM Studio',
      desc: 'Werkzeug für den eigenen Computer, mit GPU-Unterstützung.',
      modelTips: 'Bitte stellen Sie sicher, dass LM Studio läuft und das Modell geladen ist',
      baseUrlTips: 'LM Studio verwendet die Protokolle ws und wss',
    },
    llamacpp: {
      name: 'llama.cpp',
      desc: 'Eigener llama.cpp-Server mit OpenAI-API.',
      modelTips: 'Bitte stellen Sie sicher, dass der llama.cpp-Server läuft und das Modell geladen ist',
      baseUrlTips: 'Standardadresse: http://127.0.0.1:8080/v1',
    },
    vllm: {
      name: 'vLLM',
      desc: 'Eigener vLLM-Server mit OpenAI-kompatibler API.',
      modelTips: 'Bitte stellen Sie sicher, dass der vLLM-Server läuft und das Modell geladen ist',
      baseUrlTips: 'Standardadresse: http://127.0.0.1:8000/v1',
    },
    custom: {
      name: 'Eigener Dienst',
      desc: 'Eigene KI-Dienste',
      baseUrlTips: 'Unterstützt OpenAI-kompatible Anbieter (z. B. Doubao / Qwen / Yuanbao)',
    },
  },
  form: {
    name: 'Name',
    namePlaceholder: 'Name des Dienstes eingeben',
    serviceProvider: 'KI-Dienst',
    baseUrl: 'Basis-URL',
    baseUrlPlaceholder: 'Basis-URL des Dienstes eingeben',
    apiKey: 'API-Schlüssel',
    apiKeyPlaceholder: 'API-Schlüssel des Dienstes eingeben',
    model: 'Modell',
    modelPlaceholder: 'Modell des Dienstes eingeben',
    modelOptions: 'Verfügbare Modelle',
    keyIsStored: 'Gespeichert. Ein neuer Schlüssel ersetzt ihn.',
  },
}

/** The settings of the prompts that a chat offers. */
export const prompts: Translated<'settings'>['prompts'] = {
  title: 'KI-Prompts',
  desc: 'Quillmere bringt Prompts für häufige Aufgaben mit. Sie können sie ändern, löschen und eigene hinzufügen.',
  editPrompt: 'Prompt bearbeiten',
  addPrompt: 'Prompt hinzufügen',
  form: {
    name: 'Name',
    namePlaceholder: 'Name des Prompts eingeben',
    content: 'Inhalt',
    contentPlaceholder: 'Inhalt des Prompts eingeben',
    category: 'Kategorie',
    categoryPlaceholder: 'Kategorie des Prompts eingeben',
    categorySelectPlaceholder: 'Kategorie des Prompts wählen',
    isNewCategory: 'Neue Kategorie anlegen',
  },
}
