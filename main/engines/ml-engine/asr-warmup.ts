/*
 * Loads a speech model ahead of its use by running the engine's `asr-warmup` command in a child
 * process; for Qwen3Asr on macOS it then starts a realtime stream as well. A window's request goes
 * through warmupMlEngineAsrModel, which turns a failure into a result with `ok: false`, while
 * performAsrModelWarmup underneath rejects. The process start is handed to shareAsrWarmup, so that
 * requests for the same model can share one process.
 */
import { spawn } from 'node:child_process'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { OBS_LOGGER } from '@main/core/logger'
import { modelUse } from '@main/models/model-use'
import { DEFAULT_SHERPA_REALTIME_CONFIG } from '@shared/constants/live/scenes'
import { tryGetErrorMessage } from '@shared/log/errors'
import { getMlEngineAsrModelConfig, MlEngineAsrModel } from '@shared/models/ml-engine-models'
import type { ActionResult } from '@shared/types/ipc'
import { collectText, readMessages, toArguments } from './engine-process'
import { requireEngine } from './process-bridge'
import { getBinPath, getModelDir } from './runtime'
import { MlEngineStreamBridge } from './stream/stream-bridge'
import { buildRealtimeStreamBridgeOptions } from './stream/stream-options'
import { shareAsrWarmup } from './warmup-registry'

export interface AsrWarmupResult {
  ok: boolean
  stages: ('offline' | 'realtime-streaming')[]
  detail?: string
}

export const shouldWarmupRealtimeStreaming = (model: string, platform = CONFIG.platform) =>
  platform === 'darwin' && model === MlEngineAsrModel.Qwen3Asr

/** What a window asks for. A warm-up that failed says so in its result. */
export async function warmupAsrModel(model: MlEngineAsrModel): Promise<ActionResult<AsrWarmupResult>> {
  const modelLocation = configStore.getModelSaveLocation()
  const modelDir = getModelDir(String(model), modelLocation)
  return { type: 'success', value: await warmupMlEngineAsrModel({ model, modelDir, modelLocation }) }
}

/** Loads a model once ahead of its use, because the first load of a large one is slow. */
export async function warmupMlEngineAsrModel(request: {
  model: string
  modelDir: string
  modelLocation: string
}): Promise<AsrWarmupResult> {
  const { model, modelDir, modelLocation } = request
  const stages: AsrWarmupResult['stages'] = []
  const bridge = new MlEngineStreamBridge()
  // Taken before the first stage and released after the bridge has stopped, so that the hold spans
  // both stages.
  const releaseModel = modelUse.keep(model)
  try {
    await performAsrModelWarmup(model, modelDir)
    // A stage is listed once it has finished. When the stream fails after a good offline load, the
    // answer is `ok: false` with stages ['offline'].
    stages.push('offline')
    if (shouldWarmupRealtimeStreaming(model)) {
      const realtimeConfig = DEFAULT_SHERPA_REALTIME_CONFIG
      await bridge.start(buildRealtimeStreamBridgeOptions({ model, modelLocation, realtimeConfig }))
      stages.push('realtime-streaming')
    }
    return { ok: true, stages }
  } catch (error) {
    return { ok: false, stages, detail: tryGetErrorMessage(error) }
  } finally {
    // Also reached when the bridge was never started, because the offline stage threw or the model
    // has no streaming stage.
    await bridge.stop()
    releaseModel()
  }
}

export function performAsrModelWarmup(model: string, modelDir: string): Promise<void> {
  return shareAsrWarmup(model, () => spawnAsrWarmupProcess(model, modelDir))
}

async function spawnAsrWarmupProcess(model: string, modelDir: string): Promise<void> {
  // An unknown model fails here, before the engine is looked for or a process is started.
  const arch = getMlEngineAsrModelConfig(model)?.arch
  if (!arch) throw new Error(`Unknown ml-engine ASR model: ${model}`)
  requireEngine()
  OBS_LOGGER.info({
    event: 'asr-warmup.start',
    message: 'Starting ASR model warmup',
    context: { model, modelDir, arch },
  })
  const args = ['asr-warmup', ...toArguments({ 'model-arch': arch, 'model-dir': modelDir, backend: 'auto' })]
  const child = spawn(getBinPath(), args, { stdio: ['ignore', 'pipe', 'pipe'], windowsHide: true })
  const stderr = collectText(child.stderr)
  readMessages<{ type: string; stage?: string }>(child.stdout, ({ type, stage }) => {
    if (type === 'progress' && stage) OBS_LOGGER.info({ event: 'asr-warmup.progress', context: { model, stage } })
  })

  // `close` comes after the output streams have ended, so stderr() below is complete; with `exit`
  // its last lines could be lacking. A process ended by a signal gives the code null, and one that
  // cannot be started rejects.
  const code = await new Promise<number | null>((resolve, reject) =>
    child.on('close', resolve).on('error', reject),
  ).catch((error) => {
    const context = { model, error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ event: 'asr-warmup.error', message: 'ASR model warmup process error', context })
    throw error
  })
  if (code !== 0) {
    // The engine's own words come first. With nothing on stderr, code 3 gives "ASR model warmup
    // exited with code 3".
    const message = stderr() || `ASR model warmup ${code === null ? 'was terminated' : `exited with code ${code}`}`
    OBS_LOGGER.warn({ event: 'asr-warmup.failed', message, context: { model, stderr: stderr().slice(0, 500), code } })
    throw new Error(message)
  }
  OBS_LOGGER.info({ event: 'asr-warmup.complete', message: 'ASR model warmup completed', context: { model } })
}
