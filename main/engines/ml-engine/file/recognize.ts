import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { asidePath } from '@main/core/files'
import { WhisperLanguage } from '@shared/types/enums'
import type { Segment } from '@shared/types/segment'
import { cleanMlEngineText } from '../../clean-text'
import type { HalfHeard } from '../../half-heard'
import { type AsrRunOptions, type AsrSegment, asrBridge } from './asr-bridge'
import type { RunPlan } from './run-plan'

/** Voice detection fills the progress bar up to here, recognition the rest. */
export const VAD_PERCENT = 10

export const percentOfRecognition = (fraction: number) => VAD_PERCENT + fraction * (100 - VAD_PERCENT)

export async function recognize(
  { engine, vad }: RunPlan,
  {
    heard,
    ...run
  }: Pick<AsrRunOptions, 'inputPath' | 'vadFilePath' | 'signal' | 'onProgress' | 'onNotice' | 'onSegment'> & {
    heard?: HalfHeard
  },
): Promise<AsrSegment[]> {
  // Its name stands on a command line, which every account can read: the folder must be ours alone.
  const outputPath = asidePath(join(CONFIG.whisperCpp.outputJsonDir, 'recognized.json'))
  await mkdir(CONFIG.whisperCpp.outputJsonDir, { recursive: true })
  try {
    return (
      await asrBridge.run({ ...engine, ...vad, ...run, offsetMs: heard && Math.round(heard.from * 10), outputPath })
    ).segments
  } finally {
    await rm(outputPath, { force: true }).catch(() => {})
  }
}

/** Leaves out the segments of which cleaning leaves nothing. */
export function toSegments(recognized: AsrSegment[], { engine }: RunPlan): Segment[] {
  return recognized
    .map((segment) => ({
      text: cleanMlEngineText(segment.text ?? '', 'final', engine.modelArch),
      start: segment.start_ms / 10,
      stop: segment.end_ms / 10,
    }))
    .filter(({ text }) => text)
}

/** The language of most segments; among equals, the one that was heard first. */
export function detectLanguage(recognized: Pick<AsrSegment, 'lang'>[]): WhisperLanguage | undefined {
  const counts = new Map<string, number>()
  for (const { lang } of recognized) if (lang) counts.set(lang, (counts.get(lang) ?? 0) + 1)
  const [winner] = [...counts].sort(([, first], [, second]) => second - first)
  return Object.values(WhisperLanguage).find((language) => language === winner?.[0])
}
