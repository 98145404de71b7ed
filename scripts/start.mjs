import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { keepBrowserFresh } from './setup/browser.mjs'
import { runScript, stop } from './setup/commands.mjs'
import { offerDictation } from './setup/dictation-flag.mjs'
import { buildFolder, userDataFolder } from './setup/folders.mjs'
import { isBuildFresh } from './setup/freshness.mjs'
import { hasSqlite } from './setup/npm-packages.mjs'
import { isDataInUse, isInUse, untilClosed } from './setup/open-copies.mjs'
import { setUp } from './setup/set-up.mjs'

const hasDisplay = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY
if (!hasDisplay && !process.argv.includes('--headless')) {
  stop('There is no display here. To run without one: npm start -- --headless --remote-debugging-port=9222')
}

const build = buildFolder('release')
const isOpen = async () => (await isDataInUse(userDataFolder())) || (await isInUse(build))
const isLink = process.argv.some((argument) => argument.startsWith('quillmere:'))
// A link that was clicked is for the copy that is open, whatever its version.
if (!isLink || !(await isOpen())) {
  if (!isBuildFresh(build)) await untilClosed(isOpen)
  await setUp()
  const needsFirstModel =
    process.env.QM_SKIP_FIRST_MODEL !== '1' && !existsSync(join(userDataFolder(), 'data', '.first-model'))
  if (needsFirstModel || !hasSqlite() || !isBuildFresh(build)) {
    if (!runScript('build.ts', '--with-first-model')) stop('Quillmere could not be built. The reason stands above.')
  }
}

try {
  offerDictation(userDataFolder())
} catch {
  // Where nothing can be stored, the application itself says so, in its own window.
}

keepBrowserFresh()

// The application runs in this very process: signals reach it, and no parent is left to outlive it.
process.env.QM_QUIET ??= '1'
await import(pathToFileURL(join(build, 'main', 'index.js')).href)
