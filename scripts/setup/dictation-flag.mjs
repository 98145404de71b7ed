import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

/** @param {unknown} value @returns {value is Record<string, unknown>} */
const isRecord = (value) => typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Dictation works on Linux only, so the application leaves it off until its configuration says otherwise. Whoever has
 * written down a choice keeps it, and the application itself deals with a damaged file.
 * @param {string} userData
 */
export function offerDictation(userData) {
  if (process.platform !== 'linux') return
  const path = join(userData, 'data', 'config.json')
  const config = readConfig(path)
  if (!isRecord(config)) return
  const features = isRecord(config.features) ? config.features : {}
  if ('dictation' in features) return
  mkdirSync(dirname(path), { recursive: true })
  const changed = { ...config, features: { ...features, dictation: true } }
  writeFileSync(`${path}.new`, `${JSON.stringify(changed, null, 2)}\n`, { mode: 0o600, flush: true })
  renameSync(`${path}.new`, path)
}

/** @param {string} path */
function readConfig(path) {
  try {
    return JSON.parse(readFileSync(path, 'utf8').replace(/^\uFEFF/, ''))
  } catch (error) {
    return error instanceof Error && 'code' in error && error.code === 'ENOENT' ? {} : undefined
  }
}
