import { dirname, join } from 'node:path'

/** A file in the bin folder; our own bundle lies one folder below it. */
export const installedPath = (...names: string[]) => join(dirname(process.argv[1] ?? ''), '..', ...names)

export function loadAddon<Addon>(path: string): Addon {
  const module = { exports: {} }
  process.dlopen(module, path)
  return module.exports as Addon
}
