import { readFile } from 'node:fs/promises'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import type { OperationCollector } from '@main/core/observe'
import type { BenchmarkActionResult } from '@shared/benchmark/runs'
import { getAssetsInfo } from './assets'

export interface ProbeInput {
  wavPath: string
  reference: string
  audioSec: number
}

/** Ends the operation without a fault of ours, and words the answer. */
export function refuse(
  operation: OperationCollector,
  error: string,
  details: { message?: string; context?: Record<string, unknown> } = {},
): BenchmarkActionResult<never> {
  operation.end({ status: 'cancel', message: error, ...details })
  return { ok: false, error }
}

/** Checks the recording. Answers the refusal when it is not the one that all figures stand on. */
export async function checkAssets(operation: OperationCollector) {
  const assets = await getAssetsInfo()
  if (!assets.exists) return { refusal: refuse(operation, 'Benchmark assets missing') }
  const { actualSha256, expectedSha256 } = assets
  if (!assets.isHashValid) {
    const context = { actualSha256, expectedSha256 }
    return { refusal: refuse(operation, 'Benchmark asset verification failed', { context }) }
  }
  return { assets }
}

export async function readProbeInput({
  wavPath,
  txtPath,
  sampleDurationSec,
}: {
  wavPath: string
  txtPath: string
  sampleDurationSec: number
}): Promise<ProbeInput> {
  const [reference, { duration }] = await Promise.all([readFile(txtPath, 'utf8'), ffmpegAction.getMediaInfo(wavPath)])
  return { wavPath, reference, audioSec: duration || sampleDurationSec }
}
