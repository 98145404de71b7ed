import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { ensureBrowser } from './browser.mjs'
import { stop } from './commands.mjs'
import { ROOT } from './folders.mjs'
import { ensureNpmPackages } from './npm-packages.mjs'
import { ensureSystemPackages } from './system-packages.mjs'
import { inTurn } from './turns.mjs'

function ensureNodeVersion() {
  const { engines } = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8'))
  const needed = engines.node.replace('>=', '')
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
  const [neededMajor, neededMinor] = needed.split('.').map(Number)
  if (major > neededMajor || (major === neededMajor && minor >= neededMinor)) return
  stop(`Quillmere needs Node.js ${needed} or later; this is ${process.version}. A newer one: https://nodejs.org`)
}

/**
 * To Vite, which builds the pages and runs the tests, "#" and "?" end a path. Only for the tests "%" is a sign as well.
 * In the paths of our imports, "*" stands for any name.
 * @param {boolean} forTests
 */
function ensureFolderName(forTests) {
  const [sign] = ROOT.match(forTests ? /[#?*%]/ : /[#?*]/) ?? []
  const work = forTests ? 'tested' : 'built'
  if (sign) stop(`Quillmere can't be ${work} in a folder with a "${sign}" in its path. Rename or move it: ${ROOT}`)
}

/**
 * Installs what is missing. These files are plain JavaScript because they run before any package is there. What has to
 * be compiled is left to the build, which does it all at the same time.
 */
export async function setUp({ forTests = false, forBenchmarks = false } = {}) {
  ensureNodeVersion()
  ensureFolderName(forTests)
  // Of two at once, each would take away the packages that the other has installed.
  await inTurn(ROOT, async () => {
    ensureSystemPackages({ forTests, forBenchmarks })
    await ensureNpmPackages()
    ensureBrowser()
  })
}
