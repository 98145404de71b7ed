import { createHash } from 'node:crypto'
import { OBS_LOGGER } from '@main/core/logger'
import type { AsrStage } from '@shared/asr/drop-rules'

interface AsrDrop {
  engine: 'whisper' | 'ml-engine'
  stage: AsrStage
  rawText: string
  dropRuleId: string
  removedControlTokens: boolean
  language?: string
  modelArch?: string
}

/** The text itself stays out of the log: the rule may have been wrong, and somebody really said it. */
export function logAsrSanitizationDrop({ rawText, dropRuleId, removedControlTokens, ...context }: AsrDrop): void {
  const textHash = createHash('sha256').update(rawText).digest('hex')
  OBS_LOGGER.info({
    event: 'asr-sanitizer.drop',
    message: 'ASR text dropped by sanitizer rule',
    context: { ...context, ruleId: dropRuleId },
    extra: { textHash, textLength: rawText.length, removedControlTokens },
  })
}
