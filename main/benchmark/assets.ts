import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { pathExists, sha256OfFile } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import type { BenchmarkAssetsInfo } from '@shared/benchmark/runs'
import { toCustomProtocolMediaUrl } from '@shared/utils/media-address'

const PERFORMANCE_BENCHMARK_ASSET = {
  folder: 'benchmarks/audio',
  audioFileName: 'audio.wav',
  transcriptFileName: 'audio.txt',
  sha256: '7dff10b4be5472076347d16d527e504c6252a44a484077e5bce8823c09214962',
  audioDurationSec: 34.536,
}

/** Reads the recording anew each time: figures of another recording would mean nothing. */
export async function getAssetsInfo(): Promise<BenchmarkAssetsInfo> {
  const { folder, audioFileName, transcriptFileName, sha256, audioDurationSec } = PERFORMANCE_BENCHMARK_ASSET
  const wavPath = join(CONFIG.dirs.staticResources, folder, audioFileName)
  const txtPath = join(CONFIG.dirs.staticResources, folder, transcriptFileName)
  const exists = (await Promise.all([wavPath, txtPath].map(pathExists))).every(Boolean)
  const actualSha256 = exists ? await sha256OfFile(wavPath) : null
  const isHashValid = actualSha256 === sha256
  OBS_LOGGER.info({
    event: 'performance_benchmark.assets_check',
    message: '[PerformanceBenchmarkAction] Benchmark assets checked',
    context: { wavPath, txtPath, exists, isHashValid },
  })
  return {
    wavPath,
    wavFileUrl: toCustomProtocolMediaUrl(wavPath),
    txtPath,
    exists,
    expectedSha256: sha256,
    actualSha256,
    isHashValid,
    sampleDurationSec: audioDurationSec,
  }
}
