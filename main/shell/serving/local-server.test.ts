/*
 * Drives the two ways into the local server. `pageRoutes.request` calls the page routes in memory,
 * with no port involved, while `listen` starts `initServer` on a real port and the tests talk to
 * it over HTTP. Routes that answer the first way must refuse the second. The tests share one
 * migrated database and the mutable `CONFIG` and `BUILD` objects; the last test leaves
 * `CONFIG.isPacked` set, so a test that needs the sign-in route has to run before it.
 */
import { once } from 'node:events'
import { writeFileSync } from 'node:fs'
import { get } from 'node:http'
import type { AddressInfo } from 'node:net'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { DB } from '@main/core/database/db'
import { runMigrations } from '@main/core/database/migrate'
import { linkTranscriptionTranscriptSchema } from '@main/core/database/schema/link'
import { BUILD } from '@shared/build-settings'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { seedRun, segmentsOf } from '../../../tests/support/library'
import { initServer, pageRoutes } from './local-server'

// Vitest lifts this call above the imports, so the modules under test already load the testing
// platform.
vi.mock('@platform', () => import('@platform/testing'))

const filesPath = (path: string) => `/files?${new URLSearchParams({ path })}`
const textOf = async (path: string) => (await pageRoutes.request(path)).text()

async function listen(verifyLogin = vi.fn(async () => {})): Promise<string> {
  BUILD.websiteUrl = 'https://site.test/sign-in'
  const server = initServer(0, verifyLogin)
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  const { address, port } = server.address() as AddressInfo
  expect(address).toBe('127.0.0.1')
  return `http://${address}:${port}`
}

beforeAll(runMigrations)

test('the files route decodes once, and serves only allowed regular files, unable to run scripts', async () => {
  // The name holds a literal `%41`. Decoded twice it would turn into `A.html`, which this test
  // never writes.
  const allowed = join(CONFIG.dirs.appDir, '%41.html')
  const outside = join(dirname(CONFIG.dirs.appDir), 'secret.txt')
  for (const path of [allowed, outside]) writeFileSync(path, 'content')
  const answer = await pageRoutes.request(filesPath(allowed))
  expect([await answer.text(), answer.headers.get('content-security-policy')]).toEqual(['content', 'sandbox'])
  // The outside file exists, so its 403 does not come from a missing file. The last path is put
  // together as text because `join` would resolve the `..` beforehand.
  for (const path of ['', 'config.json', outside, CONFIG.dirs.appDir, `${CONFIG.dirs.appDir}/../secret.txt`]) {
    expect((await pageRoutes.request(filesPath(path))).status, path).toBe(403)
  }
})

test('caption tracks show the edited text, with or without its translation', async () => {
  const { id } = seedRun({
    transcripts: segmentsOf('x'),
    editTranscripts: segmentsOf('one', 'two'),
    translation: [null, 'dos'],
  })
  const track = 'WEBVTT\n\n1\n00:00:00.000 --> 00:00:00.999\none\n\n2\n00:00:01.000 --> 00:00:02.000\ntwo\n\n'
  expect(await textOf(`/api/captions/default/${id}.5.vtt`)).toBe(track)
  // The first translation is null, so the second cue alone gains a line.
  expect(await textOf(`/api/captions/bilingualism/${id}`)).toBe(track.replace('two', 'two\ndos'))
  await DB.insert(linkTranscriptionTranscriptSchema).values({
    id: 'abc',
    taskId: 't',
    segments: segmentsOf('one', 'two'),
  })
  expect(await textOf('/api/captions/link-transcription/abc.vtt')).toBe(track)
  for (const path of [`default/${seedRun({ deleted: true }).id}.vtt`, 'default/nonsense', 'link-transcription/1']) {
    expect((await pageRoutes.request(`/api/captions/${path}`)).status, path).toBe(404)
  }
})

test('the open port gives neither files nor transcripts, and nothing under a foreign name', async () => {
  const origin = await listen()
  for (const path of [filesPath(CONFIG.database.dbPath), `/api/captions/default/${seedRun().id}`]) {
    expect((await fetch(origin + path)).status).toBe(403)
  }
  // Origin and method are those that get 200 in the sign-in test below, which leaves the Host
  // header as the reason for the 403.
  const headers = { host: 'rebound.test', origin: 'https://site.test' }
  const [answer] = await once(get(`${origin}/api/auth/login/callback`, { method: 'OPTIONS', headers }), 'response')
  expect(answer.resume().statusCode).toBe(403)
})

test('the sign-in callback takes the web site only, and is absent once installed', async () => {
  const verifyLogin = vi.fn(() => Promise.reject(new Error('expired')))
  const send = async (server: string, origin: string, method = 'POST') =>
    (await fetch(`${server}/api/auth/login/callback`, { method, headers: { origin }, body: '{"refreshToken":"r"}' }))
      .status
  const server = await listen(verifyLogin)
  expect(await send(server, 'https://evil.test')).toBe(500)
  expect(await send(server, 'https://site.test', 'OPTIONS')).toBe(200)
  expect(await send(server, 'https://site.test')).toBe(202)
  // The routes are chosen when a server is created, so the change needs a second server; the first
  // one keeps its callback.
  CONFIG.isPacked = true
  expect(await send(await listen(verifyLogin), 'https://site.test')).toBe(404)
  // One call in all: the foreign origin, the preflight and the packed build never reach the
  // verifier, and its rejection still gave 202.
  expect(verifyLogin.mock.calls).toEqual([['r']])
})
