import { OBS_LOGGER } from '@main/core/logger'

/** The warm-up processes that are running, by model. Others wait for them, so that no model is loaded twice at once. */
const activeWarmups = new Map<string, Promise<void>>()

/** @public */
export const isAsrWarmupRunning = (model: string) => activeWarmups.has(model)

/** Starts a warm-up unless the model has one already. Everyone who asks gets that one's outcome. */
export function shareAsrWarmup(model: string, start: () => Promise<void>): Promise<void> {
  const warmup = activeWarmups.get(model) ?? start().finally(() => activeWarmups.delete(model))
  activeWarmups.set(model, warmup)
  return warmup
}

/** Waits for one model's warm-up, or for all. Answers whether there was any; never fails. */
export async function waitForAsrWarmup(model?: string): Promise<boolean> {
  const awaited = [...activeWarmups].filter(([name]) => model === undefined || name === model)
  const message = `Waiting for warmup to complete${model === undefined ? '' : ' before transcription'}`
  for (const [name] of awaited) OBS_LOGGER.info({ event: 'asr-warmup.wait', message, context: { model: name } })
  await Promise.allSettled(awaited.map(([, warmup]) => warmup))
  return awaited.length > 0
}
