import { createInterface } from 'node:readline'
import type { CaptureMicrophone } from '@shared/capture-engine/protocol'
import { endOf, readHelper, startHelper } from '../children'

/** One that answers to this is PulseAudio, or PipeWire in its place. */
const CLIENT = 'pactl'

export interface PlayingStream {
  index: number
  /** 0 when the stream does not tell. */
  pid: number
}

export interface ServerInfo {
  name: string
  /** Another one for each start of the server. */
  cookie: string
  defaultSink: string
  defaultSource: string
}

export async function readServerInfo(): Promise<ServerInfo> {
  const text = await readHelper(CLIENT, 'info')
  const field = (name: string) => new RegExp(`^${name}: (.*)$`, 'm').exec(text)?.[1] ?? ''
  return {
    name: field('Server Name'),
    cookie: field('Cookie'),
    defaultSink: field('Default Sink'),
    defaultSource: field('Default Source'),
  }
}

/** What a sink plays can be recorded from its monitor. */
export const monitorOf = (sink: string) => `${sink}.monitor`

/** Every source that is no monitor. A page may have named a stream, but only drivers name devices. */
export async function listMicrophones(): Promise<CaptureMicrophone[]> {
  const [text, { defaultSource }] = await Promise.all([readHelper(CLIENT, 'list', 'sources'), readServerInfo()])
  const microphones = text.split(/^(?=Source #)/m).flatMap((block) => {
    const field = (pattern: RegExp) => pattern.exec(block)?.[1]
    const uid = field(/^\tName: (.+)$/m)
    if (!uid || field(/^\tMonitor of Sink: (.+)$/m) !== 'n/a') return []
    return {
      uid,
      name: field(/^\tDescription: (.+)$/m) ?? uid,
      manufacturer: field(/^\t\tdevice\.vendor\.name = "(.*)"$/m) ?? '',
      isDefault: uid === defaultSource,
    }
  })
  // The system's choice may be a monitor, from which a browser records silence.
  if (!microphones.some(({ isDefault }) => isDefault)) Object.assign(microphones[0] ?? {}, { isDefault: true })
  return microphones
}

/** In JSON, because streams carry titles of web pages, which may say anything. Its numbers are all that is wanted. */
async function listPids(kind: 'sink-inputs' | 'clients'): Promise<PlayingStream[]> {
  const found: { index: number; properties?: Record<string, string> }[] = JSON.parse(
    await readHelper('env', 'LC_ALL=C', CLIENT, '-f', 'json', 'list', kind),
  )
  return found.map(({ index, properties }) => ({ index, pid: Number(properties?.['application.process.id'] ?? 0) }))
}

export const listPlayingStreams = () => listPids('sink-inputs')

/**
 * The processes that the server serves. None at first when it is another one than before: whoever connects to look at its
 * devices may still record from the old one.
 */
export async function listServed(cookieBefore?: string): Promise<number[]> {
  const { cookie } = await readServerInfo()
  return cookie === cookieBefore ? (await listPids('clients')).map(({ pid }) => pid) : []
}

export type ServerPart = 'server' | 'sink' | 'source' | 'sink-input' | 'source-output'

/** Resolves once no change is missed any more, and tells of each until `stop`. `onLost`: the server has gone. */
export async function watchServer(
  onChange: (part: ServerPart, isRemoved: boolean) => void,
  onLost: () => void,
): Promise<{ stop(): void }> {
  const child = startHelper(CLIENT, ['subscribe'], ['ignore', 'pipe', 'ignore'], { LC_ALL: 'C' })
  let [isHearing, isOver] = [false, false]
  if (child.stdout) {
    createInterface(child.stdout).on('line', (line) => {
      isHearing = true
      const [, change, part] = /^Event '(\w+)' on ([\w-]+)/.exec(line) ?? []
      if (part) onChange(part as ServerPart, change === 'remove')
    })
  }
  void endOf(child).then(() => {
    if (!isOver) onLost()
    isOver = true
  })
  // Every question is a change in itself: the server has a new client. Without a server the watch ends, which tells.
  while (!isHearing && !isOver) await readServerInfo().catch(() => {})
  return {
    stop: () => {
      isOver = true
      child.kill()
    },
  }
}
