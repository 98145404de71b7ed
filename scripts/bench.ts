/*
 * Builds the application, then runs the benchmarks named on the command line, or all that the
 * folder holds, one after another.
 */
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { runScript, stop } from './setup/commands.mjs'
import { ROOT } from './setup/folders.mjs'

/**
 * `ai.bench.ts` gives "ai"; a helper such as `measure.ts` does not match and adds nothing.
 */
const all = readdirSync(join(ROOT, 'scripts', 'bench')).flatMap((file) => file.match(/^(.+)\.bench\.ts$/)?.[1] ?? [])
const chosen = process.argv.length > 2 ? process.argv.slice(2) : all
if (!chosen.every((name) => all.includes(name))) stop(`The benchmarks are: ${all.join(', ')}`)

if (!runScript('build.ts')) stop('Quillmere could not be built. The reason stands above.')
// A failed benchmark sets the exit code, but the others still run.
for (const name of chosen) {
  console.log(name)
  if (!runScript(join('bench', `${name}.bench.ts`))) process.exitCode = 1
}
