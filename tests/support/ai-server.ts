/*
 * Serves several chat protocols from one local port, over HTTP and WebSocket, with answers that
 * the test supplies. An HTTP request is recorded, checked for its key and its content, and then
 * either answered with a list of models or streamed, each piece put into the frame of the protocol
 * that its path selects. Questions over a socket go through `serveLMStudio` but end in the same
 * `requests` and the same `answer`. Since `answer` and `beforeHead` are looked up on the returned
 * object at each use, a test may replace them at any time.
 */
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import type { AiMessage } from '@shared/ai/records'
import { type WebSocket, WebSocketServer } from 'ws'

export interface AiRequest {
  path: string
  headers: IncomingMessage['headers']
  model?: string
  /** Empty for a list of models. */
  messages: AiMessage[]
  /** Completes when the client has gone before the answer was complete. */
  abandoned: Promise<void>
}

/** The pieces of an answer. To throw breaks the connection off, a `Refusal` before the first piece refuses. */
type Answer = (request: AiRequest) => Iterable<string> | AsyncIterable<string>

/**
 * Carries the HTTP status to the `catch` in `answer`, which tells a refusal from other errors by
 * this class.
 */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message)
  }
}

/**
 * `frame` wraps each piece, `end` follows once after the last, and `refusal` gives the body of an
 * error in the form that the protocol uses.
 */
interface Protocol {
  frame(piece: string): string
  end: string
  refusal(message: string): unknown
}

/**
 * The event's name is repeated from the `type` in its data, so the two cannot differ.
 */
const event = (data: object) => `event: ${(data as { type?: string }).type}\ndata: ${JSON.stringify(data)}\n\n`
const line = (data: object) => `${JSON.stringify(data)}\n`
const chunk = (delta: object, finish_reason: string | null = null) =>
  `data: ${JSON.stringify({ id: 'c', object: 'chat.completion.chunk', choices: [{ index: 0, delta, finish_reason }] })}\n\n`

/** A piece that begins with "~" is reasoning, where the protocol has a place for it; with "~~", by its newer name. */
const PROTOCOLS: Record<string, Protocol> = {
  '/chat/completions': {
    frame(piece) {
      // The number of leading tildes picks the field: "hi" becomes `content`, "~hm"
      // `reasoning_content` and "~~hm" `reasoning`. The `s` flag lets a piece contain line breaks.
      const [, mark = '', text = ''] = /^(~*)(.*)$/s.exec(piece) ?? []
      return chunk({ reasoning: null, [['content', 'reasoning_content', 'reasoning'][mark.length] ?? '']: text })
    },
    end: `${chunk({}, 'stop')}data: [DONE]\n\n`,
    refusal: (message) => ({ error: { message, type: 'invalid_request_error' } }),
  },
  '/v1/messages': {
    frame: (piece) => event({ type: 'content_block_delta', index: 0, delta: { type: 'text_delta', text: piece } }),
    end: event({ type: 'message_stop' }),
    refusal: (message) => ({ type: 'error', error: { type: 'invalid_request_error', message } }),
  },
  '/api/chat': {
    frame: (piece) => line({ message: { role: 'assistant', content: piece }, done: false }),
    end: line({ message: { role: 'assistant', content: '' }, done: true }),
    refusal: (message) => ({ error: message }),
  },
}

/**
 * Stands in for the AI services, which no test can reach: the protocols of OpenAI, Anthropic, Ollama and LM Studio at
 * one address. Each request is checked as strictly as the real ones do.
 */
export async function startAiServer({ models = ['small', 'large'], key = '' } = {}) {
  const requests: AiRequest[] = []

  // Paths under `/v1/` send the key in `x-api-key`, the others as a bearer token. If the server
  // was started without a key, any is accepted, but `/models` and `/chat/completions` still demand
  // that one is sent. The paths under `/api/` then need none.
  function checkKey(path: string, { authorization, 'x-api-key': apiKey }: IncomingMessage['headers']): void {
    const isAnthropic = path.startsWith('/v1/')
    const sent = isAnthropic ? String(apiKey ?? '') : authorization?.replace(/^Bearer /, '')
    if (key && sent !== key) throw new Refusal(401, `Incorrect API key provided: ${sent}`)
    if (!isAnthropic && !path.startsWith('/api/') && !sent) throw new Refusal(401, 'No API key provided')
  }

  function checkChat(path: string, body: Record<string, unknown>, headers: IncomingMessage['headers']): AiMessage[] {
    const {
      model,
      messages,
      max_tokens: longest,
    } = body as { model: string; messages: AiMessage[]; max_tokens?: number }
    if (!models.includes(model)) throw new Refusal(404, `The model "${model}" does not exist`)
    // A body without `messages` fails here with an ordinary error, not a `Refusal`, so the
    // connection is broken off instead of answered.
    if (messages.some(({ content }) => !content)) throw new Refusal(400, 'messages: text content must not be empty')
    // Even positions must be the user's and odd ones the assistant's. User, assistant, user
    // passes; a system message is refused wherever it stands.
    if (messages.some(({ role }, index) => role !== (index % 2 ? 'assistant' : 'user')))
      throw new Refusal(400, 'Conversation roles must alternate user/assistant/user/assistant/...')
    if (path === '/v1/messages' && (!longest || !headers['anthropic-version']))
      throw new Refusal(400, 'Incomplete request')
    return messages
  }

  // Only the last list gives a name that differs from the id. A client that sends back "SMALL"
  // instead of "small" gets a 404 from `checkChat`, because the comparison minds the case.
  const lists: Record<string, () => object> = {
    '/models': () => ({ object: 'list', data: models.map((id) => ({ id, object: 'model' })) }),
    '/v1/models': () => ({ data: models.map((id) => ({ id, type: 'model' })), has_more: false }),
    '/api/tags': () => ({ models: models.map((name) => ({ name: name.toUpperCase(), model: name })) }),
  }

  async function answer(incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    const { url: path = '', headers } = incoming
    const body = incoming.method === 'POST' ? JSON.parse(await text(incoming)) : {}
    const abandoned = new Promise<void>((resolve) => {
      // The response also closes after a complete answer. `writableFinished` tells the two apart,
      // and in that case the promise stays open for good.
      response.once('close', () => response.writableFinished || resolve())
    })
    const request: AiRequest = { path, headers, model: body.model, messages: body.messages ?? [], abandoned }
    requests.push(request)
    try {
      const isChat = Object.hasOwn(PROTOCOLS, path) && incoming.method === 'POST'
      // Nothing has been sent yet, so a test can hold the answer back here, or throw a `Refusal`
      // to choose the status.
      await double.beforeHead(request)
      checkKey(path, headers)
      if (!isChat) {
        const list = lists[path]
        if (!list) throw new Refusal(404, `No such place: ${path}`)
        response.setHeader('content-type', 'application/json').end(JSON.stringify(list()))
        return
      }
      // From here on, `request` holds the messages that passed the checks.
      request.messages = checkChat(path, body, headers)
      if (body.stream) await stream(request, response)
      else response.setHeader('content-type', 'application/json').end(JSON.stringify({ choices: [{ message: {} }] }))
    } catch (error) {
      // Once the head is out, the status can no longer change, so a late failure can only show as
      // a broken connection. An error that is no `Refusal` ends the same way even before the head.
      if (response.headersSent || !(error instanceof Refusal)) return void response.destroy()
      // A path without a protocol, such as a list of models, gets the error form of
      // `/chat/completions`.
      const { refusal } = PROTOCOLS[path] ?? PROTOCOLS['/chat/completions']!
      // The second header asks clients that heed it not to try again, so that one refusal stays
      // one request.
      response.writeHead(error.status, { 'content-type': 'application/json', 'x-should-retry': 'false' })
      response.end(JSON.stringify(refusal(error.message)))
    }
  }

  async function stream(request: AiRequest, response: ServerResponse): Promise<void> {
    const { frame, end } = PROTOCOLS[request.path]!
    const type = request.path === '/api/chat' ? 'application/x-ndjson' : 'text/event-stream'
    for await (const piece of double.answer(request)) {
      // Leaving the loop also closes the iterator, so a generator of the test gets to run its
      // `finally` when the client has gone.
      if (response.destroyed) return
      // The head waits for the first piece. Until then the answer can still throw a `Refusal` and
      // have it sent with its own status.
      if (!response.headersSent) response.writeHead(200, { 'content-type': type })
      response.write(frame(piece))
    }
    // An answer without any pieces has not sent its head yet, but still needs a proper end.
    if (!response.headersSent) response.writeHead(200, { 'content-type': type })
    response.end(end)
  }

  const server = createServer((incoming, response) => void answer(incoming, response)).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const address = `127.0.0.1:${(server.address() as AddressInfo).port}`

  // The sockets share the port of the HTTP server, which passes them the requests that ask for an
  // upgrade.
  const sockets = new WebSocketServer({ server })
  sockets.on('connection', (socket, { url: path = '', headers }) => {
    // One promise serves all questions of a socket and completes when that socket closes.
    const abandoned = once(socket, 'close').then(() => {})
    // Questions that come this way pass neither `checkKey` nor `checkChat`, and `beforeHead` is
    // not called for them.
    serveLMStudio(socket, models, (model, messages) => {
      const request: AiRequest = { path, headers, model, messages, abandoned }
      requests.push(request)
      return double.answer(request)
    })
  })

  const double = {
    url: `http://${address}`,
    socketUrl: `ws://${address}`,
    requests,
    /** What it was asked, without lists of models. */
    questions: () => requests.filter(({ messages }) => messages.length > 0),
    answer: (({ messages }) => ['You ', 'said: ', messages.at(-1)?.content ?? '']) as Answer,
    beforeHead: async (_request: AiRequest): Promise<void> => {},
    stop() {
      sockets.close()
      server.closeAllConnections()
      server.close()
    },
  }
  return double
}

export type AiServer = Awaited<ReturnType<typeof startAiServer>>

/**
 * The key of the model doubles as its identifier and its instance reference, so `predict` can take
 * the reference it is sent as the name of the model.
 */
const infoOf = (modelKey: string) => ({
  type: 'llm',
  modelKey,
  identifier: modelKey,
  instanceReference: modelKey,
  format: 'gguf',
  displayName: modelKey.toUpperCase(),
  path: modelKey,
  sizeBytes: 1,
  vision: false,
  trainedForToolUse: false,
  maxContextLength: 4096,
  contextLength: 4096,
})

interface Prediction {
  modelSpecifier: { instanceReference: string }
  history: { messages: { role: AiMessage['role']; content: { text: string }[] }[] }
}

type Ask = (model: string, messages: AiMessage[]) => ReturnType<Answer>

/** Speaks of nothing but loaded models and answers. */
function serveLMStudio(socket: WebSocket, models: string[], ask: Ask): void {
  const send = (message: object) => socket.send(JSON.stringify(message))
  const toChannel = (channelId: number, message: object) => send({ type: 'channelSend', channelId, message })
  // Channels are told apart by their number within one socket, so each connection has a set of its
  // own.
  const cancelled = new Set<number>()

  async function predict(channelId: number, { modelSpecifier, history }: Prediction) {
    const model = modelSpecifier.instanceReference
    // A message may come in several parts. They are joined into one string, so that tests see the
    // same form as from the other protocols.
    const messages = history.messages.map(({ role, content }) => ({
      role,
      content: content.map(({ text }) => text).join(''),
    }))
    for await (const content of ask(model, messages)) {
      // A cancellation takes effect at the next piece. Such a channel gets neither a success nor a
      // close from here.
      if (cancelled.has(channelId)) return
      const fragment = { content, tokensCount: 1, containsDrafted: false, reasoningType: 'none', isStructural: false }
      toChannel(channelId, { type: 'fragment', fragment })
    }
    const empty = { fields: [] }
    const stats = { stopReason: 'eosFound' }
    const done = { stats, modelInfo: infoOf(model), loadModelConfig: empty, predictionConfig: empty }
    // The result has to go out before the channel is closed, as nothing can follow on it
    // afterwards.
    toChannel(channelId, { type: 'success', ...done })
    send({ type: 'channelClose', channelId })
  }

  // Each message is recognized by the first mark that fits, and one that fits none is ignored. Any
  // `rpcCall` is answered with the list of models, and `getOrLoad` reports any identifier as
  // loaded. Predictions are not awaited, so a cancel can arrive while one is running; if its
  // answer throws, even a `Refusal`, the whole socket is terminated.
  socket.on('message', (data) => {
    const message = JSON.parse(String(data))
    if (message.authVersion) send({ success: true })
    else if (message.type === 'rpcCall') send({ type: 'rpcResult', callId: message.callId, result: models.map(infoOf) })
    else if (message.endpoint === 'getOrLoad') {
      const { identifier } = message.creationParameter
      toChannel(message.channelId, { type: 'alreadyLoaded', info: infoOf(identifier) })
      send({ type: 'channelClose', channelId: message.channelId })
    } else if (message.endpoint === 'predict')
      void predict(message.channelId, message.creationParameter).catch(() => socket.terminate())
    else if (message.message?.type === 'cancel') cancelled.add(message.channelId)
  })
}
