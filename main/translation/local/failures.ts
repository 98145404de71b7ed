import { EngineFault, faultIn } from '@main/engines/failure-key'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'

export const OPUS_MT_MODEL_SWITCH_BLOCKED_ERROR = 'OPUS_MT_MODEL_SWITCH_BLOCKED'

const { errors, opusMT } = I18nKey.translation

/** A loaded model did not bring the translation to its end. The message is the engine's own. */
export class TranslationBrokenOff extends Error {
  constructor(cause: unknown) {
    super(tryGetErrorMessage(cause), { cause })
  }
}

/** The engine speaks to developers. This is what a person is told instead: a translation key. */
export function describeLocalFailure(thrown: unknown): string {
  const message = tryGetErrorMessage(thrown)
  if (message === OPUS_MT_MODEL_SWITCH_BLOCKED_ERROR) return opusMT.messages.switchBlockedBusy
  if (faultIn(message) === EngineFault.Memory) return I18nKey.error.memoryFull
  if (!(thrown instanceof TranslationBrokenOff)) return I18nKey.error.loadModelFailed
  return message.startsWith('翻译请求超时') ? errors.engineTimeout : errors.engineStopped
}
