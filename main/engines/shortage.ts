import { lastChangeOf } from '@main/converter/cache/sound-copies'
import { CONFIG } from '@main/core/config'
import { freeBytes } from '@main/core/free-space'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { WaitsFor } from '@shared/types/record-status'
import { resolveFileTranscribeEngine, type TranscribeParams } from '@shared/types/whisper'
import { getModelDir } from './ml-engine/runtime'
import { whisperModelPath } from './whisper/run-args'

// Without room or its model, a run fails, and so would the next one. Another try pays once there is more than there was
// then: a model may be there, and damaged.

/** A disk that has gained less would soon be full again. */
const WORTHWHILE_BYTES = 100 * 2 ** 20

/** A folder on a full disk, or the place of a model. */
export interface Shortage {
  of: WaitsFor.Room | WaitsFor.Model
  path: string
}

/** By path, how much is worth another try. After a start, nobody knows, and anything is. */
const enough = new Map<string, Promise<number>>()

/** Free bytes, or the time at which the model came; 0 without one. */
const amountOf = ({ of, path }: Shortage) => (of === WaitsFor.Room ? freeBytes(path) : lastChangeOf(path))

export function noteShortage(shortage: Shortage): void {
  const more = shortage.of === WaitsFor.Room ? WORTHWHILE_BYTES : 1
  enough.set(
    shortage.path,
    amountOf(shortage).then((amount) => amount + more),
  )
}

export async function isShortageOver(shortage: Shortage): Promise<boolean> {
  const wanted = (await enough.get(shortage.path)) ?? 1
  return (await amountOf(shortage)) >= wanted
}

/** Of what a transcription with these parameters waits for; nothing for what only its own file lacks. */
export function shortageOf(of: WaitsFor | null | undefined, params: TranscribeParams): Shortage | undefined {
  if (of === WaitsFor.Room) return { of, path: CONFIG.dirs.appDir }
  return of === WaitsFor.Model ? { of, path: modelPathOf(params) } : undefined
}

/** Where the model of these parameters lies, or would lie. Fails when they name none. */
export function modelPathOf(asked: TranscribeParams): string {
  const params = normalizeFileEngineParamsForStorage(asked)
  const isWhisper = resolveFileTranscribeEngine(params) === 'whisper'
  return isWhisper ? whisperModelPath(params.model) : getModelDir(String(params.model))
}
