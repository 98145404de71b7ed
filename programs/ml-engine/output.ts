/*
 * Carries what the engine tells its parent process: messages on stdout, as JSON lines or packets,
 * and log lines on stderr, which keeps the two from mixing.
 */
import { encodeJsonPacket, MSG_TYPE_CONTROL } from '@shared/ml-engine/packets'
import type { Flags } from '../common/flags'
import { writeWhole } from '../common/write-whole'

export interface Message {
  type: string
  [member: string]: unknown
}

/**
 * JSON escapes line breaks inside strings, so the one at the end is the only one, and a reader can
 * split the stream by lines.
 */
export function send(message: Message): void {
  process.stdout.write(`${JSON.stringify(message)}\n`)
}

/** The voice enhancer answers in packets, not in lines. */
export function sendControl(message: Message): void {
  process.stdout.write(encodeJsonPacket(MSG_TYPE_CONTROL, message))
}

export function sendProgress(value: number, stage: string): void {
  send({ type: 'progress', value, stage })
}

/** The main process finds a line's level by its first word. */
export function log(level: 'INFO' | 'WARN' | 'ERROR', text: string): void {
  process.stderr.write(`${level} ${text}\n`)
}

export function reportUnread(flags: Flags, level: 'INFO' | 'WARN' = 'WARN'): void {
  const unread = flags.unread()
  if (unread.length > 0) log(level, `These options have no effect here: ${unread.join(' ')}`)
}

export function writeResult(path: string, result: object): void {
  writeWhole(path, [JSON.stringify(result)])
}
