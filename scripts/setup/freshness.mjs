import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { ROOT } from './folders.mjs'

const ALWAYS = ['package.json', 'package-lock.json', 'shared', 'scripts/build']

/** What each piece of a build is made from. */
const SOURCES = {
  main: ['main', 'platform', 'bridge', 'static'],
  renderer: ['renderer'],
  archives: ['programs', 'static'],
}

/** @typedef {keyof typeof SOURCES} Piece */

/** The variables that a build takes in. Others, such as the data folder, only count when the application runs. */
const BUILD_VARIABLE = /^QM_(\w+_URL|GA_\w+|CRASH_DSN|SERVER_SECRET)$/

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
  return createHash('sha256')
    .update(JSON.stringify([process.execPath, settings.sort(), files]))
    .digest('hex')
}

/**
 * @param {string} folder
 * @param {Piece} piece
 */
const stampOf = (folder, piece) => join(folder, `.${piece}.stamp`)

/**
 * @param {string} folder
 * @param {Piece} piece
 */
export function isFresh(folder, piece) {
  const stamp = stampOf(folder, piece)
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
  // Taken first, so that a file changed during the build is built again next time.
  const sources = fingerprint(piece)
  mkdirSync(folder, { recursive: true })
  rmSync(stampOf(folder, piece), { force: true })
  await build()
  writeFileSync(stampOf(folder, piece), sources)
}
