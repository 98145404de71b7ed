/*
 * Tests feedback threads and attachments from the action down to a local account server, and opens
 * pictures through the handler of the custom scheme as a page would. Each test begins signed in,
 * because the setup starts a server, points the build settings at it and verifies a login. Tests
 * replace single answers of the server to reach the failure paths, then look at the requests and
 * files that it recorded.
 */
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { handleSchemeRequest } from '@main/shell/serving/custom-scheme'
import { BUILD } from '@shared/build-settings'
import { FeedbackType } from '@shared/types/enums'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type AccountServer, reply, startAccountServer } from '../../tests/support/account-server'
import { feedbackAction } from './feedback.action'
import { userAction } from './user.action'

vi.mock('@platform', () => import('@platform/testing'))

/**
 * With latin1, '\x89' is one byte; as UTF-8 it would become two. The tests compare these bytes
 * exactly.
 */
const PICTURE = Buffer.from('\x89PNG and more', 'latin1')
const upload = (type = 'image/png') =>
  feedbackAction.uploadAttachment({ file: { name: 'a.png', type, size: PICTURE.length, buffer: PICTURE } })
const THREAD = { type: FeedbackType.Issue, content: 'It hangs', log: '', includeLog: false }

let server: AccountServer

beforeEach(async () => {
  server = await startAccountServer()
  BUILD.accountServerUrl = server.url
  Object.assign(CONFIG, { hasAccount: true, websiteUrl: 'https://quillmere.example' })
  await userAction.verifyLogin('from-web-site')
})
afterEach(() => {
  server.stop()
  configStore.setAuthToken(null)
})

test('a thread whose request got no answer is asked for again under the same id', async () => {
  const refusal = new TypeError('fetch failed', { cause: { code: 'ECONNREFUSED' } })
  // Only the next fetch is refused, so the second attempt reaches the real server after the first
  // retry delay.
  vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(refusal)
  const { thread } = await feedbackAction.createForUser(THREAD)
  // One thread, with the id that was returned, shows that the retry created no second one.
  expect(server.threads.map(({ id }) => id)).toEqual([thread.id])

  server.answers['POST /api/v1/me/feedbacks'] = (_request, response) => reply(response, 500, 'down')
  await expect(feedbackAction.createForUser(THREAD)).rejects.toThrow('down')
  // One request comes from the retry above and one from the 500. The refused attempt never reached
  // the server, and the 500 is not repeated.
  expect(server.requestsTo('/api/v1/me/feedbacks')).toHaveLength(2)
})

test('a picture goes to its signed address without the account, or by a form to a server that has none', async () => {
  const signed = await upload()
  expect(server.files.get(signed.id)).toEqual({ type: 'image/png', bytes: PICTURE })
  const put = server.requests.find(({ method }) => method === 'PUT')
  // The put must carry neither the token nor the device's header, since the signed address is
  // enough.
  expect([put?.token, put?.headers['device-id']]).toEqual(['', undefined])

  server.answers['POST /api/v1/files/upload-url'] = (_request, response) =>
    reply(response, 400, { errors: { code: 'presignedUploadNotSupported' } })
  // The picture has to be found unchanged inside the form's raw body.
  server.answers['POST /api/v1/files/upload'] = ({ body }, response) => {
    expect(body.includes(PICTURE)).toBe(true)
    reply(response, 200, { file: { id: 'by-form' } })
  }
  expect(await upload()).toEqual({ id: 'by-form' })
})

test('pages get a picture by an address of ours, and nothing that only claims to be one', async () => {
  // Uploads a file under the given type, asks for its address and loads that address. The host of
  // the server must not show in it.
  const open = async (type: string) => {
    const { url = '' } = await feedbackAction.getAttachmentUrl((await upload(type)).id)
    expect(url).not.toContain('127.0.0.1')
    return handleSchemeRequest(new Request(url))
  }
  const picture = await open('image/png')
  expect([Buffer.from(await picture.arrayBuffer()), picture.headers.get('content-security-policy')]).toEqual([
    PICTURE,
    'sandbox',
  ])
  // The bytes are the same as before and only the type differs, so it is the declared type that
  // gets the file refused.
  await expect(open('text/html')).rejects.toThrow('Not an image')
})

test('an id stays one step of its path', async () => {
  await expect(feedbackAction.getMessages('..')).rejects.toThrow('Not an id')
  // Whether the server knows this id does not matter; only the path that it received is examined.
  await feedbackAction.getMessages('a/../../me').catch(() => {})
  expect(server.requests.at(-1)?.path).toBe('/api/v1/me/feedbacks/a%2F..%2F..%2Fme/messages')
})

test.each([
  ['nothing', 404, ''],
  ['a page', 404, '<html>Not found</html>'],
  ['a record of its own', 405, '{"error":"Not allowed"}'],
  ['a text', 501, 'Not implemented'],
])('a server without initial data is told by its status, though it answers with %s', async (_what, status, body) => {
  // The body is written raw, because the cases cover empty, HTML, JSON and plain text replies, and
  // none of them may change the outcome.
  server.answers['GET /api/v1/me/feedbacks/init-data'] = (_request, response) =>
    void response.writeHead(status).end(body)
  // The anchors demand that the message is the status and nothing else, since the page has only
  // the message to go by.
  await expect(feedbackAction.getInitData()).rejects.toThrow(new RegExp(`^${status}$`))
})
