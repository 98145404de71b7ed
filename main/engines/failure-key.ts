import { ownWords } from '@main/core/own-words'
import { I18nKey } from '@shared/i18n/keys'
import { isDiskFull, tellsOfFullDisk } from '@shared/log/errors'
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
export class EngineFailure extends Error {
  constructor(
    message: string,
    readonly fault?: EngineFault,
  ) {
    super(message)
  }
}

export class MissingModel extends EngineFailure {
  constructor(message: string) {
    super(message, EngineFault.Model)
  }
}

/** How an engine says that there is none, or that it is damaged. */
const NO_MODEL = /^model file/i
const NO_MEMORY = /\bOOM\b|out.of.memory|insufficient memory|bad_alloc|(failed to|cannot) allocate|allocation failed/i

/** What an engine that was started with `args` tells of its failure by its last words and its log. */
export function faultIn(lastWords: string, log = '', args: readonly string[] = []): EngineFault | undefined {
  const [words, diagnostics] = [ownWords(lastWords, args), ownWords(log, args)]
  const causes = [words, extractErrorMessage(diagnostics)]
  if (causes.some(tellsOfFullDisk)) return EngineFault.Room
  // The last line may only tell what could not be done without it.
  if (NO_MEMORY.test(words) || NO_MEMORY.test(diagnostics)) return EngineFault.Memory
  return causes.some((cause) => NO_MODEL.test(cause)) ? EngineFault.Model : undefined
}

export function faultOf(error: unknown): EngineFault | undefined {
  if (error instanceof EngineFailure) return error.fault
  return isDiskFull(error) ? EngineFault.Room : undefined
}

/** The translation key of such a fault. */
export const keyOfFault = (fault: EngineFault | undefined) => fault && KEYS[fault]
export const keyOfFailure = (error: unknown) => keyOfFault(faultOf(error))

/** A file for which there is too little memory needs another model, and no patience. */
const WAITS_FOR: Partial<Record<EngineFault, WaitsFor>> = {
  [EngineFault.Room]: WaitsFor.Room,
  [EngineFault.Model]: WaitsFor.Model,
}

/** What has to be there before the same run can succeed. */
export function waitsForOf(error: unknown): WaitsFor | undefined {
  const fault = faultOf(error)
  return fault && WAITS_FOR[fault]
}
