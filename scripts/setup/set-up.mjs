import { stop } from './commands.mjs'
import { ensureNpmPackages } from './npm-packages.mjs'
import { ensureSystemPackages } from './system-packages.mjs'

/** Installs what is missing. These files are plain JavaScript because they run before any package is there. */
export function setUp({ forTests = false } = {}) {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19)) {
    stop(`Quillmere needs Node.js 20.19 or later; this is ${process.version}.`)
  }
  ensureSystemPackages({ forTests })
  ensureNpmPackages()
}
