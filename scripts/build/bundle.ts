import type { Flavour } from '@shared/build-settings'
import { type BuildOptions, build } from 'esbuild'
import { ROOT } from '../setup/folders.mjs'
import { buildConstants } from './settings'

const COMMON: BuildOptions = { absWorkingDir: ROOT, bundle: true, logLevel: 'warning' }

/** Bundled CommonJS packages still call `require` for Node's own modules. */
const REQUIRE =
  "import { createRequire as __createRequire } from 'node:module'; const require = __createRequire(import.meta.url);"

/** What is loaded with `import()` becomes a file of its own beside the entry, and costs nothing until it is needed. */
export function bundleForNode(flavour: Flavour, options: BuildOptions) {
  return build({
    ...COMMON,
    platform: 'node',
    target: 'node20',
    charset: 'utf8',
    format: 'esm',
    splitting: true,
    banner: { js: REQUIRE },
    define: buildConstants(flavour, 'node'),
    ...options,
  })
}

export function bundleForPage(flavour: Flavour, options: BuildOptions) {
  return build({ ...COMMON, format: 'iife', minify: true, define: buildConstants(flavour, 'page'), ...options })
}
