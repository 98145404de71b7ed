import { createHash, randomBytes } from 'node:crypto'
import { existsSync } from 'node:fs'
import { lchown, mkdir, readdir, readFile, rm, stat, statfs, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { linkConfigService } from '@main/network/link-config.service'
import { proxyRoutingService } from '@main/network/proxy-routing.service'
import type { Sender } from '@platform'
import type { DownloadProgressEvent } from '@shared/types/download'
import { defaultDownloadConfig } from '@shared/types/download-config'
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { type Answer, answerWith, sendFile, serve } from '../../tests/support/file-server'
import { testProxyConnection } from './download/proxy-test'
import { downloadAction, type OwnDownloadRequest } from './download.action'
import { isModelSource } from './model-sources'
import { modelUse } from './model-use'

vi.mock('@platform', () => import('@platform/testing'))
vi.mock('./model-sources', { spy: true })
vi.mock('node:fs/promises', { spy: true })
// Only the pauses between two attempts are cut short.
vi.mock('node:timers/promises', async (importOriginal) => {
  const original = await importOriginal<typeof import('node:timers/promises')>()
  const setTimeout: typeof original.setTimeout = (delay = 0, ...others) =>
    original.setTimeout(delay < 500 ? delay : 1, ...others)
  return { ...original, setTimeout }
})

const content = randomBytes(400_000)
const digestOf = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex')
const folder = CONFIG.dirs.modelLocation
const path = join(folder, 'base.bin')
const dispatch = vi.spyOn(syncDispatchAction, 'dispatch').mockReturnValue(true)

const events = () => dispatch.mock.calls.map(([, event]) => event as DownloadProgressEvent)
const proxyAt = (port: number) => ({ enabled: true, protocol: 'http', host: '127.0.0.1', port, username: '' }) as const

const whenPageGoes = vi.fn((_listener: () => void) => () => {})
const page = { onGone: whenPageGoes } as unknown as Sender

function fetchFrom(url: string, request: Partial<OwnDownloadRequest> = {}) {
  return downloadAction.file({ url, sources: [url], path, tag: 'Base', cancelId: 7, ...request }, page)
}

async function expectStored(bytes: Buffer) {
  expect(digestOf(await readFile(path))).toBe(digestOf(bytes))
  expect(await readdir(folder)).toEqual(['base.bin'])
}

async function untilHalfway() {
  await expect.poll(() => events().at(-1)?.percentage).toBe(25)
  await expect.poll(async () => (await stat(`${path}.part`)).size).toBe(100_000)
}

/** Leaves the first 100,000 bytes on disk, as a cancelled download does. */
async function cancelHalfway(url: string) {
  const running = fetchFrom(url)
  await untilHalfway()
  expect(modelUse.isInUse('Base')).toBe(true)
  downloadAction.cancel([99, 7])
  expect(await running).toMatchObject({ result: 'DOWNLOAD_CANCELLED', status: 'cancelled' })
  expect(existsSync(path)).toBe(false)
  dispatch.mockClear()
}

const stalling = (headers = {}) => sendFile(content, { cutAfter: 100_000, after: 'stall', headers })

test.each([
  ['https://huggingface.co/ggerganov/whisper.cpp/resolve/main/ggml-tiny.bin', true],
  ['publisher://models/model/onnx/a.zip', true],
  ['http://127.0.0.1:1117/', false],
  ['https://huggingface.co.example.org/', false],
  ['file:///etc/passwd', false],
])('a page can download from %s: %s', async (url, mayDownload) => {
  vi.mocked(isModelSource).mockReset()
  expect(isModelSource(url)).toBe(mayDownload)
  if (!mayDownload) await expect(fetchFrom(url)).rejects.toThrow('No models lie at this address')
})

beforeEach(async () => {
  // The servers of these tests hold models.
  vi.mocked(isModelSource).mockReturnValue(true)
  dispatch.mockClear()
  await rm(folder, { recursive: true, force: true })
  await mkdir(folder, { recursive: true })
  await linkConfigService.updateDownloadConfig(defaultDownloadConfig(CONFIG.dirs.audioLocation))
})

describe('resuming', () => {
  test('a dropped connection is tried again', async () => {
    const { url, requests } = await serve(sendFile(content, { cutAfter: 100_000 }), sendFile(content))
    expect(await fetchFrom(url, { sha256: digestOf(content).toUpperCase() })).toMatchObject({
      result: 'DOWNLOAD_FINISHED',
    })
    await expectStored(content)
    expect(requests).toHaveLength(2)
    expect(events().at(-1)).toMatchObject({ tag: 'Base', cancelId: 7, percentage: 100, totalBytes: 400_000 })
    expect(modelUse.isInUse()).toBe(false)
  })

  test('a bad line may break off as often as it likes, as long as something comes', async () => {
    await linkConfigService.updateDownloadConfig({ maxRetryAttempts: 1 })
    const { url, ranges, requests } = await serve((request, response) => {
      stalling()(request, response)
      const stored = expect.poll(async () => (await stat(`${path}.part`)).size).toBe(requests.length * 100_000)
      void stored.then(
        () => response.destroy(),
        () => {},
      )
    })
    expect(await fetchFrom(url)).toMatchObject({ result: 'DOWNLOAD_FINISHED' })
    expect(ranges().at(-1)).toBe('bytes=300000-')
    await expectStored(content)
  })

  test('a cancelled download goes on where it was', async () => {
    const { url, ranges } = await serve(stalling({ etag: '"a"' }), sendFile(content, { headers: { etag: '"a"' } }))
    await cancelHalfway(url)
    await fetchFrom(url)
    expect(ranges()).toEqual([undefined, 'bytes=100000-'])
    expect(events()[0]).toMatchObject({ percentage: 25, downloadedBytes: 100_000 })
    await expectStored(content)
  })

  const sameSize = randomBytes(400_000)
  const longer = randomBytes(500_000)
  test.each<[string, Buffer, Answer]>([
    ['another revision', sameSize, sendFile(sameSize, { headers: { etag: '"b"' } })],
    ['another size', longer, sendFile(longer)],
    ['only another digest', sameSize, sendFile(sameSize, { headers: { 'x-sha256': `"${digestOf(sameSize)}"` } })],
    ['no support for ranges', sameSize, (_, response) => response.end(sameSize)],
  ])('starts again when the source answers with %s', async (_, changed, answer) => {
    const { url } = await serve(stalling({ etag: '"a"' }), answer)
    await cancelHalfway(url)
    expect(await fetchFrom(url)).toMatchObject({ result: 'DOWNLOAD_FINISHED' })
    await expectStored(changed)
  })

  test('a partial file that is complete is only checked', async () => {
    const { url, ranges } = await serve(sendFile(content))
    await writeFile(`${path}.part`, content)
    await fetchFrom(url, { sha256: digestOf(content) })
    expect(ranges()).toEqual(['bytes=400000-'])
    await expectStored(content)
  })

  test('the next source takes over from one that falls silent', async () => {
    // Time stands still but for the silence.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    await linkConfigService.updateDownloadConfig({ timeoutSeconds: 60, maxRetryAttempts: 1 })
    const [silent, sound] = [await serve(stalling(), () => {}), await serve(sendFile(content))]
    const running = fetchFrom(silent.url)
    await untilHalfway()
    vi.advanceTimersByTime(60_000)
    await expect.poll(() => silent.requests.length).toBe(2)
    vi.advanceTimersByTime(60_000)
    expect(await running).toMatchObject({
      errorKey: 'download.errors.requestTimeout',
      details: `Request timed out after 60s while downloading ${silent.url} (direct connection)`,
    })
    const refusing = await serve(answerWith(503))
    const answer = await fetchFrom('', { sources: [refusing.url, sound.url], sizeBytes: content.length })
    expect(answer).toMatchObject({ result: 'DOWNLOAD_FINISHED', sourceIndex: 1 })
    expect(sound.ranges()).toEqual(['bytes=100000-'])
    await expectStored(content)
  })

  test('with resuming off, nothing is left behind', async () => {
    await linkConfigService.updateDownloadConfig({ continueDownloads: false })
    const { url, ranges } = await serve(sendFile(content, { cutAfter: 100_000 }))
    expect(await fetchFrom(url)).toMatchObject({ errorKey: 'download.errors.networkError' })
    expect(ranges()).toEqual([undefined, undefined, undefined])
    expect(await readdir(folder)).toEqual([])
  })
})

describe('failures', () => {
  const page = '<!DOCTYPE html><title>Sign in to this network</title>'
  test.each<[string, Answer, string, RegExp, number]>([
    ['a wrong checksum', sendFile(randomBytes(1000)), 'unknownError', /^Hash mismatch/, 1],
    ['a web page', answerWith(200, page, { 'content-type': 'text/html' }), 'networkError', /web page/, 3],
    ['a web page in disguise', answerWith(200, page), 'unknownError', /web page/, 1],
    ['a refusal', answerWith(403, 'Not for you'), 'refused', /status code 403: Not for you/, 1],
    ['misleading words', answerWith(500, 'aborted: no disk space'), 'networkError', /status code 500: aborted/, 3],
    ['endless redirects', answerWith(302, '', { location: '/again' }), 'unknownError', /^Too many redirects/, 18],
    [
      'a redirect to a local file',
      answerWith(302, '', { location: 'file:///etc/hosts' }),
      'networkError',
      /web address/,
      3,
    ],
  ])('%s', async (_, answer, key, details, requestCount) => {
    const { url, requests } = await serve(answer)
    const response = await fetchFrom(url, { sha256: digestOf(content) })
    expect(response).toMatchObject({ result: 'DOWNLOAD_FAILED', errorKey: `download.errors.${key}` })
    expect(response.details).toMatch(details)
    expect(requests).toHaveLength(requestCount)
    expect(await readdir(folder)).toEqual([])
  })

  test('a full disk is named, and neither tried again nor with another source', async () => {
    const { url, requests } = await serve(sendFile(content))
    vi.mocked(writeFile).mockRejectedValueOnce(Object.assign(new Error('write failed'), { code: 'ENOSPC' }))
    const response = await downloadAction.start({ url, sources: [url, url], path, tag: 'Base', cancelId: 7 })
    expect(response).toMatchObject({ result: 'DOWNLOAD_FAILED', errorKey: 'download.errors.insufficientSpace' })
    expect(requests).toHaveLength(1)
    expect(existsSync(path)).toBe(false)
  })

  test('a file that would fill the disk is not begun, and one that others leave no room for is broken off', async () => {
    const room = (bytes: number) => ({ bavail: bytes, bsize: 1 }) as never
    vi.mocked(statfs).mockResolvedValue(room(500_000))
    onTestFinished(() => void vi.mocked(statfs).mockRestore())
    const { url } = await serve(sendFile(content))
    expect((await fetchFrom(url)).errorKey).toBe('download.errors.insufficientSpace')
    expect(await readdir(folder)).toEqual([])

    for (const bytes of [900_000, 900_000]) vi.mocked(statfs).mockResolvedValueOnce(room(bytes))
    vi.mocked(statfs).mockResolvedValue(room(400_000))
    expect((await fetchFrom(url)).errorKey).toBe('download.errors.insufficientSpace')
  })

  test('a computer without a connection is not kept waiting for every source', async () => {
    const cause = Object.assign(new Error('getaddrinfo'), { code: 'EAI_AGAIN' })
    const ask = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed', { cause }))
    onTestFinished(() => ask.mockRestore())
    const sources = ['https://models.example/a', 'https://mirror.example/a']
    expect((await fetchFrom(sources[0]!, { sources })).errorKey).toBe('download.errors.networkError')
    expect(ask).toHaveBeenCalledTimes(2)
  })

  test('a proxy that is down, or refuses, is named', async () => {
    proxyRoutingService.installGlobalFetch()
    const { port, server } = await serve(answerWith(407))
    server.on('connect', (_, socket) => socket.end('HTTP/1.1 407 Proxy Authentication Required\r\n\r\n'))
    await linkConfigService.updateDownloadConfig({ proxy: proxyAt(port) })
    expect((await fetchFrom('https://models.example/a')).errorKey).toBe('download.errors.proxyError')
    server.close()
    expect((await fetchFrom('https://models.example/a')).errorKey).toBe('download.errors.proxyError')
  })
})

test("a source's own digest wins over the catalogue's, except for program code", async () => {
  const { url } = await serve(sendFile(content, { headers: { 'x-amz-meta-sha256': digestOf(content) } }))
  const request = { url, path, tag: 'library', cancelId: 1, sha256: 'f'.repeat(64), sizeBytes: 5 }
  expect((await downloadAction.start({ ...request, isHashPinned: true })).details).toMatch(/^Hash mismatch/)
  expect((await downloadAction.start(request)).result).toBe('DOWNLOAD_FINISHED')
})

test('a digest that the model hub declares on its redirect is checked', async () => {
  const { url } = await serve(
    answerWith(302, '', { location: '/cdn', 'x-linked-etag': `"${'a'.repeat(64)}"` }),
    sendFile(content),
  )
  expect((await fetchFrom(url)).details).toMatch(/^Hash mismatch: expected a{64}/)
})

test('a bare address gets one attempt, and can be cancelled before its first answer', async () => {
  const { url, requests } = await serve(answerWith(404), () => {})
  expect((await fetchFrom(url, { sources: [] })).errorKey).toBe('download.errors.fileNotFound')
  const running = fetchFrom(url, { sources: [] })
  await expect.poll(() => requests.length).toBe(2)
  downloadAction.cancel([7])
  expect((await running).result).toBe('DOWNLOAD_CANCELLED')
})

test('a download ends with the page that asked for it', async () => {
  const { url, requests } = await serve(() => {})
  const running = fetchFrom(url)
  await expect.poll(() => requests.length).toBe(1)
  whenPageGoes.mock.lastCall![0]()
  expect((await running).result).toBe('DOWNLOAD_CANCELLED')
  expect(modelUse.isInUse()).toBe(false)
})

test('keeps to the speed limit, and names itself as told', async () => {
  await linkConfigService.updateDownloadConfig({ downloadSpeedLimitMBps: 1, userAgent: ' Reader/1 ' })
  const { url, requests } = await serve(sendFile(content))
  await fetchFrom(url)
  expect(events().at(-1)!.speed).toBeLessThan(2_000_000)
  expect(requests[0]!.headers['user-agent']).toBe('Reader/1')
})

test('a page cannot download to a place of its choosing', async () => {
  for (const target of [join(tmpdir(), 'x.bin'), join(folder, '..', 'bin', 'ffmpeg'), folder]) {
    await expect(fetchFrom('http://127.0.0.1:9/', { path: target })).rejects.toThrow('error.pathNotAllowed')
  }
})

test.runIf(process.getuid?.() === 0)(
  'no link that somebody else has put into the model folder is followed',
  async () => {
    const { url } = await serve(sendFile(content))
    const [own, foreign, elsewhere] = [join(folder, 'own'), join(folder, 'foreign'), join(folder, 'elsewhere')]
    await mkdir(elsewhere)
    for (const link of [own, foreign]) await symlink(elsewhere, link)
    await lchown(foreign, 4321, 4321)
    const fetchInto = (place: string) => fetchFrom(url, { path: join(place, 'onnx', 'base.bin') })
    expect((await fetchInto(foreign)).result).toBe('DOWNLOAD_FAILED')
    expect(await readdir(elsewhere)).toEqual([])
    expect((await fetchInto(own)).result).toBe('DOWNLOAD_FINISHED')
    expect(await readdir(join(elsewhere, 'onnx'))).toEqual(['base.bin'])
  },
)

test('the proxy test passes when one target answers well through the proxy', async () => {
  const { port, server, requests } = await serve(answerWith(403), answerWith(200), answerWith(500))
  server.on('connect', (_, socket) => {
    socket.write('HTTP/1.1 200 Connection established\r\n\r\n')
    server.emit('connection', socket)
  })
  const targets = ['http://one.example/', 'http://two.example/']
  expect(await testProxyConnection(proxyAt(port), targets)).toMatchObject({ success: true })
  expect(requests.map(({ headers }) => headers.host)).toEqual(['one.example', 'two.example'])
  expect((await testProxyConnection(proxyAt(port), targets)).error).toBe('HTTP 500: Internal Server Error')
  expect((await testProxyConnection({ ...proxyAt(port), host: '' })).message).toBe(
    'linkTranscription.settings.proxyTest.invalid',
  )
})
