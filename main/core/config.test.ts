/*
 * Loads the configuration module afresh under changed environment variables, and checks the home
 * path and the folder rights that loading it leaves behind.
 */
import { mkdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'

vi.mock('@platform', () => import('@platform/testing'))

test('a home folder is the same with a slash at its end', async () => {
  vi.stubEnv('HOME', '/home/ann/')
  // The module works out its paths once, at load, so a cached copy would ignore the new `HOME`.
  vi.resetModules()
  expect((await import('./config')).CONFIG.dirs.homeDir).toBe('/home/ann')
})

test.each([
  ['named', 0o755],
  ['usual', 0o700],
])(
  'in the %s place, a data folder that was made before the first start is closed to other accounts',
  async (place, rights) => {
    const folder = process.env.QM_APP_USER_DATA_DIR as string
    // An empty name counts as none, which selects the usual place and closes the outer folder too.
    vi.stubEnv('QM_APP_USER_DATA_DIR', place === 'named' ? join(folder, 'quillmere') : '')
    vi.stubEnv('XDG_CONFIG_HOME', join(folder, 'usual'))
    const userData = join(folder, place === 'named' ? 'quillmere' : 'usual/quillmere')
    mkdirSync(join(userData, 'data'), { mode: 0o755, recursive: true })
    vi.resetModules()
    await import('./config')
    expect(statSync(userData).mode & 0o777).toBe(rights)
    for (const name of ['data', 'recovery']) expect(statSync(join(userData, name)).mode & 0o077).toBe(0)
  },
)
