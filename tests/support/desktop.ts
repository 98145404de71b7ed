import { type ChildProcess, execFile, execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { chmodSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import type { Readable } from 'node:stream'
import { promisify } from 'node:util'
import { findBrowser } from '@platform/chromium/browser/command'
import { waitFor } from './wait'

/** Starts a server that prints one line, its address, when it is ready. */
async function startServer(command: string, args: string[]): Promise<[ChildProcess, string]> {
  const child = spawn(command, args, { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] })
  const [[line]] = await Promise.all([once(child.stdio[3] as Readable, 'data'), once(child, 'spawn')])
  return [child, String(line).trim()]
}

/** An X server of its own, with a window manager unless it is to be bare. */
export async function startDisplay({ isBare = false, size = '1440x900' } = {}) {
  const screen = ['-screen', '0', `${size}x24`]
  const [server, number] = await startServer('Xvfb', ['-displayfd', '3', ...screen, '-nolisten', 'tcp', '-noreset'])
  const env = { DISPLAY: `:${number}` }
  const run = async (command: string, ...args: (string | number)[]) =>
    (await promisify(execFile)(command, args.map(String), { env: { ...process.env, ...env } })).stdout.trim()

  // It ends with its display.
  const manager = isBare
    ? undefined
    : spawn('openbox', ['--sm-disable'], { env: { ...process.env, ...env }, stdio: 'ignore' })
  if (manager) {
    await waitFor('the window manager', async () => /#/.test(await run('xprop', '-root', '_NET_CLIENT_LIST')))
  }
  return {
    env,
    manager,
    /** Runs an X program, such as xdotool or xprop, and answers its output. */
    run,
    /** The id of the window that shows under this title, if one does. */
    findWindow: (title: string) => run('xdotool', 'search', '--onlyvisible', '--name', `^${title}$`).catch(() => ''),
    screenshot: (file: string) =>
      run('ffmpeg', '-y', '-f', 'x11grab', '-draw_mouse', 0, '-i', env.DISPLAY, '-frames:v', 1, file),
    /** Red, green and blue of one point. */
    colourAt(x: number, y: number): number[] {
      const source = ['-f', 'x11grab', '-draw_mouse', '0', '-i', env.DISPLAY, '-frames:v', '1']
      const picture = ['-vf', `crop=1:1:${x}:${y}`, '-f', 'rawvideo', '-pix_fmt', 'rgb24', '-']
      return [...execFileSync('ffmpeg', ['-v', 'error', ...source, ...picture])]
    },
    /** Moves as a hand does, not at one jump. */
    async drag([x, y]: [number, number], [dx, dy]: [number, number]): Promise<void> {
      await run('xdotool', 'mousemove', x, y)
      await run('xdotool', 'mousedown', 1)
      for (let step = 1; step <= 10; step++) {
        await run('xdotool', 'mousemove', Math.round(x + (dx * step) / 10), Math.round(y + (dy * step) / 10))
      }
      await run('xdotool', 'mouseup', 1)
    },
    stop: () => void server.kill(),
  }
}

export type TestDisplay = Awaited<ReturnType<typeof startDisplay>>

/** A D-Bus bus of its own, on which no service is ever started unasked. */
export async function startBus(folder: string) {
  const config = join(folder, 'bus.conf')
  const policy = '<allow send_destination="*"/><allow receive_sender="*"/><allow own="*"/>'
  writeFileSync(
    config,
    `<busconfig><listen>unix:tmpdir=/tmp</listen><policy context="default">${policy}</policy></busconfig>`,
  )
  const [daemon, address] = await startServer('dbus-daemon', [`--config-file=${config}`, '--print-address=3'])
  return { address, stop: () => void daemon.kill() }
}

/** A home folder, no buses, no sound server, and an `xdg-open` that only takes note: nothing reaches the developer's own desktop, or hears their microphone. */
export function createPrivateHome(home: string) {
  const programs = join(home, '.bin')
  const opener = join(programs, 'xdg-open')
  const record = join(home, '.opened')
  mkdirSync(programs, { recursive: true })
  writeFileSync(opener, `#!/bin/sh\nprintf '%s\\n' "$1" >> '${record}'\n`)
  chmodSync(opener, 0o755)
  return {
    programs,
    env: {
      HOME: home,
      // The set-up may have fetched it into the real one.
      QM_BROWSER: findBrowser(),
      PATH: `${programs}${delimiter}${process.env.PATH}`,
      XDG_CONFIG_HOME: join(home, '.config'),
      XDG_DATA_HOME: join(home, '.local', 'share'),
      PULSE_SERVER: `unix:${join(home, '.no-sound')}`,
      DBUS_SESSION_BUS_ADDRESS: `unix:path=${join(home, '.no-bus')}`,
      LANG: 'C',
      LC_ALL: '',
    },
    /** The links and paths that the desktop was asked to open. */
    opened: () => (existsSync(record) ? readFileSync(record, 'utf8').trimEnd().split('\n') : []),
  }
}
