import type { Flags } from '../../common/flags'
import { clamp, count, type Warn } from '../../common/number-flags'
import type { ModelOptions } from '../library/model'
import type { LiveDecodeParams } from './live-decoder'

/** Those of `readDecodeFlags` that take no value. */
export const DECODE_SWITCHES = [
  ...['--flash-attn', '--no-flash-attn', '--no-gpu'],
  ...['--lines-only', '--suppress-nst', '--translate'],
]

const MAX_THREADS_UNASKED = 4

/** What every live runner is told about its model. */
export function readDecodeFlags(
  flags: Flags,
  warn: Warn,
  cores: number,
): { model: ModelOptions; decode: LiveDecodeParams } {
  // Sound comes in all the time, and a decode whose threads must share their cores takes several times as long.
  const threads = count(flags, '--threads', cores, warn) ?? clamp(cores - 1, 1, MAX_THREADS_UNASKED)
  return {
    model: {
      path: flags.required('--model'),
      useGpu: !flags.has('--no-gpu'),
      flashAttention: flags.has('--flash-attn') || !flags.has('--no-flash-attn'),
    },
    decode: {
      language: flags.text('--language') || 'auto',
      translate: flags.has('--translate'),
      suppress_nst: flags.has('--suppress-nst'),
      n_threads: threads,
    },
  }
}
