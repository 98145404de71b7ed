import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { runScript, stop } from './setup/commands.mjs'
import { buildFolder, userDataFolder } from './setup/folders.mjs'
import { isBuildFresh } from './setup/freshness.mjs'
import { setUp } from './setup/set-up.mjs'

const hasDisplay = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY
if (!hasDisplay && !process.argv.includes('--headless')) {
  stop('There is no display here. To run without one: npm start -- --headless --remote-debugging-port=9222')
}

setUp()

const build = buildFolder('release')
if (!isBuildFresh(build) && !runScript('build.ts')) stop('Quillmere could not be built. The reason stands above.')

const hadFirstModel = existsSync(join(userDataFolder(), 'data', '.first-model'))
if (!hadFirstModel && process.env.QM_SKIP_FIRST_MODEL !== '1') runScript('seed-model.ts')

// The application runs in this very process: signals reach it, and no parent is left to outlive it.
await import(pathToFileURL(join(build, 'main', 'index.js')).href)
