/*
 * Builds the whisper runner's argument list, with fixed decoding settings and the GPU switched off
 * for the CPU provider.
 */
import type { BenchmarkProvider } from '@shared/benchmark/device-profile'

export function buildWhisperArgs(provider: BenchmarkProvider, modelPath: string, wavPath: string): string[] {
  const args = ['--model', modelPath, '--language', 'en', '--file', wavPath, '--print-progress']
  args.push('--best-of', '3', '--threads', '2')
  return provider === 'CPU' ? [...args, '--no-gpu'] : args
}
