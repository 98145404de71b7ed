/*
 * Runs the application's chat against a llama.cpp server on this machine: an answer about a
 * transcribed recording, an answer that is stopped, and a question that is too long. The setup
 * waits until the server is healthy and then starts the application, which learns the address
 * through a service record in its database. The questions share one chat, so their order matters:
 * the position of a message counts the earlier answers. Without QM_REAL_AI the setup does nothing
 * and the test is skipped.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { AiServiceType } from '@shared/types/enums'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realAiServer } from '../scripts/setup/real-ai-server'
import { startApp, type TestApp } from './support/app'
import { recordSpeech, SENTENCES } from './support/librivox'
import { installTinyModel } from './support/models'
import { waitFor } from './support/wait'

const IS_WANTED = Boolean(process.env.QM_REAL_AI)
const WHY_NOT = 'skipped: set QM_REAL_AI=1 to compile llama.cpp, which takes a quarter of an hour of processor time'

/** The model's own form of a conversation, with the refusal that Gemma's and Mistral's have. */
const STRICT_TEMPLATE = `{% for message in messages %}
{%- if (message.role == 'user') != (loop.index0 % 2 == 0) %}
{{- raise_exception('Conversation roles must alternate user/assistant/user/assistant/...') }}
{%- endif %}
{{- '<|im_start|>' + message.role + '\\n' + message.content + '<|im_end|>\\n' }}
{%- endfor %}
{%- if add_generation_prompt %}{{ '<|im_start|>assistant\\n' }}{% endif %}`

let app: TestApp | undefined
let server: ChildProcess | undefined
let url = ''

/**
 * Port 0 lets the system pick a free port. The probe has to be closed before the number is
 * returned, or the server could not bind to it.
 */
async function freePort(): Promise<number> {
  const probe = createServer().listen(0, '127.0.0.1')
  await waitFor('a free port', () => probe.listening)
  const { port } = probe.address() as { port: number }
  await new Promise((resolve) => probe.close(resolve))
  return port
}

beforeAll(async () => {
  if (!IS_WANTED) return
  const { program, model } = await realAiServer()
  const port = await freePort()
  url = `http://127.0.0.1:${port}`
  // Its threads wait actively: one for each core would stall a busy machine.
  const options = ['--ctx-size', '2048', '--parallel', '1', '--temp', '0', '--threads', '2']
  // With this template, two turns of the same role in a row make raise_exception fail the request
  // instead of passing unnoticed.
  const template = ['--jinja', '--chat-template', STRICT_TEMPLATE]
  server = spawn(program, ['--model', model, '--host', '127.0.0.1', '--port', String(port), ...options, ...template])
  // A refused connection becomes undefined and an unhealthy answer has a false ok; both keep the
  // wait going.
  await waitFor('the AI server', async () => (await fetch(`${url}/health`).catch(() => undefined))?.ok)
  app = await startApp({ prepare: (userData) => installTinyModel(join(userData, 'data', 'models')) })
})

// Both may be unset, when the test is skipped or the setup failed half-way.
afterAll(async () => {
  await app?.dispose()
  server?.kill()
})

test.skipIf(!IS_WANTED)(`a real model answers about a note (${IS_WANTED ? 'llama.cpp' : WHY_NOT})`, async () => {
  if (!app) throw new Error('The application did not start')
  const { page } = app
  const shown = (testId: string) => page.getByTestId(testId).filter({ visible: true })
  const ask = async (text: string) => {
    await shown('ai-chat-input').fill(text)
    await page.keyboard.press('Enter')
  }
  const service = { name: 'Real', service: AiServiceType.LlamaCpp, baseUrl: `${url}/v1`, model: 'smollm2' }
  await app.database('aiService.addOne', service)
  await page.reload()
  await page.locator('#loading-screen').waitFor({ state: 'hidden' })
  await recordSpeech(join(app.home, 'Reading.mp3'), SENTENCES)
  await app.dropFiles(page.getByTestId('home-dropzone'), [join(app.home, 'Reading.mp3')])
  await page.getByRole('button', { name: 'Confirm', exact: true }).click()
  // A timeout of 0 removes Playwright's limit: the step lasts as long as this machine needs for
  // the transcription.
  await page.getByRole('button', { name: 'Re-transcribe', exact: true }).waitFor({ timeout: 0 })
  await page.getByRole('button', { name: 'Assistant', exact: true }).nth(1).click()
  await page.getByRole('combobox', { name: 'AI service of this chat' }).filter({ visible: true }).click()
  await page.getByRole('option', { name: 'Real' }).click()

  await ask('Who does this text speak about? Answer with one sentence.')
  const answer = shown('ai-chat-message-item-assistant').first()
  await answer.waitFor({ timeout: 0 })
  expect(await answer.getAttribute('data-status')).toBe('normal')
  console.log(`The model said: ${await answer.innerText()}`)

  await ask('Tell a long story about the sea.')
  // Text must have begun to appear before the stop, so that a running answer is cut short and not
  // merely a request.
  await shown('ai-chat-message-streaming').locator('.qm-markdown').waitFor({ timeout: 0 })
  await shown('ai-chat-stop-button').click()
  await shown('ai-chat-message-item-assistant').nth(1).waitFor()
  // The server has one place, and answers the next question only when the stop has reached it.
  await waitFor('an idle server', async () => {
    const slots = (await (await fetch(`${url}/slots`)).json()) as { is_processing: boolean }[]
    return slots.every(({ is_processing: isProcessing }) => !isProcessing)
  })

  // 4000 words come to roughly 4000 tokens, about twice the 2048 of --ctx-size, so the question
  // cannot fit.
  await ask('word '.repeat(4000))
  // By its state: the list holds only what is in view.
  const failed = page.locator('[data-status=failed]')
  await failed.waitFor()
  expect(await failed.innerText()).toMatch(/context/i)
})
