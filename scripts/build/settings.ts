import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { type Flavour, readBuildSettings, SECRET_SETTINGS } from '@shared/build-settings'
import { version } from '../../package.json'
import { ROOT } from '../setup/folders.mjs'

/** Kept with the builds, not in the cache: a part that is built anew must still fit the programs built before. */
export function keptHandshake(): string {
  const path = join(ROOT, 'dist', 'engine-handshake')
  if (!existsSync(path)) {
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(`${path}.${process.pid}`, randomBytes(32).toString('hex'), { mode: 0o600 })
    renameSync(`${path}.${process.pid}`, path)
  }
  return readFileSync(path, 'utf8')
}

/** What a bundler puts in for `__QM_BUILD__`. */
export function buildConstants(flavour: Flavour, side: 'node' | 'page'): Record<string, string> {
  const settings = readBuildSettings(process.env, { flavour, version, engineHandshake: keptHandshake() })
  if (side === 'page') for (const secret of SECRET_SETTINGS) settings[secret] = ''
  return { __QM_BUILD__: JSON.stringify(settings) }
}
