import { copyFileSync, existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { run, stop } from './commands.mjs'
import { cacheFolder, ROOT } from './folders.mjs'

const MODULES = join(ROOT, 'node_modules')
const SQLITE_ADDON = join(MODULES, 'better-sqlite3', 'build', 'Release', 'better_sqlite3.node')

/**
 * @param {string} path
 * @returns {Record<string, { version: string, optional?: boolean }>}
 */
const lockedPackages = (path) => (existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')).packages : {})

/**
 * @param {string} from
 * @param {string} to
 */
function copyWhole(from, to) {
  mkdirSync(dirname(to), { recursive: true })
  copyFileSync(from, `${to}.${process.pid}`)
  renameSync(`${to}.${process.pid}`, to)
}

/**
 * SQLite is the one package that has to be compiled. That takes a minute, so the result is kept.
 * @param {string | undefined} version
 */
function ensureSqliteAddon(version) {
  const name = `${version}-abi${process.versions.modules}-${process.platform}-${process.arch}`
  const stamp = `${SQLITE_ADDON}.for`
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === name) return

  const kept = cacheFolder('better-sqlite3', `${name}.node`)
  if (existsSync(kept)) {
    copyWhole(kept, SQLITE_ADDON)
  } else {
    console.log('Compiling SQLite, once for this computer…')
    // With the headers that came with Node.js, node-gyp need not download them.
    const prefix = dirname(dirname(process.execPath))
    const headers = existsSync(join(prefix, 'include', 'node', 'node.h')) ? { npm_config_nodedir: prefix } : {}
    if (!run('npm', ['rebuild', 'better-sqlite3', '--loglevel=error'], { JOBS: 'max', ...headers })) {
      stop('SQLite could not be compiled: it needs a C++ compiler, make and Python. The reason stands above.')
    }
    copyWhole(SQLITE_ADDON, kept)
  }
  writeFileSync(stamp, name)
}

export function ensureNpmPackages() {
  const wanted = lockedPackages(join(ROOT, 'package-lock.json'))
  const present = lockedPackages(join(MODULES, '.package-lock.json'))
  const isComplete = Object.entries(wanted).every(
    ([path, { version, optional }]) => !path || optional || present[path]?.version === version,
  )
  if (!isComplete) {
    console.log('Installing the npm packages…')
    const command = Object.keys(present).length > 0 ? 'install' : 'ci'
    if (!run('npm', [command, '--include=dev', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'])) {
      stop('The npm packages could not be installed. Check the network, then try again.')
    }
  }
  ensureSqliteAddon(wanted['node_modules/better-sqlite3']?.version)
}
