/*
 * Starts the application for development. It is built without its pages, which a Vite server
 * provides instead, and learns that server's address from QM_RENDERER_URL. The script ends when
 * the application does.
 */
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { createServer } from 'vite'
import { buildApplication } from './build/application'
import { rendererConfig } from './build/renderer'
import { offerDictation } from './setup/dictation-flag.mjs'
import { seedFirstModel } from './setup/first-model'
import { userDataFolder } from './setup/folders.mjs'
import { ensureSqlite } from './setup/npm-packages.mjs'

// Development keeps a data folder of its own, so that nobody risks their notes.
process.env.QM_APP_USER_DATA_DIR ||= `${userDataFolder()}-dev`

const [folder] = await Promise.all([
  buildApplication('development', { withPages: false }),
  ensureSqlite(),
  seedFirstModel(),
])
offerDictation(userDataFolder())
const pages = await (await createServer(rendererConfig('development'))).listen()

const application = spawn(process.execPath, [join(folder, 'main', 'index.js'), ...process.argv.slice(2)], {
  stdio: 'inherit',
  env: { ...process.env, QM_RENDERER_URL: pages.resolvedUrls?.local[0] },
})
// With a handler in place, a signal no longer ends this script by itself, so it stays until the
// application has gone.
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => application.kill(signal))
// The code is null when a signal ended the application, which counts as a failure.
application.on('exit', (code) => process.exit(code ?? 1))
