import { I18nKey } from '@shared/i18n/keys'
import { isDiskFull, tellsOfFullDisk, tryGetErrorMessage } from '@shared/log/errors'
import { WaitsFor } from '@shared/types/record-status'
import { extractErrorMessage } from './whisper/runner-output'

/** What an engine failed for, where the user can do something about it. */
export enum EngineFault {
  Model = 'model',
  Room = 'room',
  Memory = 'memory',
}

const KEYS: Record<EngineFault, string> = {
  [EngineFault.Model]: I18nKey.error.invalidModel,
  [EngineFault.Room]: I18nKey.error.diskFull,
  [EngineFault.Memory]: I18nKey.error.memoryFull,
}

/** The message is for the log. */
export class MissingModel extends Error {}

/** How an engine says that there is none, or that it is damaged. */
const NO_MODEL = /^model file/i
/** Linux ends a program that wants more memory than there is with this signal. One that we end ourselves is no failure. */
const NO_MEMORY = /\b(SIGKILL|OOM)\b|out.of.memory|bad_alloc|(failed to|cannot) allocate/i

/** `log` is what the engine said about itself. */
export function faultOf(error: unknown, log = ''): EngineFault | undefined {
  const causes = [tryGetErrorMessage(error), extractErrorMessage(log)]
  if (isDiskFull(error) || causes.some(tellsOfFullDisk)) return EngineFault.Room
  // The last line may only tell what could not be done without it.
  if ([...causes, log].some((text) => NO_MEMORY.test(text))) return EngineFault.Memory
  if (error instanceof MissingModel || causes.some((cause) => NO_MODEL.test(cause))) return EngineFault.Model
  return undefined
}

/** The translation key of such a fault. */
export function keyOfFailure(error: unknown, log = ''): string | undefined {
  const fault = faultOf(error, log)
  return fault && KEYS[fault]
}

/** A file for which there is too little memory needs another model, and no patience. */
const NEEDS: Partial<Record<EngineFault, WaitsFor>> = {
  [EngineFault.Room]: WaitsFor.Room,
  [EngineFault.Model]: WaitsFor.Model,
}

/** What has to be there before the same run can succeed. */
export function needOf(error: unknown): WaitsFor | undefined {
  const fault = faultOf(error)
  return fault && NEEDS[fault]
}
