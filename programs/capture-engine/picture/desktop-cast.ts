import { endOf, readHelper, startHelper } from '../children'
import { even, Pictures } from './pictures'
import type { Size } from './surface'

const LAUNCHER = 'gst-launch-1.0'

async function readSize(node: number): Promise<Size> {
  const text = await readHelper(LAUNCHER, '-v', 'pipewiresrc', `path=${node}`, 'num-buffers=1', '!', 'fakesink')
  const side = (name: string) => Number(new RegExp(`${name}=\\(int\\)(\\d+)`).exec(text)?.[1] ?? 0)
  return { width: side('width'), height: side('height') }
}

/** What a Wayland desktop shows of the window or screen that its user has chosen, as a stream of PipeWire. */
export class DesktopCast extends Pictures {
  private readonly child
  readonly ended: Promise<unknown>

  static async create(node: number, frameRate: number): Promise<DesktopCast> {
    return new DesktopCast(node, await readSize(node), frameRate)
  }

  private constructor(node: number, { width, height }: Size, frameRate: number) {
    const size = { width: even(width), height: even(height) }
    super(size, frameRate)
    const steps = [
      ['pipewiresrc', `path=${node}`],
      ['videorate', 'drop-only=true', `max-rate=${frameRate}`],
      ['videocrop', `right=${width % 2}`, `bottom=${height % 2}`],
      ['videoconvert'],
      // A window that gets another size stays whole.
      ['videoscale', 'add-borders=true'],
      [`video/x-raw,format=I420,colorimetry=bt709,width=${size.width},height=${size.height}`],
      ['fdsink', 'fd=1', 'sync=false'],
    ]
    const pipeline = steps.flatMap((step, index) => (index > 0 ? ['!', ...step] : step))
    this.child = startHelper(LAUNCHER, ['-q', ...pipeline], ['ignore', 'pipe', 'ignore'])
    this.collectFrom(this.child.stdout)
    this.ended = endOf(this.child)
  }

  stop(): void {
    this.child.kill('SIGKILL')
  }
}
