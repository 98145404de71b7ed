/*
 * Describes the form for an AI service as data: its values, its fields, and the conversions from a
 * stored record and back. valuesForNew or valuesOf fills the form, the callbacks in AiFormFields
 * derive visibility, duty and hints from the current values, and toService turns the result into
 * what is stored. Two rules run through all of it: a stored key is never loaded into the form but
 * only referred to, and the model comes either from the list or from a typed name.
 */
import { type FieldSchema, FieldType } from '@renderer/components/form/field-schema'
import { i18nT } from '@renderer/components/text/use-i18n'
import { isReadyToList } from '@renderer/services/ai/model-list'
import { AiServiceMapProvider } from '@renderer/services/ai/registry'
import type { AiServiceChanges, AiServiceRecord, NewAiService } from '@shared/ai/records'
import type { AiServiceDraft } from '@shared/ai/relay'
import { AI_SERVICE_KINDS } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { AiServiceType } from '@shared/types/enums'

const { form } = I18nKey.settings.aiService

/** Stands among the models for one that the user types. */
const AI_SERVICE_CUSTOM_MODEL = 'CUSTOM'

export interface AiServiceForm {
  service: AiServiceType
  name: string
  baseUrl: string
  /** Empty for a stored key that the user has not touched. */
  apiKey: string
  /**
   * Holds a model name or the marker for a typed one, in which case customModel has the real name.
   */
  model: string
  customModel: string
  /** The service that is edited. */
  savedId?: number
  /** Where the stored key belongs. It is asked for again when the address leads elsewhere. */
  keyOrigin?: string
}

/**
 * Reduces an address to scheme, host and port, so a changed path still counts as the same place.
 * The URL constructor throws on bad input, hence the test before it.
 */
function originOf(address: string): string | undefined {
  return URL.canParse(address.trim()) ? new URL(address.trim()).origin : undefined
}

const kindOf = ({ service }: AiServiceForm) => AI_SERVICE_KINDS[service]
/**
 * True only while the key field is empty and the address still has the origin that the key was
 * stored for. The test for undefined matters: without a stored key and with an unreadable address
 * both sides would be undefined and therefore equal.
 */
const usesStoredKey = ({ apiKey, keyOrigin, baseUrl }: AiServiceForm) =>
  !apiKey && keyOrigin !== undefined && keyOrigin === originOf(baseUrl)
/**
 * Custom kinds have no list to choose from, so their model is typed whatever the model field
 * holds.
 */
const typesModel = (values: AiServiceForm) => kindOf(values).isCustom || values.model === AI_SERVICE_CUSTOM_MODEL

/**
 * The draft carries either the id of the saved service, in place of its key, or the key as typed,
 * but not both.
 */
function draftOf(values: AiServiceForm): AiServiceDraft {
  const { service, baseUrl, savedId, apiKey } = values
  return usesStoredKey(values) ? { service, baseUrl, savedId } : { service, baseUrl, apiKey }
}

/** The built-in service is there without being added. */
export const AI_SERVICE_OPTIONS = Object.values(AiServiceType).filter((service) => service !== AiServiceType.Official)

const toOption = (model: string) => ({ value: model, label: model })

/** A form that has just been opened may be half empty without a word. */
async function listModels(values: AiServiceForm, isAsked: boolean) {
  const draft = draftOf(values)
  // Without enough to ask with, no request is made. The hint to fill in the form appears only when
  // the user asked for the list.
  if (!isReadyToList(draft)) return { listed: [], error: isAsked ? I18nKey.aiChat.failure.fillInFirst : undefined }
  try {
    // A provider without listModels gives an empty list, not an error.
    return { listed: (await AiServiceMapProvider[values.service].listModels?.(draft)) ?? [] }
  } catch (error) {
    return { listed: [], error: tryGetErrorMessage(error) || I18nKey.error.listModelFailed }
  }
}

const testId = (name: string) => ({ 'data-testid': `settings-ai-service-${name}-input` })

/** The fields that each kind of service needs. The kind itself was chosen before. */
export const AiFormFields: FieldSchema<AiServiceForm>[] = [
  {
    key: 'name',
    type: FieldType.Input,
    isMultiline: true,
    label: form.name,
    placeholder: form.namePlaceholder,
    max: 255,
    required: true,
    inputProps: testId('name'),
  },
  {
    key: 'baseUrl',
    type: FieldType.Input,
    isMultiline: true,
    label: form.baseUrl,
    placeholder: form.baseUrlPlaceholder,
    max: 1000,
    descBy: (values) => kindOf(values).baseUrlTips,
    hiddenBy: (values) => !kindOf(values).canConfigBaseUrl,
    requiredBy: (values) => kindOf(values).canConfigBaseUrl,
    inputProps: testId('base-url'),
  },
  {
    key: 'apiKey',
    type: FieldType.Input,
    isMultiline: true,
    label: form.apiKey,
    placeholder: form.apiKeyPlaceholder,
    max: 1000,
    descBy: (values) => (usesStoredKey(values) ? form.keyIsStored : undefined),
    hiddenBy: (values) => !kindOf(values).hasApiKey,
    requiredBy: (values) => kindOf(values).hasApiKey && !usesStoredKey(values),
    // Tells a user who changed the origin of a saved service why the key is wanted again. It stays
    // silent where no key was stored.
    warningBy: (values) =>
      !values.apiKey && values.keyOrigin !== undefined && !usesStoredKey(values)
        ? I18nKey.aiChat.failure.keyNeeded
        : undefined,
    inputProps: { type: 'password', ...testId('api-key') },
  },
  {
    key: 'model',
    type: FieldType.AutoComplete,
    isMultiline: true,
    label: form.modelOptions,
    descBy: (values) => kindOf(values).modelTips,
    hiddenBy: (values) => kindOf(values).isCustom,
    requiredBy: (values) => values.model !== AI_SERVICE_CUSTOM_MODEL,
    loadDataLabel: I18nKey.common.loadModel,
    // With a stored model "b" and a server that lists only "a", the choices are "b", "a" and the
    // entry for typing. If nothing is listed, the defaults of the kind take the place of "a". An
    // error is returned beside the choices, not instead of them.
    async dataBy(values, isAsked) {
      const { listed, error } = await listModels(values, isAsked)
      const { defaultModelOptions = [] } = kindOf(values)
      const offered = listed.length > 0 ? listed : defaultModelOptions
      // The stored model stays chosen, and a server that lists nothing keeps nobody from typing a name.
      const isKnown = !values.model || offered.some(({ value }) => value === values.model)
      const stored = isKnown || values.model === AI_SERVICE_CUSTOM_MODEL ? [] : [toOption(values.model)]
      const typed = { value: AI_SERVICE_CUSTOM_MODEL, label: `${i18nT(I18nKey.common.custom)}…` }
      return { data: [...stored, ...offered, typed], error }
    },
  },
  {
    key: 'customModel',
    type: FieldType.Input,
    isMultiline: true,
    label: form.model,
    placeholder: form.modelPlaceholder,
    max: 1000,
    hiddenBy: (values) => !typesModel(values),
    requiredBy: typesModel,
    inputProps: testId('custom-model'),
  },
]

/**
 * Neither savedId nor keyOrigin is set, so a kind that takes a key requires one to be typed.
 */
export function valuesForNew(service: AiServiceType): AiServiceForm {
  const { defaultBaseUrl = '', defaultModel = '' } = AI_SERVICE_KINDS[service]
  return { service, name: service, baseUrl: defaultBaseUrl, model: defaultModel, apiKey: '', customModel: '' }
}

/**
 * The key starts empty, and keyOrigin alone records that one is stored. For a custom kind the
 * model is copied to customModel, since that is the field shown and the one toService reads.
 */
export function valuesOf({ id, service, name, baseUrl, model, hasApiKey }: AiServiceRecord): AiServiceForm {
  const { isCustom } = AI_SERVICE_KINDS[service]
  return {
    service,
    name,
    baseUrl,
    apiKey: '',
    model,
    customModel: isCustom ? model : '',
    savedId: id,
    keyOrigin: hasApiKey ? originOf(baseUrl) : undefined,
  }
}

/** What is stored. An untouched key is not mentioned, so it stays. */
export function toService(values: AiServiceForm): NewAiService & AiServiceChanges {
  const { service, name, baseUrl, apiKey, model, customModel } = values
  // Leaves apiKey out altogether, rather than sending an empty one, when the stored key is kept or
  // the kind takes none.
  const key = usesStoredKey(values) || !kindOf(values).hasApiKey ? {} : { apiKey }
  return { service, name, baseUrl, model: typesModel(values) ? customModel : model, ...key }
}
