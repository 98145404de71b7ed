import { type ChildProcess, execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { connect } from 'node:net'
import { delimiter, join } from 'node:path'
import { promisify } from 'node:util'
import { startBus } from './desktop'
import { waitFor } from './wait'

export type SoundServerKind = 'pulseaudio' | 'pipewire'

const PROGRAMS = { pulseaudio: ['pulseaudio'], pipewire: ['pipewire', 'wireplumber', 'pipewire-pulse', 'dbus-daemon'] }

/** False on a machine whose own sound server is the other one. */
export function hasSoundServer(kind: SoundServerKind): boolean {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return [...PROGRAMS[kind], 'pactl', 'paplay'].every((name) =>
    folders.some((folder) => existsSync(join(folder, name))),
  )
}

const nullSink = (name: string) => ['module-null-sink', `sink_name=${name}`, 'norewinds=1']
const microphone = (name: string, mouth: string, description: string) => [
  'module-remap-source',
  `master=${mouth}.monitor`,
  `source_name=${name}`,
  `source_properties=device.description=${description}`,
]

/** The loudspeakers, and two microphones with somebody's mouth before each. */
const DEVICES = [
  nullSink('speakers'),
  nullSink('mouth'),
  nullSink('mouth-2'),
  microphone('mic', 'mouth', 'Desk'),
  microphone('mic-2', 'mouth-2', 'Headset'),
]

const MOUTHS = { mic: 'mouth', 'mic-2': 'mouth-2', speakers: 'speakers' }

const answers = (socket: string) =>
  new Promise<boolean>((resolve) => {
    const connection = connect(socket, () => resolve(Boolean(connection.destroy())))
    connection.on('error', () => resolve(false))
  })

/** A sound server of its own, of a kind that this machine has, which touches neither the machine's devices nor the developer's server. */
export async function startSoundServer(
  kind: SoundServerKind = hasSoundServer('pulseaudio') ? 'pulseaudio' : 'pipewire',
) {
  // A socket's path must be short.
  const folder = mkdtempSync('/tmp/qm-sound-')
  const socket = join(folder, 'pulse', 'native')
  const env = { PULSE_SERVER: `unix:${socket}`, PULSE_COOKIE: '' }
  const own = { ...process.env, HOME: folder, XDG_RUNTIME_DIR: folder, XDG_CONFIG_HOME: folder, ...env }
  const children: ChildProcess[] = []
  const start = (program: string, args: string[] = [], more = {}) =>
    children.push(spawn(program, args, { env: { ...own, ...more }, stdio: 'ignore' }))
  const pactl = async (...args: string[]) => (await promisify(execFile)('pactl', args, { env: own })).stdout.trim()
  const stops: (() => void)[] = []

  const run = async () => {
    if (kind === 'pulseaudio') {
      mkdirSync(join(folder, 'pulse'), { recursive: true })
      const modules = [['module-native-protocol-unix', `socket=${socket}`, 'auth-anonymous=1'], ...DEVICES]
      const options = ['--daemonize=no', '--exit-idle-time=-1', '--use-pid-file=no', '--disable-shm=yes']
      start('pulseaudio', ['-n', ...options, ...modules.flatMap((module) => ['-L', module.join(' ')])])
    } else {
      const bus = await startBus(folder)
      stops.push(bus.stop)
      for (const program of PROGRAMS.pipewire.slice(0, 3)) {
        start(program, [], { DBUS_SESSION_BUS_ADDRESS: bus.address })
        // The others end when there is nobody yet whom they could reach.
        await waitFor('PipeWire', () => answers(join(folder, 'pipewire-0')))
      }
    }
    await waitFor('the sound server', () => pactl('info').catch(() => ''))
    if (kind === 'pipewire') for (const device of DEVICES) await pactl('load-module', ...device)
    await waitFor('the loudspeakers', async () => /\bspeakers\b/.test(await pactl('list', 'short', 'sinks')))
    // PipeWire takes no choice before its session manager is there.
    const choose = (kind: 'sink' | 'source', device: string) =>
      waitFor(`the choice of ${device}`, async () => {
        const answer = await pactl(`set-default-${kind}`, device).catch(() => undefined)
        return answer !== undefined
      })
    await choose('sink', 'speakers')
    await choose('source', 'mic')
  }
  await run()

  return {
    kind,
    folder,
    env,
    pactl,
    /** Plays a WAV file into a microphone or on the loudspeakers, and resolves when it has been heard. */
    speak: async (file: string, into: keyof typeof MOUTHS = 'mic') => {
      await promisify(execFile)('paplay', ['-d', MOUTHS[into], file], { env: own })
    },
    /** Kills the server, as a crash would. */
    crash: () => Promise.all(children.map((child) => child.exitCode ?? (child.kill('SIGKILL') && once(child, 'exit')))),
    /** Brings it back after a crash, with the same devices. */
    restart: run,
    stop: () => {
      for (const child of children) child.kill('SIGKILL')
      for (const stop of stops) stop()
      rmSync(folder, { recursive: true, force: true, maxRetries: 3 })
    },
  }
}

export type SoundServer = Awaited<ReturnType<typeof startSoundServer>>
