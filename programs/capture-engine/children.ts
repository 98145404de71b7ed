import { type ChildProcess, execFile, spawn } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'

const isInstalled = (program: string) =>
  (process.env.PATH ?? '').split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, program), constants.X_OK)
      return true
    } catch {
      return false
    }
  })

/** The helpers do not notice that this program was killed, but the system can be told to end them then. */
const GUARD = isInstalled('setpriv') ? ['setpriv', '--pdeathsig', 'KILL'] : []

const ownFfmpeg = fileURLToPath(new URL('../ffmpeg/ffmpeg', import.meta.url))
/** The application's own, where this program has been unpacked beside it. */
export const FFMPEG = existsSync(ownFfmpeg) ? ownFfmpeg : 'ffmpeg'

/** `pipes` lists what the child's file descriptors from 0 on are. */
export function startHelper(
  program: string,
  args: readonly string[],
  pipes: ('pipe' | 'ignore')[],
  env: Record<string, string> = {},
): ChildProcess {
  const [command = program, ...rest] = [...GUARD, program, ...args]
  const child = spawn(command, rest, { stdio: pipes, env: { ...process.env, ...env } })
  // A program that does not start also never says anything, which is what its owner notices.
  child.on('error', () => {})
  return child
}

/** Resolves with the exit code once the child has ended and its output has been read; at once if it never started. */
export function endOf(child: ChildProcess): Promise<number | null> {
  return new Promise((resolve) => child.once('close', resolve))
}

/** What a short helper prints. English words, and names in any language. */
export async function readHelper(program: string, ...args: string[]): Promise<string> {
  const env = { ...process.env, LC_ALL: 'C.UTF-8' }
  const { stdout } = await promisify(execFile)(program, args, { env, timeout: 5000, maxBuffer: 2 ** 24 })
  return stdout
}
