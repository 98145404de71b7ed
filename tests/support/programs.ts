import { type ChildProcess, spawn } from 'node:child_process'
import type { TestDisplay } from './desktop'
import type { SoundServer } from './sound-server'
import { waitFor } from './wait'

/** Other programs on a test's desktop, for a capture to film and to hear. */
export class Programs {
  private readonly children: ChildProcess[] = []
  private readonly titles = new Set<string>()

  constructor(
    private readonly display: TestDisplay,
    private readonly sound: SoundServer,
  ) {}

  get env() {
    return { ...process.env, ...this.display.env, ...this.sound.env } as Record<string, string>
  }

  /** A window in one colour. `run` starts a command as this program's child, and `pid` is the program's own. */
  async open(title: string, colour: string, place = '-left 0 -top 0') {
    const shell = this.start('sh')
    this.start('sh', '-c', `exec ffplay -v error -window_title ${title} ${place} -f lavfi color=${colour}:size=640x360`)
    this.titles.add(title)
    const window = await waitFor(title, () => this.display.findWindow(title))
    await this.display.run('xprop', '-id', window, '-f', '_NET_WM_PID', '32c', '-set', '_NET_WM_PID', shell.pid ?? 0)
    return {
      window,
      run: (command: string) => void shell.stdin?.write(`${command}\n`),
      /** Resolves when the file has been played to its end. */
      say: async (file: string) => {
        const marker = `said-${Math.random()}`
        const heard = new Promise<void>((resolve) => {
          const listen = (text: Buffer) => {
            if (!String(text).includes(marker)) return
            shell.stdout?.off('data', listen)
            resolve()
          }
          shell.stdout?.on('data', listen)
        })
        shell.stdin?.write(`paplay ${file}; echo ${marker}\n`)
        await heard
      },
    }
  }

  /** A window in which each dot changes all the time, so that a film of it soon fills a small disk. */
  openNoise(): Promise<string> {
    this.start('ffplay', '-v', 'error', '-window_title', 'Noise', '-f', 'lavfi', 'nullsrc=s=640x360,geq=random(1)*255')
    return waitFor('the noise', () => this.display.findWindow('Noise'))
  }

  /** A tone from nowhere in particular. Resolves when the sound server has it. */
  async hum(hertz: number, device?: string): Promise<void> {
    const streams = () => this.sound.pactl('list', 'short', 'sink-inputs')
    const before = (await streams()).length
    this.start('sh', '-c', `exec ${toneTo(hertz, device)}`)
    await waitFor('the tone', async () => (await streams()).length > before)
  }

  start(command: string, ...args: string[]): ChildProcess {
    // In a group of its own, so that `stop` reaches what a shell has started.
    const child = spawn(command, args, { env: this.env, stdio: ['pipe', 'pipe', 'ignore'], detached: true })
    this.children.push(child)
    return child
  }

  /** Resolves when the windows have gone, so that the next of their names can be told from them. */
  async stop(): Promise<void> {
    for (const { pid } of this.children.splice(0)) {
      try {
        if (pid) process.kill(-pid, 'SIGKILL')
      } catch {
        // It has ended already.
      }
    }
    for (const title of this.titles)
      await waitFor('the window to go', async () => !(await this.display.findWindow(title)))
    this.titles.clear()
  }
}

export const toneTo = (hertz: number, device = 'speakers') =>
  `env PULSE_SINK=${device} ffplay -nodisp -v error -f lavfi sine=frequency=${hertz}`
