/*
 * Measures how long a streamed answer takes to stand whole on the screen, beside the time in which
 * the bare OpenAI client receives the same answer. Both ask one local server that spreads its
 * pieces over about five seconds, so the ratio shows what the application adds. Before the rounds,
 * the application is given this server as its AI service and reloaded, and one answer goes by
 * unmeasured.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { ListedAiChat } from '@shared/ai/records'
import { AiServiceType } from '@shared/types/enums'
import { OpenAI } from 'openai'
import { startAiServer } from '../../tests/support/ai-server'
import { startApp } from '../../tests/support/app'
import { inSeconds, millisecondsOf, report, sideBySide } from './measure'

const ROUNDS = Number(process.env.QM_BENCH_ROUNDS ?? 3)
const PIECES = 1000
const ANSWER_MS = 5000
const END = 'And that is all.'

const server = await startAiServer()
const app = await startApp()

/** In the rhythm of a fast model, whatever the timer's grain: late pieces catch up. */
server.answer = async function* () {
  const startedAt = performance.now()
  for (let piece = 0; piece < PIECES; piece++) {
    // Piece 500 is due 2,500 ms after the start. Due times count from the start and not from the
    // last piece, so delays of the timer do not add up.
    const early = startedAt + (piece * ANSWER_MS) / PIECES - performance.now()
    if (early > 1) await sleep(early)
    // Every 50th piece ends a paragraph, which makes 20 paragraphs of bold words before the
    // closing sentence.
    yield piece % 50 === 49 ? 'words.\n\n' : `**w${piece}** `
  }
  yield END
}

async function throughTheApplication(): Promise<void> {
  const { page } = app
  await page.getByTestId('ai-chat-sidebar-add-chat-button').click()
  await page.getByTestId('ai-chat-default-message').waitFor()
  // Begun before the question is sent and checked on every animation frame, so the end is noticed
  // within about a frame of its appearance.
  const written = page.waitForFunction(
    (end) => [...document.querySelectorAll('.qm-markdown')].some((text) => text.textContent?.includes(end)),
    END,
    { polling: 'raf' },
  )
  await page.getByTestId('ai-chat-input').filter({ visible: true }).fill('Tell me everything')
  await page.keyboard.press('Enter')
  await written
}

async function withTheBareClient(): Promise<void> {
  const client = new OpenAI({ apiKey: 'none', baseURL: server.url })
  const messages = [{ role: 'user' as const, content: 'Tell me everything' }]
  let text = ''
  for await (const { choices } of await client.chat.completions.create({ model: 'small', messages, stream: true })) {
    text += choices[0]?.delta.content ?? ''
  }
  // A stream that broke off early would otherwise pass for a fast round.
  if (!text.endsWith(END)) throw new Error('The answer is not whole')
}

try {
  const service = { name: 'Bench', service: AiServiceType.LlamaCpp, baseUrl: server.url, model: 'small' }
  await app.database('aiService.addOne', service)
  await app.page.reload()
  await app.page.locator('#loading-screen').waitFor({ state: 'hidden' })
  await app.page.getByRole('navigation').getByRole('button', { name: 'Assistant', exact: true }).click()
  await app.page.getByTestId('ai-chat-default-message').waitFor()
  // The first answer also loads the client and the renderer.
  await throughTheApplication()
  const times = await sideBySide(
    ROUNDS,
    async () => {
      const took = await millisecondsOf(throughTheApplication)
      // Asked for by itself after the first answer, in the same rhythm.
      const isQuiet = async () =>
        (await app.database<ListedAiChat[]>('aiChat.getAll')).every(
          ({ title, messageCount }) => messageCount === 0 || title !== 'New Chat',
        )
      // Waits after the time is taken, until no chat with messages is still called "New Chat", so
      // that the request for a title does not run into the next measurement.
      while (!(await isQuiet())) await sleep(100)
      return took
    },
    () => millisecondsOf(withTheBareClient),
  )
  report('an answer of 1,000 pieces is whole on the screen', { ...inSeconds(times), ratioAtMost: 1.2 })
} finally {
  await app.dispose()
  server.stop()
}
