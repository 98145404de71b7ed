/*
 * Runs a small HTTP server on a free local port that keeps tokens, feedback threads and uploaded
 * files in memory. Each request is read whole and recorded, then checked for a device and an
 * access token, except for signed file addresses. It then goes to the table `answers`, from there
 * to the feedback paths, then to the file paths, and ends as a 404 if none takes it. The returned
 * object shares its state with the handlers, so a test can inspect or change it while the server
 * runs.
 */
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import type { FeedbackMessage, FeedbackThread } from '@shared/types/feedback'

export interface AccountRequest {
  method: string
  path: string
  token: string
  headers: IncomingMessage['headers']
  body: Buffer
}

type Answer = (request: AccountRequest, response: ServerResponse) => void | Promise<void>

const YEAR_MS = 365 * 24 * 60 * 60 * 1000

export function reply(response: ServerResponse, status: number, body?: unknown): void {
  response
    .writeHead(status, { 'Content-Type': 'application/json' })
    .end(body === undefined ? undefined : JSON.stringify(body))
}

/**
 * Stands in for the account server, which exists nowhere that a test could reach. It checks every request's token and
 * device, and takes a refresh token only once. `answers` replaces what it says to a path, such as "POST /api/v1/me".
 */
export async function startAccountServer() {
  let issued = 0
  // This is the only token accepted at the start. Exchanging it gives `access-1` and `refresh-1`,
  // and each later exchange needs the latest refresh token.
  const refreshTokens = new Set(['from-web-site'])
  const accessTokens = new Set<string>()
  const requests: AccountRequest[] = []

  function issueTokens() {
    // The counter rises in the first string and is only read in the second, so both tokens of a
    // pair have the same number.
    const [token, refreshToken] = [`access-${++issued}`, `refresh-${issued}`]
    accessTokens.add(token)
    refreshTokens.add(refreshToken)
    return { token, refreshToken, tokenExpires: Date.now() + YEAR_MS }
  }

  const answers: Record<string, Answer> = {
    'POST /api/v1/auth/refresh-app': ({ token }, response) => {
      // `delete` is true only if the token was still there, so the check and the use are one step.
      // A second try with the same token gets a 401.
      if (refreshTokens.delete(token)) reply(response, 200, issueTokens())
      else reply(response, 401)
    },
    'POST /api/v1/auth/logout': ({ token }, response) => {
      accessTokens.delete(token)
      reply(response, 204)
    },
    'GET /api/v1/me': (_request, response) => reply(response, 200, { userId: 'u-1', email: 'reader@example.org' }),
    'POST /api/v1/ai-chats/available': (_request, response) => reply(response, 204),
    'POST /api/v1/ai-chats/chat': async ({ body }, response) => {
      const { messages } = JSON.parse(String(body))
      const text = `You said: ${messages.at(-1).content}`
      response.writeHead(200, { 'Content-Type': 'text/event-stream' })
      // Byte by byte, so that characters and events are split wherever they can be.
      for (const byte of Buffer.from(`event: text-delta\r\ndata: ${text}\r\n\r\nevent: finish\n\n`)) {
        response.write(Buffer.of(byte))
        // Waiting for the next turn of the event loop lets each byte go out by itself instead of
        // being joined with its neighbours.
        await new Promise((resolve) => setImmediate(resolve))
      }
      response.end()
    },
  }

  const threads: FeedbackThread[] = []
  const messages: Record<string, FeedbackMessage[]> = {}
  const files = new Map<string, { type: string; bytes: Buffer }>()
  const summary = () => {
    // A thread is unread while it waits for the user and has no reading time. `answerThread`
    // brings about both conditions, and marking the thread as read ends the second.
    const unread = threads.filter(({ status, userLastReadAt }) => status === 'waiting_user' && !userLastReadAt)
    return { latestThreadId: threads[0]?.id, hasUnread: unread.length > 0, unreadCount: unread.length }
  }
  const now = () => new Date().toISOString()

  function addMessage(threadId: string, role: string, { content, attachmentMetadata }: Partial<FeedbackMessage>) {
    const list = messages[threadId] ?? []
    messages[threadId] = list
    // The id takes the length before the push, so the first message of thread `t-1` is `m-t-1-0`.
    list.push({
      id: `m-${threadId}-${list.length}`,
      role,
      content: content ?? '',
      attachmentMetadata,
      createdAt: now(),
    })
  }

  /** Every path of the feedback centre. A creation that is repeated makes one thread. */
  function answerFeedback({ method, path, body }: AccountRequest, response: ServerResponse): boolean {
    // For `/api/v1/me/feedbacks/t-1/messages` this gives the id `t-1` and the step `messages`. A
    // path of another kind leaves the id empty and finds no thread, so the function answers false
    // and the caller tries the file paths.
    const [, id = '', step] = /^\/api\/v1\/me\/feedbacks(?:\/([^/]+))?(?:\/([^/]+))?$/.exec(path) ?? []
    const thread = threads.find((one) => one.id === id)
    const sent = method === 'POST' && body.length > 0 ? JSON.parse(String(body)) : {}
    if (path === '/api/v1/me/feedbacks' && method === 'POST') {
      // The id is derived from the client's own request id, which is how a repeated creation is
      // recognized. It gets the existing thread back, and no second message is added.
      const known = threads.find((one) => one.id === `t-${sent.clientRequestId}`)
      const created = known ?? { ...sent, id: `t-${sent.clientRequestId}`, status: 'open', createdAt: now() }
      if (!known) {
        // New threads go to the front, because `summary` takes the first one as the latest.
        threads.unshift(created)
        addMessage(created.id, 'user', sent)
      }
      reply(response, 200, created)
    } else if (path === '/api/v1/me/feedbacks') reply(response, 200, { data: threads })
    else if (id === 'summary') reply(response, 200, summary())
    else if (id === 'init-data') reply(response, 200, { summary: summary(), threads })
    else if (!thread) return false
    else if (step === 'messages' && method === 'POST') {
      addMessage(id, 'user', sent)
      reply(response, 200, {})
    } else if (step === 'messages') reply(response, 200, messages[id])
    else {
      // For a known thread, every step other than `messages` and `close` counts as reading it.
      Object.assign(thread, step === 'close' ? { status: 'closed' } : { userLastReadAt: now() })
      reply(response, 204)
    }
    return true
  }

  /** Takes a file by a signed address, and hands it out by another. */
  function answerFiles({ method, path, headers, body }: AccountRequest, response: ServerResponse): boolean {
    const [, id = ''] = /^\/(?:signed|api\/v1\/feedbacks\/attachments)\/([^/]+)/.exec(path) ?? []
    if (path === '/api/v1/files/upload-url') {
      // The number is the count of files so far: `f-0`, then `f-1`. The empty entry made next
      // reserves the id until the upload fills it, so nothing may be removed from the map.
      const file = { id: `f-${files.size}` }
      files.set(file.id, { type: '', bytes: Buffer.of() })
      reply(response, 200, { file, uploadSignedUrl: `${double.url}/signed/${file.id}` })
    } else if (path.startsWith('/signed/') && method === 'PUT') {
      files.set(id, { type: headers['content-type'] ?? '', bytes: body })
      response.end()
    } else if (path.startsWith('/signed/')) {
      response.writeHead(200, { 'Content-Type': files.get(id)?.type }).end(files.get(id)?.bytes)
    } else if (id) reply(response, 200, { url: `${double.url}/signed/${id}` })
    else return false
    return true
  }

  const server = createServer(async (incoming, response) => {
    const { method = '', url = '', headers } = incoming
    const token = headers.authorization?.replace(/^Bearer /, '') ?? ''
    const path = url.split('?')[0] ?? ''
    const request = { method, path, token, headers, body: await buffer(incoming) }
    // Requests are recorded before any check, so refused ones can be found in `requests` too.
    requests.push(request)
    // A signed address stands for itself: it needs neither a device nor a token.
    if (path.startsWith('/signed/')) return void answerFiles(request, response)
    // The exchange sends a refresh token where others send an access token, so it is exempt here
    // and its own answer does the checking.
    const isExchange = path === '/api/v1/auth/refresh-app'
    if (!headers['device-id']) return reply(response, 400, { message: 'No device' })
    if (!isExchange && !accessTokens.has(token)) {
      double.onRefused()
      return reply(response, 401)
    }
    // The table is read at each request and comes first, so an entry that a test adds later also
    // replaces a feedback or file path.
    const answer = answers[`${method} ${path}`]
    if (answer) await answer(request, response)
    else if (!answerFeedback(request, response) && !answerFiles(request, response))
      reply(response, 404, { status: 404 })
  }).listen(0, '127.0.0.1')
  // The port is chosen by the system and is known only from here on, which is why `double` is
  // built afterwards.
  await once(server, 'listening')

  const double = {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    answers,
    requests,
    threads,
    files,
    /** As the support side does it. */
    answerThread(id: string, content: string) {
      addMessage(id, 'support', { content })
      const thread = threads.find((one) => one.id === id)
      // An unknown id changes no thread, though its message is still kept under that id.
      Object.assign(thread ?? {}, { status: 'waiting_user', lastMessageAt: now(), userLastReadAt: null })
    },
    /** Called before a request with a token that nobody gave out is refused. */
    onRefused: () => {},
    requestsTo: (path: string) => requests.filter((request) => request.path === path),
    /** As if the account had been closed on another device. */
    rejectAllTokens: () => accessTokens.clear(),
    stop() {
      // Connections kept alive by clients would otherwise hold the server open after `close`.
      server.closeAllConnections()
      server.close()
    },
  }
  return double
}

export type AccountServer = Awaited<ReturnType<typeof startAccountServer>>
