import { createInterface } from 'node:readline'
import { tryGetErrorMessage } from '@shared/log/errors'
import { OpusMTType } from '@shared/translation/opus-mt'
import { parseRecord } from '@shared/utils/parse-record'
import type { Flags } from '../../common/flags'
import { log, reportUnread, send, sendProgress } from '../output'
import { loadTranslator } from '../translation/translator'

/** Answers lists of texts, one after another, until it is told to quit. */
export async function serveTranslation(flags: Flags): Promise<void> {
  const folder = flags.required('--model-dir')
  const type = flags.oneOf('--model-type', Object.values(OpusMTType)) ?? OpusMTType.Fp32
  reportUnread(flags)
  const translate = loadTranslator(folder, type, sendProgress)
  // The first run is the slow one, and shows a model of another kind.
  await translate(['Hello.'])
  sendProgress(1, 'ready')
  send({ type: 'ready' })

  for await (const line of createInterface({ input: process.stdin })) {
    const message = parseRecord(line)
    if (message?.type === 'quit') return
    if (message?.type !== 'translate' || !Array.isArray(message.texts)) {
      if (line.trim()) log('WARN', 'Unknown request')
      continue
    }
    const { id, texts } = message
    try {
      send({ type: 'result', id, texts: await translate(texts.map(String)) })
    } catch (error) {
      send({ type: 'error', id, message: tryGetErrorMessage(error) })
    }
  }
}
