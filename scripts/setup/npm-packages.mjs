import { copyFileSync, existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { stop } from './commands.mjs'
import { cacheFolder, ROOT } from './folders.mjs'
import { runQuietly, step } from './steps.mjs'

const MODULES = join(ROOT, 'node_modules')
const PRESENT = join(MODULES, '.package-lock.json')
const SQLITE_ADDON = join(MODULES, 'better-sqlite3', 'build', 'Release', 'better_sqlite3.node')
const SQLITE_STAMP = `${SQLITE_ADDON}.for`

/**
 * @param {string} path
 * @returns {Record<string, { version: string, optional?: boolean }>}
 */
const lockedPackages = (path) => (existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')).packages : {})

const wantedPackages = () => lockedPackages(join(ROOT, 'package-lock.json'))

export async function ensureNpmPackages() {
  const present = lockedPackages(PRESENT)
  const needed = Object.entries(wantedPackages()).filter(([path, { optional }]) => path && !optional)
  const isWhole = needed.every(([path]) => existsSync(join(ROOT, path)))
  if (isWhole && needed.every(([path, { version }]) => present[path]?.version === version)) return
  // npm believes this list of its own more than the folders that it speaks of.
  if (!isWhole) rmSync(PRESENT, { force: true })
  const command = Object.keys(present).length > 0 ? 'install' : 'ci'
  const args = [command, '--include=dev', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error']
  await step('Installing the npm packages', () => runQuietly('npm', args)).catch((error) =>
    stop(`${error.message}\nThe npm packages could not be installed. Check the network, then try again.`),
  )
}

/** The addon's version and all that it was compiled for. */
function sqliteName() {
  const version = wantedPackages()['node_modules/better-sqlite3']?.version
  return `${version}-abi${process.versions.modules}-${process.platform}-${process.arch}`
}

export const hasSqlite = () => existsSync(SQLITE_STAMP) && readFileSync(SQLITE_STAMP, 'utf8') === sqliteName()

/** SQLite is the one package that has to be compiled. That takes a minute or two, so the result is kept. */
export async function ensureSqlite() {
  if (hasSqlite()) return
  const name = sqliteName()
  const kept = cacheFolder('better-sqlite3', `${name}.node`)
  if (existsSync(kept)) {
    copyWhole(kept, SQLITE_ADDON)
  } else {
    await step('Compiling SQLite', compileSqlite).catch((error) =>
      stop(`${error.message}\nSQLite could not be compiled: it needs a C++ compiler, make and Python.`),
    )
    copyWhole(SQLITE_ADDON, kept)
  }
  writeFileSync(SQLITE_STAMP, name)
}

function compileSqlite() {
  // With the headers that came with Node.js, node-gyp need not download them.
  const prefix = dirname(dirname(process.execPath))
  const headers = existsSync(join(prefix, 'include', 'node', 'node.h')) ? { npm_config_nodedir: prefix } : {}
  // The package's own -O3 takes half as long again, and makes no query faster.
  const env = { JOBS: 'max', CFLAGS: `${process.env.CFLAGS ?? ''} -O2`, ...headers }
  return runQuietly('npm', ['rebuild', 'better-sqlite3', '--loglevel=error'], { env })
}

/**
 * @param {string} from
 * @param {string} to
 */
function copyWhole(from, to) {
  mkdirSync(dirname(to), { recursive: true })
  copyFileSync(from, `${to}.${process.pid}`)
  renameSync(`${to}.${process.pid}`, to)
}
