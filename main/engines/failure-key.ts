import { I18nKey } from '@shared/i18n/keys'
import { isDiskFull, tryGetErrorMessage } from '@shared/log/errors'
import { extractErrorMessage } from './whisper/runner-output'

/** What an engine failed for, where the user can do something about it. */
export enum EngineFault {
  Model = 'model',
  Room = 'room',
}

const KEYS: Record<EngineFault, string> = {
  [EngineFault.Model]: I18nKey.error.invalidModel,
  [EngineFault.Room]: I18nKey.error.diskFull,
}

/** The message is for the log. */
export class MissingModel extends Error {}

/** How an engine, which can only write text, says it. */
const NO_ROOM = /\b(ENOSPC|EDQUOT)\b|no space left on device/i
const NO_MODEL = /^model file/i

/** `log` is what the engine said about itself. */
export function faultOf(error: unknown, log = ''): EngineFault | undefined {
  const causes = [tryGetErrorMessage(error), extractErrorMessage(log)]
  if (isDiskFull(error) || causes.some((cause) => NO_ROOM.test(cause))) return EngineFault.Room
  if (error instanceof MissingModel || causes.some((cause) => NO_MODEL.test(cause))) return EngineFault.Model
  return undefined
}

/** The translation key of such a fault. */
export function keyOfFailure(error: unknown, log = ''): string | undefined {
  const fault = faultOf(error, log)
  return fault && KEYS[fault]
}
