import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statfsSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { adviceFor, stop } from './commands.mjs'
import { cacheFolder, ROOT } from './folders.mjs'
import { isInUse, untilClosed } from './open-copies.mjs'
import { runNpm, step } from './steps.mjs'
import { inTurn } from './turns.mjs'

const MODULES = join(ROOT, 'node_modules')
const PRESENT = join(MODULES, '.package-lock.json')
const PACKAGES_BYTES = 1_000_000_000
const SQLITE_ADDON = join(MODULES, 'better-sqlite3', 'build', 'Release', 'better_sqlite3.node')
const SQLITE_STAMP = `${SQLITE_ADDON}.for`

/** @typedef {{ version: string, optional?: boolean, os?: string[], cpu?: string[], libc?: string[] }} LockedPackage */

/**
 * @param {string} path
 * @returns {Record<string, LockedPackage>}
 */
const lockedPackages = (path) => (existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')).packages : {})

const wantedPackages = () => lockedPackages(join(ROOT, 'package-lock.json'))

function systemLibrary() {
  if (process.platform !== 'linux' || !process.report) return undefined
  process.report.excludeNetwork = true
  const { header } = /** @type {{ header: { glibcVersionRuntime?: string } }} */ (process.report.getReport())
  return header.glibcVersionRuntime ? 'glibc' : 'musl'
}

/**
 * The packages that have to be there, by path. The programs that a package brings for each system are all optional to
 * npm, which passes over one that it can't fetch; nothing works without those for this machine.
 */
export function neededPackages() {
  const library = systemLibrary()
  /** @param {LockedPackage} one */
  const isForThisMachine = ({ os, cpu, libc }) =>
    os?.includes(process.platform) && cpu?.includes(process.arch) && (!libc || libc.some((name) => name === library))
  return Object.entries(wantedPackages()).filter(([path, one]) => path && (!one.optional || isForThisMachine(one)))
}

/** On a full disk, npm goes on for minutes and then says that all went well. */
function ensureRoom() {
  const { bavail, bsize } = statfsSync(ROOT)
  const free = bavail * bsize
  if (free > PACKAGES_BYTES) return
  const [needed, left] = [PACKAGES_BYTES, free].map((bytes) => `${Math.floor(bytes / 1e6)} MB`)
  stop(`The disk has ${left} left, and the npm packages need ${needed}: ${ROOT}`)
}

export async function ensureNpmPackages() {
  const present = lockedPackages(PRESENT)
  const needed = neededPackages()
  const missing = () => needed.map(([path]) => path).filter((path) => !existsSync(join(ROOT, path, 'package.json')))
  const isWhole = missing().length === 0
  if (isWhole && needed.every(([path, { version }]) => present[path]?.version === version)) return
  const isFirst = Object.keys(present).length === 0
  if (isFirst) ensureRoom()
  else await untilClosed(() => isInUse(ROOT))
  // npm believes this list of its own more than the folders that it speaks of.
  if (!isWhole) rmSync(PRESENT, { force: true })
  // The user's own settings may leave packages out, or put them elsewhere.
  const kinds = ['--include=dev', '--include=optional', '--install-strategy=hoisted']
  // npm 10 would write the list of packages anew, in its own way, and git would then refuse the next update.
  const command = isFirst ? ['ci'] : ['install', '--no-save']
  const args = [...command, ...kinds, '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error']
  await step('Installing the npm packages', () => runNpm(args)).catch((error) => {
    const advice = adviceFor(error) ?? 'Check the network, then try again.'
    stop(`${error.message}\nThe npm packages could not be installed. ${advice}`)
  })
  const names = new Set(missing().map((path) => path.replace(/.*node_modules\//, '')))
  if (names.size > 0) {
    stop(`npm could not fetch ${[...names].join(', ')}. Check the network and the registry, then try again.`)
  }
}

/** The addon's version and all that it was compiled for. */
function sqliteName() {
  const version = wantedPackages()['node_modules/better-sqlite3']?.version
  return `${version}-abi${process.versions.modules}-${process.platform}-${process.arch}`
}

export const hasSqlite = () => existsSync(SQLITE_STAMP) && readFileSync(SQLITE_STAMP, 'utf8') === sqliteName()

/** SQLite is the one package that has to be compiled. That takes a minute or two, so the result is kept. */
export async function ensureSqlite() {
  // Of two at once, each would take away what the other has compiled.
  if (!hasSqlite()) await inTurn(SQLITE_ADDON, installSqlite)
}

async function installSqlite() {
  if (hasSqlite()) return
  const name = sqliteName()
  const kept = cacheFolder('better-sqlite3', `${name}.node`)
  if (existsSync(kept)) {
    copyWhole(kept, SQLITE_ADDON)
  } else {
    await step('Compiling SQLite', compileSqlite).catch((error) => {
      const advice = adviceFor(error) ?? 'It needs a C++ compiler, make and Python.'
      stop(`${error.message}\nSQLite could not be compiled. ${advice}`)
    })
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
  return runNpm(['rebuild', 'better-sqlite3', '--ignore-scripts=false', '--loglevel=error'], { env })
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
