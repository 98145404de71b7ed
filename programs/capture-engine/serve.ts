/*
 * Takes requests as lines of JSON from standard input and writes replies and events as lines of
 * JSON to standard output. A request goes from `serve` to `answer`, which looks its method up in a
 * table and sends back the result or the error under the request's id. Requests are not queued
 * behind one another, so replies can come in another order than the requests did. Work on windows
 * gets an X connection of its own for the length of one request. Beside all this, one endless loop
 * watches the sound server and sends events that nobody asked for.
 */
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { XServer } from '@platform/linux/x11-server'
import { listSourceWindows, type Picture, readIcon, takePictures } from '@platform/linux/x11-sources'
import {
  type CaptureEngineSource,
  type CaptureMethod,
  type ImageAsset,
  MICROPHONES_CHANGED,
  SOUND_SERVER_RETURNED,
} from '@shared/capture-engine/protocol'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isRecord } from '@shared/utils/is-record'
import { parseRecord } from '@shared/utils/parse-record'
import { listMicrophones, listPlayingPrograms, listServed, readServerInfo, watchServer } from './sound/sound-server'

const PREVIEW_SIDE = 720
/** A device that is plugged in is several changes at once. */
const SETTLE_MS = 200
const RETRY_MS = 1000
/** Linux has no such switches: the attempt to capture tells. */
const PERMISSIONS = { screenRecording: 'unknown', microphone: 'unknown' }

type Params = Record<string, unknown>
type Outcome = { ok: true; result: unknown } | { ok: false; error: { code: string; message: string } }

const toAsset = ({ width, height, png }: Picture): ImageAsset => ({
  mimeType: 'image/png',
  dataBase64: png.toString('base64'),
  width,
  height,
})

/**
 * Connecting comes before the `try`, since a failed connection leaves nothing to close.
 */
async function withDisplay<Result>(work: (x: XServer) => Promise<Result>): Promise<Result> {
  const x = await XServer.connect()
  try {
    // Without `await` the connection would close as soon as the work had begun, not when it is
    // done.
    return await work(x)
  } finally {
    x.close()
  }
}

/** Each source with its window on the X server. */
async function readSources(x: XServer): Promise<{ window: number; source: CaptureEngineSource }[]> {
  const screen: CaptureEngineSource = {
    uiSourceId: 'screen:0',
    sourceKind: 'screen',
    displayName: 'Entire screen',
    nativeTargetRef: {},
  }
  const windows = await listSourceWindows(x)
  return [
    { window: x.root, source: screen },
    ...windows.map(({ id, title, program, pid }) => ({
      window: id,
      source: {
        uiSourceId: `window:${id}`,
        sourceKind: 'window' as const,
        displayName: title,
        appName: program || undefined,
        nativeTargetRef: { processId: pid || undefined },
      },
    })),
  ]
}

async function readPlayingPrograms(): Promise<CaptureEngineSource[]> {
  // Its parent is the application, whose own sounds nobody wants to record.
  return [...(await listPlayingPrograms(process.ppid))].map(([program, displayName]) => ({
    uiSourceId: `app:${program}`,
    sourceKind: 'app',
    displayName,
    appName: displayName,
    nativeTargetRef: { processId: Number.parseInt(program, 10) },
  }))
}

/**
 * Playing programs are answered before a display is opened, so that list does not depend on an X
 * server.
 */
async function listSources(params: Params): Promise<{ sources: CaptureEngineSource[] }> {
  if (params['only-playing']) return { sources: await readPlayingPrograms() }
  return withDisplay(async (x) => {
    const found = await readSources(x)
    const ids = found.map(({ window }) => window)
    // One call takes the pictures of all sources. A source without one keeps its place in the list
    // and merely has no thumbnail.
    const pictures = params['include-thumbnail'] ? await takePictures(ids, PREVIEW_SIDE) : undefined
    const sources = found.map(async ({ window, source }) => {
      const [thumbnail, logo] = [pictures?.get(window), params['include-logo'] ? await readIcon(x, window) : undefined]
      return { ...source, thumbnail: thumbnail && toAsset(thumbnail), logo: logo && toAsset(logo) }
    })
    // Icons are read over the same connection, so they must all be there before the callback ends
    // and the connection closes.
    return { sources: await Promise.all(sources) }
  })
}

/**
 * Lists the sources anew, so an id from an earlier list fails once its window has gone.
 */
async function findSource(x: XServer, { sourceId }: Params) {
  const found = (await readSources(x)).find(({ source }) => source.uiSourceId === sourceId)
  if (!found) throw new Error(`There is no source ${sourceId}`)
  return found
}

const METHODS: Record<CaptureMethod, (params: Params) => unknown> = {
  'health.ping': () => ({ status: 'ok' }),
  'capabilities.get': async () => ({
    platform: process.platform,
    soundServer: await readServerInfo().then(
      ({ name }) => name,
      () => null,
    ),
    audioIsolation: true,
  }),
  'permissions.get': () => PERMISSIONS,
  'permissions.request': () => PERMISSIONS,
  'permissions.openSettings': () => null,
  'sources.list': listSources,
  'sources.resolve': (params) => withDisplay(async (x) => (await findSource(x, params)).source),
  'sources.preview': (params) =>
    withDisplay(async (x) => {
      const { window } = await findSource(x, params)
      const picture = (await takePictures([window], PREVIEW_SIDE)).get(window)
      if (!picture) throw new Error('The source does not show')
      const logo = await readIcon(x, window)
      return { ...toAsset(picture), logo: logo && toAsset(logo) }
    }),
  'capture.preflight': (params) =>
    withDisplay(async (x) => {
      const { source } = await findSource(x, params)
      // Only a failure counts here: it rejects the whole check, and the caller gets an error
      // instead of `ready`.
      await readServerInfo()
      return { ready: true, source }
    }),
  'microphones.list': async () => ({ devices: await listMicrophones() }),
}

/**
 * JSON escapes line breaks within strings, so a message always stays on one line.
 */
const send = (message: object) => process.stdout.write(`${JSON.stringify(message)}\n`)

async function answer({ id, method, params }: Params): Promise<void> {
  const reply = (outcome: Outcome) => send({ type: 'response', id, ...outcome })
  // Only the table's own keys count. A plain lookup of "toString" would find the function that
  // every object inherits.
  const perform = Object.hasOwn(METHODS, String(method)) ? METHODS[method as CaptureMethod] : undefined
  if (!perform) return void reply({ ok: false, error: { code: 'unknown_method', message: String(method) } })
  try {
    // Parameters that are no record become an empty one, so methods can read keys without checking
    // first.
    reply({ ok: true, result: await perform(isRecord(params) ? params : {}) })
  } catch (error) {
    reply({ ok: false, error: { code: 'failed', message: tryGetErrorMessage(error) } })
  }
}

/** Also after another sound server has taken the place of the first. */
async function reportMicrophones(): Promise<void> {
  let timer: NodeJS.Timeout | undefined
  // The last list that was reported, as text. The first one is only remembered, not sent, so
  // events tell of changes from here on.
  let known = JSON.stringify(await listMicrophones().catch(() => []))
  const report = async () => {
    // A server that does not answer counts as having no microphones, so its end is reported as an
    // empty list.
    const devices = await listMicrophones().catch(() => [])
    if (JSON.stringify(devices) === known) return
    known = JSON.stringify(devices)
    send({ type: 'event', event: MICROPHONES_CHANGED, payload: { devices } })
  }
  const onChange = (part: string, isRemoved: boolean) => {
    if (part !== 'source' && part !== 'server') return
    // Until it is known, a recording may hear what the server gave it instead.
    if (isRemoved) void report()
    // Each change starts the wait again, so a burst ends in one report. After a removal this
    // second look sends nothing unless the list has changed once more.
    clearTimeout(timer)
    timer = setTimeout(report, SETTLE_MS)
  }
  for (;;) {
    // Read before the watch begins, because the cookie is needed after this server has ended.
    const server = await readServerInfo().catch(() => undefined)
    // Goes on when the watch ends or could not start. The report after a successful start catches
    // what changed between the first list and the watch.
    await new Promise<void>((resolve) => void watchServer(onChange, resolve).then(report, () => resolve()))
    await report()
    let clients: number[] | undefined
    // Waits before each attempt, also the first, and goes on until a server answers. The event is
    // therefore sent only once there is a server to talk to again.
    while (!clients) {
      await sleep(RETRY_MS)
      clients = await listServed(server?.cookie).catch(() => undefined)
    }
    send({ type: 'event', event: SOUND_SERVER_RETURNED, payload: { clients } })
  }
}

/** Answers requests until its input ends. */
export async function serve(): Promise<void> {
  // Not awaited, as it never returns.
  void reportMicrophones()
  const requests = createInterface(process.stdin)
  requests.on('line', (line) => {
    const request = parseRecord(line)
    // Records of another type are passed over in silence. Lines that cannot be read are told on
    // standard error, because standard output carries messages alone.
    if (request?.type === 'request') void answer(request)
    else if (!request) process.stderr.write(`This is no request: ${line.slice(0, 200)}\n`)
  })
  // The watching loop would keep the process alive, so it has to be ended here. Answers still
  // being worked on are dropped.
  requests.on('close', () => process.exit(0))
}
