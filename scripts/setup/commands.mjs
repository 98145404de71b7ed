import { spawnSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join, resolve } from 'node:path'
import { ROOT } from './folders.mjs'

const isWindows = process.platform === 'win32'

/**
 * The path of the first of these programs that is installed. A name may also be a whole path.
 * @param {...string} names
 */
export function findProgram(...names) {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean)
  return names
    .flatMap((name) => folders.map((folder) => resolve(folder, isWindows ? `${name}.exe` : name)))
    .find((path) => {
      try {
        accessSync(path, constants.X_OK)
        return true
      } catch {
        return false
      }
    })
}

/**
 * Runs a program in the project's folder, with its output on our terminal. Answers whether it succeeded.
 * @param {string} program
 * @param {string[]} args
 * @param {Record<string, string | undefined>} [env]
 */
export function run(program, args, env) {
  // On Windows npm is a batch file, which only a shell can start.
  const shell = isWindows && program === 'npm'
  return spawnSync(program, args, { cwd: ROOT, stdio: 'inherit', shell, env: { ...process.env, ...env } }).status === 0
}

/** What npm was told of a company's network holds for our own downloads too. */
export function networkOfNpm() {
  const { env } = process
  return {
    HTTPS_PROXY: env.HTTPS_PROXY || env.https_proxy || env.npm_config_https_proxy || env.npm_config_proxy,
    NO_PROXY: env.NO_PROXY || env.no_proxy || env.npm_config_noproxy,
    NODE_EXTRA_CA_CERTS: env.NODE_EXTRA_CA_CERTS || env.npm_config_cafile,
  }
}

/**
 * Runs one of our TypeScript scripts.
 * @param {string} name
 * @param {...string} args
 */
export function runScript(name, ...args) {
  return run(process.execPath, ['--import', 'tsx', join(ROOT, 'scripts', name), ...args], networkOfNpm())
}

/**
 * @param {string} line What is needed to go on.
 * @returns {never}
 */
export function stop(line) {
  console.error(line)
  process.exit(1)
}

/** @param {unknown} error */
export const isForbidden = (error) => /\b(EACCES|EPERM|EROFS)\b/.test(String(error))

/**
 * What to do about a step that failed, where the reason can be told.
 * @param {unknown} error
 */
export function adviceFor(error) {
  const text = String(error)
  if (/\b(ENOSPC|EDQUOT)\b/.test(text)) return 'The disk is full. Make room, then try again.'
  if (isForbidden(error)) return 'This account may not write to the folder named above.'
  if (/npm error code E\w*(NOTFOUND|AGAIN|CONN|TIMEDOUT|TIMEOUT)/.test(text))
    return 'Check the network, then try again.'
  return undefined
}
