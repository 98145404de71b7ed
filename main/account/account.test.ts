/*
 * Runs sign-in, token renewal, sign-out and the built-in chat against an account server started
 * for each test, with in-memory windows in place of real ones. Requests go through the real client
 * code; a test changes the server's behaviour by replacing an entry in server.answers, keyed by
 * method and path. The tokens live in the shared configStore, so they are cleared after each test,
 * or the next one would begin signed in. What a page would have heard is read back with
 * receivedOn.
 */
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { BUILD } from '@shared/build-settings'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type AccountServer, reply, startAccountServer } from '../../tests/support/account-server'
import { destroyAllWindows, openMemoryWindow, receivedOn } from '../../tests/support/memory-windows'
import { aiChatAction } from './ai-chat.action'
import { auth } from './auth'
import { serverJsonRequest, tokenExpireTime } from './server-client'
import { buildLoginUrl, userAction } from './user.action'

vi.mock('@platform', () => import('@platform/testing'))

/**
 * Characters outside ASCII take several bytes in UTF-8, so a reply cut at any byte also cuts
 * through them.
 */
const CHAT = { requestId: 'c', messages: [{ role: 'user', content: 'Grüße, 世界' }] }

let server: AccountServer
let main: ReturnType<typeof openMemoryWindow>

beforeEach(async () => {
  server = await startAccountServer()
  BUILD.accountServerUrl = server.url
  // buildLoginUrl is expected to keep only the origin of this address, since its result has no
  // '/en/home'.
  Object.assign(CONFIG, { hasAccount: true, websiteUrl: 'https://quillmere.example/en/home' })
  main = openMemoryWindow(Windows.MainWindow)
})

afterEach(() => {
  server.stop()
  destroyAllWindows()
  configStore.setAuthToken(null)
})

const signIn = () => userAction.verifyLogin('from-web-site')
/**
 * Puts the expiry one millisecond inside the renewal margin, so the next request that needs the
 * token renews it first.
 */
const letTokenRunOut = () =>
  configStore.setAuthToken({ ...configStore.getValue('auth')!, tokenExpires: Date.now() + tokenExpireTime - 1 })

test('a sign-in link is exchanged once for tokens, and says whose account it is', async () => {
  expect(buildLoginUrl()).toBe('https://quillmere.example/auth/app?from=app')
  expect([await signIn(), await auth.getUserInfo()]).toEqual([true, { userId: 'u-1', email: 'reader@example.org' }])
  expect(userAction.getUserData().userInfo?.email).toBe('reader@example.org')
  expect([receivedOn(main, Channel.UserLoginStart), receivedOn(main, Channel.UserLoginSuccess)]).toHaveLength(2)

  expect([await userAction.verifyLogin(null), userAction.getUserData().userInfo]).toMatchObject([false, {}])
  // The link has been used up, and whoever is signed in stays so.
  expect([await signIn(), userAction.getUserData().userInfo?.email]).toEqual([false, 'reader@example.org'])
})

test('a renewal that fails is no failure while the token is good, and a silent server keeps nobody signed in', async () => {
  await signIn()
  letTokenRunOut()
  // The renewal gets a 500, yet the request below must still succeed with the token at hand.
  server.answers['POST /api/v1/auth/refresh-app'] = (_request, response) => reply(response, 500, 'down')
  expect(await serverJsonRequest('/api/v1/me', { withAuth: true })).toMatchObject({ userId: 'u-1' })
  // This handler never replies, so logout has to end by itself and still clear the user data.
  server.answers['POST /api/v1/auth/logout'] = () => {}
  await userAction.logout()
  expect(userAction.getUserData()).toEqual({})
})

test('signing out works without the server', async () => {
  await signIn()
  server.stop()
  await userAction.logout()
  // The page is told once, with no payload, though the server is already stopped.
  expect([userAction.getUserData(), receivedOn(main, Channel.UserLogout)]).toEqual([{}, [undefined]])
})

test('a token near its end is renewed once for all requests that need it', async () => {
  await signIn()
  letTokenRunOut()
  await Promise.all([1, 2, 3].map(() => serverJsonRequest('/api/v1/me', { withAuth: true })))
  // One of the two calls is the exchange made by signIn; the other is the single renewal that the
  // three requests share.
  expect(server.requestsTo('/api/v1/auth/refresh-app')).toHaveLength(2)
  expect(new Set(server.requestsTo('/api/v1/me').map(({ token }) => token))).toEqual(new Set(['access-2']))
})

test('neither a late renewal nor a late refusal touches what the user has done since', async () => {
  await signIn()
  letTokenRunOut()
  const { answers } = server
  const renew = answers['POST /api/v1/auth/refresh-app']!
  answers['POST /api/v1/auth/refresh-app'] = async (...call) => {
    // Stands for a sign-out while the renewal is under way. The renewed tokens then arrive late
    // and must not be stored.
    configStore.setAuthToken(null)
    await renew(...call)
  }
  await serverJsonRequest('/api/v1/me', { withAuth: true }).catch(() => {})
  expect(configStore.getValue('auth')).toBeNull()

  // An expiry this far off keeps renewal out of the way, so only the refusal is tested.
  const newer = { token: 'newer', refreshToken: 'r', tokenExpires: Number.MAX_SAFE_INTEGER }
  // The newer token is stored while the server is refusing the request that was sent with the
  // earlier state.
  server.onRefused = () => configStore.setAuthToken(newer)
  // The request starts once with an older token and once with none; in both cases the refusal must
  // leave the newer token alone.
  for (const earlier of [{ ...newer, token: 'older' }, null]) {
    configStore.setAuthToken(earlier)
    await expect(serverJsonRequest('/api/v1/me', { withAuth: true })).rejects.toThrow('Unauthorized')
    expect(configStore.getValue('auth')).toEqual(newer)
  }
})

// The last column holds the values of ChatAvailability. Both refusals come with status 422 and
// differ only in their code, which separates 2 from 3.
test.each([
  ['signed out', () => configStore.setAuthToken(null), 1],
  ['at the limit', () => refuseChat('available_chat_count_zero'), 2],
  ['refused for another reason', () => refuseChat('closed'), 3],
  ['ready', () => {}, 0],
])('the built-in chat says that it is %s', async (_case, arrange, code) => {
  await signIn()
  arrange()
  expect(await aiChatAction.available()).toBe(code)
})

const refuseChat = (code: string) => {
  server.answers['POST /api/v1/ai-chats/available'] = (_request, response) =>
    reply(response, 422, { status: 422, errors: { code } })
}

test('an answer that comes byte by byte reaches the page that asked, and no other', async () => {
  await signIn()
  const other = openMemoryWindow(Windows.CaptionWindow)
  await aiChatAction.startOfficialChat(CHAT, main.sender)
  // A single chunk is expected, because text is passed on per finished event and not per piece
  // received.
  expect(receivedOn(main, Channel.OfficialAiChatChunk)).toEqual([{ requestId: 'c', chunk: 'You said: Grüße, 世界' }])
  expect(receivedOn(main, Channel.OfficialAiChatClose)).toEqual([{ requestId: 'c' }])
  expect(other.page.received).toEqual([])
})

test.each([
  ['the user stops it', () => aiChatAction.abortOfficialChat('c')],
  ['its page is reloaded', () => main.sender.end('reloaded')],
])('a chat closes its connection and says nothing more when %s', async (_case, end) => {
  await signIn()
  let closed = false
  server.answers['POST /api/v1/ai-chats/chat'] = (_request, response) => {
    response.once('close', () => (closed = true))
    // One event is written and the response stays open, so the chat can end only from this side.
    response.write('event: reasoning-delta\ndata: hm\n\n')
  }
  const chat = aiChatAction.startOfficialChat(CHAT, main.sender)
  // The two chunks are the '<think>' mark and 'hm'. Waiting for both makes sure that the chat is
  // running before it is ended.
  await expect.poll(() => receivedOn(main, Channel.OfficialAiChatChunk)).toHaveLength(2)
  end()
  await chat
  await expect.poll(() => closed).toBe(true)
  // Neither a close nor an error may follow, since the end came from the user or the page.
  expect([Channel.OfficialAiChatClose, Channel.OfficialAiChatError].flatMap((one) => receivedOn(main, one))).toEqual([])
})

test('a connection that breaks off is told as such', async () => {
  await signIn()
  server.answers['POST /api/v1/ai-chats/chat'] = (_request, response) => {
    // The connection is destroyed once the event has been written, so the body breaks off instead
    // of ending.
    response.write('data: half\n\n', () => response.destroy())
  }
  await aiChatAction.startOfficialChat(CHAT, main.sender)
  expect(receivedOn(main, Channel.OfficialAiChatError)).toEqual([{ requestId: 'c', error: 'Network error' }])
})
