import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp } from 'node:fs/promises'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { CONFIG } from '@main/core/config'
import type { CaptureEventName, CaptureEvents } from '@shared/capture-engine/protocol'
import { stageCaptureEngine } from '../../scripts/build/programs/capture-engine'
import { stageFfmpeg } from '../../scripts/build/staging'
import { waitFor } from './wait'

/** Builds the program alone, and answers the path of its executable. */
export async function buildCaptureEngine(): Promise<string> {
  const folder = await mkdtemp(join(CONFIG.dirs.appDir, 'engine-'))
  await stageCaptureEngine({ flavour: 'release', folder })
  await stageFfmpeg({ folder })
  return join(folder, 'quillmere-capture-engine')
}

/** One run of the program, as the main process would start it. */
export function runCaptureEngine(executable: string, args: string[], env: Record<string, string>) {
  const child = spawn(executable, args, { env: { ...process.env, ...env }, stdio: 'pipe' })
  const events: { event: string; payload: Record<string, unknown> }[] = []
  const pcm: Buffer[] = []
  let text = ''
  child.stdout.on('data', (chunk) => pcm.push(chunk))
  createInterface(child.stderr).on('line', (line) => {
    text += `${line}\n`
    if (line.startsWith('{')) events.push(JSON.parse(line))
  })
  const find = <Name extends CaptureEventName>(name: Name, from = 0) =>
    events.slice(from).find(({ event }) => event === name)?.payload as CaptureEvents[Name] | undefined
  return {
    child,
    events,
    find,
    /** All samples until now: 16 kHz, one channel, 16 bits each. */
    heard: () => Buffer.concat(pcm),
    /** Resolves when the capture has gone on for so many seconds more. */
    hear: async (seconds: number) => {
      const count = () => pcm.reduce((sum, { length }) => sum + length, 0) / 32_000
      const end = count() + seconds
      await waitFor(`${seconds} s of sound\n${text}`, () => {
        if (child.exitCode !== null) throw new Error(`Ended early:\n${text}`)
        return count() >= end
      })
      return count()
    },
    tell: (command: string, uid?: string) => void child.stdin.write(`${JSON.stringify({ command, uid })}\n`),
    /** The event, or a failure with all that was said when the program ended without it. */
    until: <Name extends CaptureEventName>(name: Name, from = 0) =>
      waitFor(`${name}\n${text}`, () => {
        const found = find(name, from)
        if (!found && child.exitCode !== null) throw new Error(`Ended without ${name}:\n${text}`)
        return found
      }),
    end: async () => {
      if (child.exitCode === null) await once(child, 'close')
      return child.exitCode
    },
  }
}
