/*
 * Drives the manifest service against a stubbed `fetch` and a faked clock, then checks validation
 * and merging on their own. `server` decides what the manifest address answers and can be swapped
 * in the middle of a test, while `requests` records the addresses asked, so that lookups can be
 * counted. Both are set anew before each test.
 */
import type { ModelManifest } from '@shared/models/manifest'
import { DEFAULT_REALTIME_MANIFEST } from '@shared/models/realtime-manifest'
import { DEFAULT_WHISPER_MANIFEST } from '@shared/models/whisper-models'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ModelManifestService } from './manifest-service'
import { mergeManifest, validateManifest } from './remote-manifest'

vi.mock('@platform', () => import('@platform/testing'))

const HOUR = 3_600_000
const SOURCE = 'https://files.example/tiny'
const tiny = { ...DEFAULT_WHISPER_MANIFEST.models[0]!, title: 'Tiny 2', sources: [{ kind: 'official', url: SOURCE }] }
/**
 * The cast lets tests pass entries that lack fields or hold wrong ones.
 */
const manifestOf = (...models: object[]) => ({ version: '2', updatedAt: '', models }) as ModelManifest

let server: () => Response
let requests: string[]

beforeEach(() => {
  requests = []
  server = () => Response.json(manifestOf(tiny))
  // Only `Date` is faked: the age of cached answers follows the test's clock, while request
  // timeouts keep running on real time.
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.stubGlobal('fetch', async (url: string) => {
    requests.push(url)
    if (url.endsWith('.json')) return server()
    if (url !== SOURCE) return new Response(null, { status: 404 })
    return new Response(null, { headers: { 'content-length': '123', 'x-sha256': '"abc"' } })
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('asks the server once a day, lets sources correct it, and outlasts its absence', async () => {
  const service = new ModelManifestService('whisper', DEFAULT_WHISPER_MANIFEST, 'https://server.example')
  const count = (url: string) => requests.filter((asked) => asked === url).length
  const first = () => service.findModelById(tiny.id)

  // The second call starts before the server has answered the first, so they share one request,
  // and both report that it was due.
  expect(await Promise.all([service.refreshIfStale(), service.refreshIfStale()])).toEqual([true, true])
  expect(await service.refreshIfStale()).toBe(false)
  expect([count('https://server.example/whisper-dev.json'), count(SOURCE)]).toEqual([1, 1])
  expect(first()).toMatchObject({ title: 'Tiny 2', sizeBytes: 123, sha256: 'abc' })
  expect(service.getCacheStatus()).toEqual({ isCached: true, lastFetchTime: Date.now(), modelCount: 1 })

  vi.advanceTimersByTime(2 * HOUR)
  await service.getManifest()
  // Two hours on, the manifest and the tiny source are still remembered for their day, but the 404
  // of the second model's source was kept for one hour only, so it is asked again.
  expect([count(SOURCE), count(DEFAULT_WHISPER_MANIFEST.models[1]!.sources[0]!.url)]).toEqual([1, 2])

  vi.advanceTimersByTime(24 * HOUR)
  server = () => {
    throw new TypeError('fetch failed')
  }
  // 26 hours after the last answer the manifest is stale, so the server is asked, and its silence
  // leaves the old title in place.
  expect(await service.refreshIfStale()).toBe(true)
  expect(first()?.title).toBe('Tiny 2')

  server = () => new Response(null, { status: 500 })
  await service.forceRefresh()
  // Equal but not the same object, since the built-in entries were still copied on their way
  // through the source lookups.
  expect(service.getCachedManifestOrDefault()).toEqual(DEFAULT_WHISPER_MANIFEST)
})

test('without a model server nobody is asked', async () => {
  const service = new ModelManifestService('whisper', DEFAULT_WHISPER_MANIFEST)
  expect(await service.forceRefresh()).toBe(false)
  expect(await service.getManifest()).toBe(DEFAULT_WHISPER_MANIFEST)
  expect(requests).toEqual([])
})

test.each([
  { status: undefined },
  { appFileName: undefined },
  { appFileName: '../bin/ffmpeg' },
  { downloadFileName: '..\\x' },
  { appDirName: '..' },
])('an entry with %o spoils the manifest', (fault) => {
  // The entry passes without the fault, so the fault alone accounts for the refusal below.
  expect(validateManifest(manifestOf(tiny), 'whisper')).toBe(true)
  expect(validateManifest(manifestOf(tiny, { ...tiny, ...fault }), 'whisper')).toBe(false)
})

test('a remote entry updates the built-in one that it means, in its place', () => {
  const parakeet = { id: 'parakeet', platform: 'win', downloadFileName: 'new.zip', sizeBytes: 1 }
  // `novel` is sent first but comes out last, because it matches no built-in entry.
  const realtime = mergeManifest(DEFAULT_REALTIME_MANIFEST, manifestOf({ id: 'novel' }, parakeet), 'realtime')
  expect(realtime.models.slice(-3)).toMatchObject([
    { platform: 'mac', sizeBytes: 477_666_708 },
    { platform: 'win', sizeBytes: 1, badges: ['compact'] },
    { id: 'novel' },
  ])
  expect(realtime).toMatchObject({ version: '2', updatedAt: DEFAULT_REALTIME_MANIFEST.updatedAt })

  // The id is unknown, so the entry is matched by its name in the model folder and takes over the
  // place of the built-in one, id included.
  const belle = { id: 'renamed', appFileName: 'belle-large-v3-turbo.zh.bin', downloadFileName: 'ggml-model.bin' }
  const ids = mergeManifest(DEFAULT_WHISPER_MANIFEST, manifestOf(belle), 'whisper').models.map(({ id }) => id)
  expect(ids.slice(14, 17)).toEqual(['distil-large-v3', 'renamed', 'large-v3-turbo-q5_0'])
})
