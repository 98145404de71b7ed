/*
 * Asks the configured AI provider for parameter changes and returns them checked. buildRequest
 * combines engine background, guidelines, device, current values and allowed fields into one text.
 * The reply then passes through extractAssistantJsonPayload, which finds the JSON, and
 * normalizePatch, which applies the rules that the request described. askAssistant changes no
 * settings itself; it either returns a patch with at least one key or throws.
 */
import { AiServiceProvider } from '@renderer/services/ai/registry'
import { useDeviceStore } from '@renderer/store/devices.store'
import { answerText } from '@shared/ai/reasoning'
import { I18nKey } from '@shared/i18n/keys'
import { isRecord } from '@shared/utils/is-record'
import i18next from 'i18next'
import { type AssistantMode, describeRules, normalizePatch, type ParamPatch, rulesOf } from './patch-rules'

export interface AssistantInput {
  mode: AssistantMode
  description: string
  /** What the dialog holds now. */
  currentValues: object
  /** The scene that these values began as. */
  scene: string
  maxThreads: number
  /**
   * Missing or 0 is told to the model as 'unknown'.
   */
  audioDurationSec?: number
}

export interface AssistantResult {
  patch: ParamPatch
  /**
   * Keys that the model proposed but the rules do not know. They are for display only and are not
   * in the patch.
   */
  droppedKeys: string[]
  reason?: string
  /** A translation key. */
  providerName: string
}

/**
 * A request, not a guarantee: askAssistant also accepts a fenced reply, words around the JSON, and
 * a patch without its wrapper.
 */
const INSTRUCTIONS = `You are a transcription parameter assistant for an on-device desktop application.
Your task is to propose a conservative and practical patch of parameters.
Answer with strict JSON only: no markdown, no code fences, and no other text.
The answer is one object with exactly two keys: "patch" (an object) and "reason" (a text).
Use only the keys that the request allows.
"patch" must hold at least one field.
Prefer minimal and safe changes.
Avoid aggressive tuning.`

const BACKGROUND: Record<AssistantMode, string> = {
  whisper: `Engine background: whisper.cpp
It recognises whole media files offline, on the user's own computer.
The parameters control decoding, the detection of speech, segmentation and cost.
The usual aim is stable, readable segments at an acceptable speed.
A safe result is better than a risky fit to one recording.`,
  asr: `Engine background: sherpa-onnx
It is a lightweight local recogniser that first cuts a recording by the detection of speech.
The parameters control the timing of detection and segmentation, and the processor threads.
The usual aim is better segment boundaries, also in noisy speech.
A safe result is better than a risky fit to one recording.`,
}

const GUIDELINES = `Decision guidelines:
- Balance quality, robustness and speed, and avoid extreme values.
- Follow the user's goal first: robustness to noise, cleaner boundaries, speed or accuracy.
- Keep the patch minimal.
- Avoid settings that contradict each other.
- When unsure, choose conservative values and explain them briefly in "reason".
- Use the domain and the terms that the user mentions.`

const toJson = (value: unknown) => JSON.stringify(value, null, 2)

function describeDevice(): string {
  const { systemInfo } = useDeviceStore.getState()
  // JSON.stringify leaves out properties that are undefined, so deviceId is not sent to the
  // provider.
  return systemInfo ? toJson({ ...systemInfo, deviceId: undefined }) : 'unknown'
}

function buildRequest(input: AssistantInput): string {
  const { mode, description, currentValues, scene, maxThreads, audioDurationSec = 0 } = input
  // Blank lines separate the sections. The allowed fields are joined by single line breaks first,
  // so their heading and list stay one section.
  return [
    BACKGROUND[mode],
    GUIDELINES,
    'Task context:',
    `- Scene preset: ${scene}`,
    `- IMPORTANT: write "reason" in the user's language: ${i18next.resolvedLanguage || 'en'}`,
    `- Audio duration: ${audioDurationSec > 0 ? `${audioDurationSec.toFixed(1)} seconds` : 'unknown'}`,
    `- Device info: ${describeDevice()}`,
    `- Current params: ${toJson(currentValues)}`,
    `- User request/context: ${description.trim()}`,
    ['Allowed patch fields (with meaning and range):', ...describeRules(rulesOf(mode, maxThreads))].join('\n'),
    'Return patch only, not full params.',
  ].join('\n\n')
}

/**
 * Models wrap their JSON in fences and explanations, however clearly they are asked not to. Undefined when the reply
 * holds none.
 */
export function extractAssistantJsonPayload(reply: string): unknown {
  const text = reply
    .trim()
    .replace(/^```(?:json)?\s*/i, '')
    .replace(/\s*```$/, '')
    .trim()
  // The whole text is tried first, then the part from the first '{' to the last '}'. 'Here:
  // {"threads": 2} Good luck!' fails at first and succeeds on the second try. Two separate objects
  // in one reply fail both times, because the cut spans them and the words between.
  for (const candidate of [text, text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1)]) {
    try {
      return JSON.parse(candidate)
    } catch {
      // There are words around it, or it is no JSON at all.
    }
  }
  // Differs from a reply of plain null, which parses and is returned as null.
  return undefined
}

export async function askAssistant(input: AssistantInput): Promise<AssistantResult> {
  const { provider } = AiServiceProvider.shared
  // Both errors thrown here carry a translation key as their message, which the panel translates.
  if (!provider) throw new Error(I18nKey.error.accessAIFailed)
  const reply = await provider.simpleChat([
    { role: 'user', content: INSTRUCTIONS },
    { role: 'user', content: buildRequest(input) },
  ])
  const payload = extractAssistantJsonPayload(answerText(reply))
  // A bare `{"threads": 2}` is taken as the patch itself. This is unambiguous, since no rule is
  // called 'patch'. A 'reason' beside bare fields is then an unknown key and ends up in
  // droppedKeys.
  const isWrapped = isRecord(payload) && 'patch' in payload
  const proposal = isWrapped ? payload.patch : payload
  // The mode and thread limit must be those used in buildRequest, or the reply would be held to
  // other bounds than the model was given.
  const { patch, droppedKeys } = normalizePatch(rulesOf(input.mode, input.maxThreads), proposal)
  // Covers a reply without JSON as well as one in which no value was usable, since both leave the
  // patch empty.
  if (Object.keys(patch).length === 0) throw new Error(I18nKey.transcription.assistant.unusable)
  const reason = isWrapped && typeof payload.reason === 'string' ? payload.reason.trim() : undefined
  return { patch, droppedKeys, reason, providerName: provider.getServiceName() }
}
