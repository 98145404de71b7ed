/*
 * Runs a note's translation panel against a double of the remote service, which the app reaches
 * through a CONNECT proxy started here. One app, one note and its stored run are shared by the
 * tests, and each test starts from what the one before it left behind. The first translates the
 * whole note, the second needs that finished state to edit one segment, and the failure cases need
 * a complete translation to lose. The last test quits the app, so it has to stay last.
 */
import { once } from 'node:events'
import { mkdirSync, readdirSync, readFileSync } from 'node:fs'
import { createServer, type Server, type ServerResponse } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { join } from 'node:path'
import { en } from '@shared/i18n/en'
import { AudioFileType } from '@shared/types/enums'
import type { Media, RunHistory } from '@shared/types/records'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { segmentsOf } from './support/library'
import { recordSpeech } from './support/librivox'
import { transducerParams } from './support/ml-engine'
import { NotePage } from './support/note-page'
import { flawsOf } from './support/screen-checks'
import { startTranslationServices } from './support/translation-services'

// The services are doubles behind a proxy, and only the proxy knows their host.

const KEY = 'a-key-that-nobody-may-see'
const ROWS = 120

let app: TestApp
let notes: NotePage
let run: RunHistory
let proxy: Server
let services: Awaited<ReturnType<typeof startTranslationServices>>
let events: unknown[][]

const panel = () => app.page.getByRole('dialog', { name: 'Translation' })
const button = (name: string | RegExp) => panel().getByRole('button', { name, exact: true })
/**
 * Reads the stored run afresh at each call, so the checks see what was saved and not what the page
 * shows. A run that has no translation yet counts as an empty list.
 */
const translation = async () => (await app.database<RunHistory>('runHistory.getOne', run.id)).translation ?? []

/**
 * Listens on port 0, so the system picks a free one. The address can be read only once the server
 * is listening, hence the wait before the return.
 */
async function startProxy(): Promise<number> {
  proxy = createServer().listen(0, '127.0.0.1')
  proxy.on('connect', ({ url }, client) => {
    // For CONNECT, Node gives the bare target as the url, with the port written out. Any other
    // host is refused with a 502, so a request meant for elsewhere can't reach the double.
    if (url !== 'translator.test:80') return void client.end('HTTP/1.1 502 Bad Gateway\r\n\r\n')
    // The 200 is sent once the upstream is connected. The client takes it as leave to start
    // sending, so an earlier answer would promise a tunnel that may not come about.
    const upstream = connect(services.port, '127.0.0.1', () => client.write('HTTP/1.1 200 OK\r\n\r\n'))
    upstream.pipe(client).pipe(upstream)
    // A socket error without a listener would be thrown and end the test process. Resets are
    // expected here, since one case destroys its response on purpose.
    for (const socket of [client, upstream]) socket.on('error', () => {})
  })
  await once(proxy, 'listening')
  return (proxy.address() as AddressInfo).port
}

async function openPanel(): Promise<void> {
  await app.page.getByTestId('note-translation').click()
  await panel().waitFor()
}

async function choose(service: string): Promise<void> {
  await panel().getByRole('combobox', { name: 'Service' }).click()
  // The name must end or be followed by a space: "DeepL" and "DeepL Free" would match, "DeepLX"
  // would not.
  await app.page.getByRole('option', { name: new RegExp(`^${service}( |$)`) }).click()
}

const storage = () => app.page.evaluate(() => JSON.stringify(localStorage))

/** Every file that the application wrote, with its browser's profile. */
function writtenTexts(folder = app.userData): string {
  // Latin-1 turns each byte into one character, so binary files can be searched as well and an
  // ASCII key in them is found. The filter isn't tied to the end of the name, so "model.onnx.part"
  // is left out too.
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !/\.(wav|onnx|node|so|zip)/.test(entry.name))
    .map((entry) => readFileSync(join(entry.parentPath, entry.name), 'latin1'))
    .join('\n')
}

beforeAll(async () => {
  services = await startTranslationServices()
  app = await startApp({ env: { QM_TRANSLATOR_URL: 'http://translator.test' } })
  notes = new NotePage(app)
  const proxyPort = await startProxy()
  // The service's address uses a .test name, which public DNS doesn't resolve. A translation can
  // therefore succeed only if the request honours this proxy setting.
  await app.action('linkTranscription.updateDownloadConfig', {
    proxy: { enabled: true, protocol: 'http', host: '127.0.0.1', port: proxyPort, username: '' },
  })
  const clips = join(app.userData, 'data', 'clips')
  // Not recursive, so the data folder must exist already. That holds because the app has been
  // started above.
  mkdirSync(clips)
  const filePath = await recordSpeech(join(clips, 'talk.wav'), [2])
  const note = { name: 'Talk', filePath, fileType: AudioFileType.File, spaceId: 1 }
  const media = await app.database<Media>('media.addOne', note)
  run = await app.database<RunHistory>('runHistory.addOne', media.id, transducerParams())
  const texts = Array.from({ length: ROWS }, (_, index) => `Line ${index + 1}.`)
  // The segments are stored directly, so the note has a finished transcript without an engine
  // having heard it. The reload then lets the page read what was written behind its back.
  await app.database('runHistory.finishRun', run.id, segmentsOf(...texts))
  await app.page.reload()
  events = await app.collectEvents('translation.manual-job-updated')
  await notes.open('Talk')
})

beforeEach(() => {
  // Empties the list in place, so the double and the tests go on sharing the same array.
  services.calls.length = 0
  services.answer = undefined
})

afterAll(async () => {
  // The optional calls matter when the setup fails half way: what was never started is skipped,
  // and the first error stays the one that is seen.
  await app?.dispose()
  services?.close()
  proxy?.close()
  proxy?.closeAllConnections()
})

test('with a key of their own, somebody translates, stops, and goes on with the missing lines', async () => {
  await openPanel()
  await choose('DeepL')
  await panel().getByRole('textbox', { name: 'API key' }).fill(KEY)
  await button('Test').click()
  await app.page.getByText('The key works').waitFor()
  expect(services.calls[0]?.headers.authorization).toBe(`DeepL-Auth-Key ${KEY}`)

  await panel().getByRole('combobox', { name: 'Translate into' }).click()
  await app.page.getByRole('option', { name: 'German' }).click()
  // Drops the request made by the key test, so the count used in the next statement starts with
  // the translation itself.
  services.calls.length = 0
  // A true result means that the hook has taken over the reply. The first request gets false and
  // is translated by the double; the second gets true and nobody answers it, so the job hangs
  // there until it is stopped.
  services.answer = () => services.calls.length > 1
  await button('Translate').click()
  await notes.transcript.getByText('[DE] Line 1.').waitFor()
  await button(/^Stop \d+%$/).click()
  await button('Translate the rest').waitFor()
  // The one answered request brought 50 lines. The pending one must add none when it is stopped.
  expect((await translation()).filter(Boolean)).toHaveLength(50)
  expect(await flawsOf(app.page)).toEqual([])

  services.calls.length = 0
  services.answer = undefined
  await button('Translate the rest').click()
  await button('Translate again').waitFor()
  expect(services.calls.map(({ texts }) => texts[0])).toEqual(['Line 51.', 'Line 101.'])
  expect((await translation()).every(Boolean)).toBe(true)
  await app.page.keyboard.press('Escape')
})

test('an edited segment alone is translated again, and the key outlives a restart without being seen', async () => {
  await notes.setEditing(true)
  await notes.field(1).fill('Another line.')
  await notes.setEditing(false)
  await openPanel()
  // The offer changes back from "Translate again" because the edit has made that segment's
  // translation void, while the others are kept.
  await button('Translate the rest').waitFor()

  expect(JSON.stringify(events) + (await storage())).not.toContain(KEY)
  await app.restart()
  await notes.open('Talk')
  await openPanel()
  // The panel tells by a placeholder that a key is stored, without putting the key into the field.
  await panel().getByPlaceholder('Saved on this computer').waitFor()
  services.calls.length = 0
  await button('Translate the rest').click()
  await notes.transcript.getByText('[DE] Another line.').waitFor()
  await button('Translate again').waitFor()
  // One request with one text: the untouched lines aren't sent along, not even as context.
  expect(services.calls.map(({ texts }) => texts)).toEqual([['Another line.']])
  expect(services.calls[0]?.headers.authorization).toBe(`DeepL-Auth-Key ${KEY}`)
  expect(app.output).not.toContain(KEY)
})

/**
 * The expected messages come from the app's own English texts, so a change of wording there
 * doesn't break these cases.
 */
const { errors, status } = en.translation

// Each answer returns the response object, which is truthy, so the hook below reports the request
// as handled. 456 is the status DeepL uses for a spent quota, and destroy() drops the connection
// without any reply.
test.each<[string, (response: ServerResponse) => unknown, string]>([
  ['a wrong key', (response) => response.writeHead(403).end('Forbidden'), errors.invalidApiKey],
  ['a spent quota', (response) => response.writeHead(456).end('Quota exceeded'), errors.quotaExceeded],
  ['an answer that is no JSON', (response) => response.end('<html>'), status.error],
  ['a line that is cut', (response) => response.destroy(), errors.networkError],
])('%s is told in words, and costs no line', async (_case, answer, text) => {
  const before = await translation()
  services.answer = (_call, response) => Boolean(answer(response))
  await button('Translate again').click()
  // Translating again would replace lines that exist, so the app asks first. Without this click no
  // request would be sent.
  await app.page.getByTestId('global-alert-dialog-confirm-button').click()
  await panel().getByRole('alert').getByText(text).waitFor()
  // The translation was complete beforehand, so a line that was cleared at the start or lost by
  // the failure would show up here.
  expect(await translation()).toEqual(before)
})

test('no file that the application leaves holds the key', async () => {
  await app.quit()
  // The browser's helpers may still be putting their files away.
  await expect.poll(() => app.leftProcesses()).toEqual([])
  expect(writtenTexts()).not.toContain(KEY)
})
