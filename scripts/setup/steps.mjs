import { spawn, spawnSync } from 'node:child_process'
import { isForbidden } from './commands.mjs'
import { cacheFolder, ROOT } from './folders.mjs'

/**
 * @typedef {object} Step
 * @property {string} name
 * @property {number} startedAt
 * @property {string} [progress] Such as "45%".
 */

const { stdout } = process
/** A terminal has one line that is drawn over and over. A log gets a new one now and then. */
const REDRAW_MS = stdout.isTTY ? 500 : 15_000
const OUTPUT_KEPT = 20_000
/** What ends us from outside: Ctrl+C, a closed terminal. */
const ENDINGS = ['SIGINT', 'SIGTERM', 'SIGHUP']

/** @type {Set<Step>} */
const running = new Set()
/** @type {NodeJS.Timeout | undefined} */
let clock

/** @param {Step} step */
const secondsOf = (step) => `${Math.round((performance.now() - step.startedAt) / 1000)} s`

function showRunning() {
  const line = [...running].map((step) => `${step.name}… ${step.progress ?? secondsOf(step)}`).join('   ')
  stdout.write(stdout.isTTY ? `\r\x1b[K${line.slice(0, stdout.columns - 1)}` : `${line}\n`)
}

/**
 * Prints a line that stays, above what is running.
 * @param {string} line
 */
export function say(line) {
  stdout.write(stdout.isTTY ? `\r\x1b[K${line}\n` : `${line}\n`)
  if (stdout.isTTY && running.size > 0) showRunning()
}

/**
 * Shows that a long piece of work is moving. Any number may run at the same time.
 * @template T
 * @param {string} name
 * @param {(report: (progress: string) => void) => Promise<T>} work
 * @returns {Promise<T>}
 */
export async function step(name, work) {
  /** @type {Step} */
  const step = { name, startedAt: performance.now() }
  running.add(step)
  clock ??= setInterval(showRunning, REDRAW_MS)
  if (stdout.isTTY) showRunning()
  else say(`${name}…`)
  try {
    const result = await work((progress) => {
      step.progress = progress || step.progress
    })
    running.delete(step)
    say(`${name}: done in ${secondsOf(step)}`)
    return result
  } finally {
    running.delete(step)
    if (running.size === 0) {
      clearInterval(clock)
      clock = undefined
    }
  }
}

/**
 * Runs a program that takes long. What it prints is seen only when it fails, as the error's message.
 * @param {string} program
 * @param {string[]} args
 * @param {{ cwd?: string, env?: NodeJS.ProcessEnv, onOutput?: (text: string) => void }} [options]
 * @returns {Promise<void>}
 */
export function runQuietly(program, args, { cwd = ROOT, env, onOutput } = {}) {
  return new Promise((resolve, reject) => {
    // On Windows npm is a batch file, which only a shell can start.
    const shell = process.platform === 'win32' && program === 'npm'
    // `kill -9` leaves us no time to end it. Linux can be told to, but not with the setpriv of BusyBox.
    const guard = ['--pdeathsig', 'KILL']
    const canGuard = spawnSync('setpriv', [...guard, 'true']).status === 0
    const [command = program, ...rest] = [...(canGuard ? ['setpriv', ...guard] : []), program, ...args]
    const child = spawn(command, rest, {
      cwd,
      shell,
      env: { ...process.env, ...env },
      stdio: ['ignore', 'pipe', 'pipe'],
    })
    let output = ''
    for (const stream of [child.stdout, child.stderr]) {
      stream.setEncoding('utf8').on('data', (/** @type {string} */ text) => {
        output = (output + text).slice(-OUTPUT_KEPT)
        onOutput?.(text)
      })
    }
    // After a first signal npm works on for minutes, and takes away what the next start installs.
    const end = () => child.kill('SIGKILL')
    const leave = () => process.exit(130)
    process.once('exit', end)
    for (const signal of ENDINGS) process.once(signal, leave)
    child.on('error', reject).on('close', (code) => {
      process.off('exit', end)
      for (const signal of ENDINGS) process.off(signal, leave)
      if (code === 0) resolve()
      else reject(new Error(output.trim() || `${program} ended with ${code}`))
    })
  })
}

/**
 * Runs npm. Its cache may belong to the company, or to root after a "sudo npm", and then it gets one of our own.
 * @param {string[]} args
 * @param {Parameters<typeof runQuietly>[2]} [options]
 */
export function runNpm(args, options) {
  return runQuietly('npm', args, options).catch((error) => {
    const ownCache = cacheFolder('npm')
    if (!isForbidden(error) || process.env.npm_config_cache === ownCache) throw error
    process.env.npm_config_cache = ownCache
    return runQuietly('npm', args, options)
  })
}
