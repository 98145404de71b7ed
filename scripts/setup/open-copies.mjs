import { existsSync, readFileSync, realpathSync, statSync } from 'node:fs'
import { connect } from 'node:net'
import { join, sep } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { stop } from './commands.mjs'

const ANSWER_MS = 2000
/** Quitting takes a few seconds after the window has gone. */
const CLOSING_MS = 6000
const SOCKETS = /\/.+\/instance\.sock$|\/tmp\/quillmere-\d+\/\w+\.sock$/gm

/** Only Linux lists the copies that have other data folders. */
const listeningSockets = () =>
  process.platform === 'linux' ? (readFileSync('/proc/net/unix', 'utf8').match(SOCKETS) ?? []) : []

/**
 * Asks a running copy which file it runs from. Versions before don't say, nor does one that hangs: then it is empty.
 * @param {string} socket
 * @returns {Promise<string | undefined>} Nothing where no copy runs.
 */
function askCopy(socket) {
  return new Promise((resolve) => {
    /** @type {string | undefined} */
    let file
    const copy = connect(socket, () => {
      file = ''
      copy.end()
    })
    copy.setEncoding('utf8').setTimeout(ANSWER_MS, () => copy.destroy())
    copy.on('data', (text) => {
      file += String(text)
    })
    copy.on('error', () => {}).on('close', () => resolve(file))
  })
}

/** @param {string} userData */
export const isDataInUse = async (userData) => (await askCopy(join(userData, 'instance.sock'))) !== undefined

/** Those of other accounts could say anything, or nothing for ever. @param {string} socket */
function isOurs(socket) {
  try {
    return statSync(socket).uid === process.getuid?.()
  } catch {
    return false
  }
}

/**
 * Whether Quillmere runs from this folder. What it hasn't loaded yet, it still expects there.
 * @param {string} folder
 */
export async function isInUse(folder) {
  if (!existsSync(folder)) return false
  const inside = realpathSync(folder) + sep
  const files = await Promise.all([...new Set(listeningSockets())].filter(isOurs).map(askCopy))
  return files.some((file) => file?.startsWith(inside))
}

/**
 * Goes on once nothing is open, or not at all.
 * @param {() => Promise<boolean>} isOpen
 */
export async function untilClosed(isOpen) {
  for (const deadline = Date.now() + CLOSING_MS; await isOpen(); await sleep(200)) {
    if (Date.now() > deadline) stop('Quillmere is still open in its earlier version. Close it, then try again.')
  }
}
