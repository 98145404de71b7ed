import { createInterface } from 'node:readline'
import { descendsFrom, findFirstOfProgram, isOwnProcess } from '@platform/linux/process-tree'
import type { CaptureMicrophone } from '@shared/capture-engine/protocol'
import { endOf, readHelper, startHelper } from '../children'

/** One that answers to this is PulseAudio, or PipeWire in its place. */
const CLIENT = 'pactl'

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

/** What a process records, wherever the server has moved it by now. */
export async function findSourceOf(pid?: number): Promise<string | undefined> {
  type Everything = { sources: (Listed & { name: string })[]; source_outputs: (Listed & { source: number })[] }
  const { sources, source_outputs } = await list<Everything>()
  const recording = source_outputs.find(({ properties }) => properties?.['application.process.id'] === String(pid))
  return sources.find(({ index }) => index === recording?.source)?.name
}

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
      isMuted: field(/^\tMute: (.+)$/m) === 'yes',
    }
  })
  // The system's choice may be a monitor, from which a browser records silence.
  if (!microphones.some(({ isDefault }) => isDefault)) Object.assign(microphones[0] ?? {}, { isDefault: true })
  return microphones
}

export interface Part {
  index: number
  /** 0 when nobody tells. */
  pid: number
  name: string
  /** Its executable's. */
  program: string
  /** Whose stream it is. */
  client: number
}

export interface Listed {
  index: number
  client?: string | null
  owner_module?: string | number | null
  properties?: Record<string, string>
}

/** In JSON, because streams carry titles of web pages, which may say anything. */
export async function list<Found>(...kind: string[]): Promise<Found> {
  return JSON.parse(await readHelper('env', 'LC_ALL=C', CLIENT, '-f', 'json', 'list', ...kind))
}

async function listParts(kind: 'sink-inputs' | 'clients'): Promise<Part[]> {
  return (await list<Listed[]>(kind)).map(({ index, client, properties = {} }) => ({
    index,
    pid: Number(properties['application.process.id'] ?? 0),
    name: properties['application.name'] ?? '',
    program: properties['application.process.binary'] ?? '',
    client: Number(client),
  }))
}

/** A program that speaks to PipeWire directly tells its process once, and not with each stream. */
export async function listPlayingStreams(): Promise<Part[]> {
  const streams = await listParts('sink-inputs')
  if (streams.every(({ pid }) => pid > 0)) return streams
  const clients = new Map((await listParts('clients')).map((client) => [client.index, client]))
  return streams.map((stream) => {
    const { pid, program } = stream.pid > 0 ? stream : (clients.get(stream.client) ?? stream)
    return { ...stream, pid, program }
  })
}

/** They wait for something to read out all day long, and say nothing that a person would record. */
const READERS = /^speech-dispatcher/

/**
 * The names of the programs that have something to play, by their first processes. Without those that `ownProcess` started.
 * In their sandboxes, many have the same number, so it comes with the name there: "2:Firefox".
 */
export async function listPlayingPrograms(ownProcess: number): Promise<Map<string, string>> {
  const streams = (await listPlayingStreams()).filter(({ pid, name }) => pid > 0 && name && !READERS.test(name))
  const strangers = streams.filter(({ pid }) => !descendsFrom(pid, ownProcess))
  return new Map(
    strangers.map(({ pid, name }) => [isOwnProcess(pid) ? String(findFirstOfProgram(pid)) : `${pid}:${name}`, name]),
  )
}

/**
 * The processes that the server serves. None at first when it is another one than before: whoever connects to look at its
 * devices may still record from the old one.
 */
export async function listServed(cookieBefore?: string): Promise<number[]> {
  const { cookie } = await readServerInfo()
  return cookie === cookieBefore ? (await listParts('clients')).map(({ pid }) => pid) : []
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
