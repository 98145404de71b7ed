import { sep } from 'node:path'

/** What a program says by itself. The paths that it was given may hold any words, as a film about full disks does. */
export function ownWords(output: string, args: readonly string[]): string {
  return args.filter((arg) => arg.includes(sep)).reduce((words, path) => words.replaceAll(path, ''), output)
}
