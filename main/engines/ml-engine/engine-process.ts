import { type ChildProcess, type ChildProcessWithoutNullStreams, spawn } from 'node:child_process'
import { createInterface } from 'node:readline'
import type { Readable } from 'node:stream'
import { parseRecord } from '@shared/utils/parse-record'
import { getBinPath } from './runtime'

// biome-ignore lint/suspicious/noControlCharactersInRegex: these are terminal colour codes
const ANSI_SEQUENCE = /\x1b\[[0-?]*[ -/]*[@-~]/g
const LEVEL_WORD = /\b(info|warn|error|debug|trace)\b/i

export type EngineProcess = ChildProcessWithoutNullStreams
export type EngineOptions = Record<string, string | number | boolean | null | undefined>

/** True is a bare switch. False, nothing and the empty text are left out; 0 is a value. */
export function toArguments(options: EngineOptions): string[] {
  return Object.entries(options).flatMap(([name, value]) => {
    if (value === true) return [`--${name}`]
    return value || value === 0 ? [`--${name}`, String(value)] : []
  })
}

export function spawnEngine(args: string[]): EngineProcess {
  const child = spawn(getBinPath(), args, { windowsHide: true })
  // A write fails when the engine has gone, and its exit tells us that.
  child.stdin.on('error', () => {})
  return child
}

export const hasExited = (child: ChildProcess) =>
  child.pid === undefined || child.exitCode !== null || child.signalCode !== null

/** Completes when the child has gone; one that is still there after `killAfterMs` is killed. */
export function waitForExit(child: ChildProcess, killAfterMs: number): Promise<void> {
  if (hasExited(child)) return Promise.resolve()
  return new Promise((resolve) => {
    const timer = setTimeout(() => child.kill('SIGKILL'), killAfterMs)
    child.once('exit', () => {
      clearTimeout(timer)
      resolve()
    })
  })
}

/** Hands on each line that holds a JSON object. */
export function readMessages<Message>(stream: Readable, onMessage: (message: Message) => void): void {
  createInterface({ input: stream }).on('line', (line) => {
    const message = parseRecord(line)
    if (message) onMessage(message as Message)
  })
}

export type StderrLevel = 'info' | 'warn' | 'error'

/** Hands on each line that says something, without its colours. */
export function readTextLines(stream: Readable, onLine: (line: string) => void): void {
  createInterface({ input: stream }).on('line', (raw) => {
    const line = raw.replace(ANSI_SEQUENCE, '').trim()
    if (line) onLine(line)
  })
}

/** Hands on each line that is worth logging, by the first level word in it. */
export function readLogLines(stream: Readable, onLine: (level: StderrLevel, line: string) => void): void {
  readTextLines(stream, (line) => {
    const level = LEVEL_WORD.exec(line)?.[0].toLowerCase()
    if (level === 'info' || level === 'warn' || level === 'error') onLine(level, line)
  })
}

/** Answers a function that gives all that was written so far, trimmed. */
export function collectText(stream: Readable): () => string {
  let text = ''
  stream.setEncoding('utf8').on('data', (chunk) => {
    text += chunk
  })
  return () => text.trim()
}
