import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { cacheFolder, ROOT } from './folders.mjs'
import { isInUse, untilClosed } from './open-copies.mjs'
import { describeOpenBlas } from './openblas.mjs'
import { describeProcessor } from './processor.mjs'

const ALWAYS = ['package.json', 'package-lock.json', 'shared', 'scripts/build']

/** What each piece of a build is made from. */
const SOURCES = {
  main: ['main', 'platform', 'bridge', 'static'],
  renderer: ['renderer'],
  archives: ['programs', 'platform/linux', 'platform/common', 'static'],
}

/** @typedef {keyof typeof SOURCES} Piece */

/** The variables that a build takes in. Others, such as the data folder, only count when the application runs. */
const BUILD_VARIABLE = /^QM_(\w+_URL|GA_\w+|CRASH_DSN|SERVER_SECRET|APP_ENV)$/

/**
 * @param {string} path
 * @returns {string}
 */
function describe(path) {
  const stats = statSync(path, { throwIfNoEntry: false })
  if (!stats?.isDirectory()) return `${path} ${stats?.size} ${stats?.mtimeMs}\n`
  const names = readdirSync(path).filter((name) => !/\.test\.tsx?$/.test(name))
  return names.map((name) => describe(join(path, name))).join('')
}

/** @param {Piece} piece */
function fingerprint(piece) {
  const settings = Object.entries(process.env).filter(([name]) => BUILD_VARIABLE.test(name))
  const files = [...ALWAYS, ...SOURCES[piece]].map((source) => describe(join(ROOT, source)))
  const machine = piece === 'archives' && [describeProcessor(), describeOpenBlas()]
  const facts = [process.execPath, settings.sort(), files, machine]
  return createHash('sha256').update(JSON.stringify(facts)).digest('hex')
}

/**
 * @param {string} folder
 * @param {Piece} piece
 */
const stampOf = (folder, piece) => join(folder, `.${piece}.stamp`)

/**
 * In a build whose speech engine went without OpenBLAS because there was no model to try it with.
 * @param {string} folder
 */
export const untriedMark = (folder) => join(folder, '.openblas-untried')

/** @param {string} folder */
const canTryNow = (folder) =>
  existsSync(untriedMark(folder)) && ['tiny.bin', 'base.bin'].some((name) => existsSync(cacheFolder('models', name)))

/**
 * @param {string} folder
 * @param {Piece} piece
 */
export function isFresh(folder, piece) {
  const stamp = stampOf(folder, piece)
  if (piece === 'archives' && canTryNow(folder)) return false
  return existsSync(stamp) && readFileSync(stamp, 'utf8') === fingerprint(piece)
}

/** @param {string} folder */
export const isBuildFresh = (folder) =>
  /** @type {Piece[]} */ (Object.keys(SOURCES)).every((piece) => isFresh(folder, piece))

/**
 * @param {string} folder
 * @param {Piece} piece
 * @param {() => Promise<unknown>} build
 */
export async function unlessFresh(folder, piece, build) {
  if (isFresh(folder, piece)) return
  await untilClosed(() => isInUse(folder))
  // Taken first, so that a file changed during the build is built again next time.
  const sources = fingerprint(piece)
  mkdirSync(folder, { recursive: true })
  rmSync(stampOf(folder, piece), { force: true })
  await build()
  writeFileSync(stampOf(folder, piece), sources)
}
