/*
 * Runs the real engine as a child process and talks to it as the application would, with JSON
 * lines on stdin and stdout. `startTranslator` starts it on a model folder and answers the means
 * to ask and to listen. A test first takes the answer that ends the loading, "ready" or "fatal",
 * and only then sends texts.
 */
import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, truncateSync } from 'node:fs'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { CONFIG } from '@main/core/config'
import { beforeAll, expect, onTestFinished, test } from 'vitest'
import { installMlEngine } from '../../../tests/support/ml-engine'
import { TEST_TRANSLATOR_FOLDER } from '../../../tests/support/translation'

beforeAll(() => installMlEngine())

interface Answer {
  type: string
  id?: string
  texts?: string[]
  message?: string
}

function startTranslator(folder: string, type: string) {
  const engine: ChildProcessWithoutNullStreams = spawn(CONFIG.libs.mlEngineBin, [
    'translate',
    '--model-dir',
    folder,
    '--model-type',
    type,
  ])
  // Registered before anything can fail, so a broken test leaves no process behind.
  onTestFinished(() => void engine.kill())
  // All answers are read through this one iterator, in the order in which they came.
  const lines = createInterface({ input: engine.stdout })[Symbol.asyncIterator]()
  // Progress messages are skipped however many there are. If the output ends without an answer,
  // parsing the undefined value throws and the test fails.
  async function nextAnswer(): Promise<Answer> {
    const { value } = await lines.next()
    const answer = JSON.parse(value)
    return answer.type === 'progress' ? nextAnswer() : answer
  }
  const ask = (texts: string[]) => {
    engine.stdin.write(`${JSON.stringify({ type: 'translate', id: 'one', texts })}\n`)
    return nextAnswer()
  }
  return { engine, ask, nextAnswer }
}

test.each(['fp32', 'q8'])('a %s model translates sentence by sentence and loses nothing', async (type) => {
  const { engine, ask, nextAnswer } = startTranslator(TEST_TRANSLATOR_FOLDER, type)
  expect(await nextAnswer()).toEqual({ type: 'ready' })
  // Empty and blank texts must keep their places in the answer, and the line break must survive
  // between the sentences.
  const texts = ['Hello world.', '', '  ', 'One two three. Four five!\nHello world.']
  expect(await ask(texts)).toEqual({
    type: 'result',
    id: 'one',
    texts: ['Hallo Welt.', '', '', 'Eins zwei drei. Vier fünf!\nHallo Welt.'],
  })

  // One text of 2,000 words, the second half of it without a full stop.
  const long = `${'Hello world. '.repeat(500)}${'hello world '.repeat(500)}`
  // The engine trims each text, so the blank after the last repetition is not expected.
  const expected = `${'Hallo Welt. '.repeat(500)}${'hallo Welt '.repeat(500)}`.trim()
  // Comparing first keeps a failure from printing both long texts.
  expect((await ask([long])).texts?.[0] === expected).toBe(true)

  engine.stdin.write('{"type":"quit"}\n')
  // The listener is attached in the same turn as the write, so the exit cannot be missed. The pair
  // holds the exit code and the signal.
  expect(await once(engine, 'exit')).toEqual([0, null])
})

test('a model of several languages is told which one', async () => {
  // The folder's name alone makes the translator treat this copy as a model for "en-zh".
  const folder = join(CONFIG.dirs.appDir, 'opus-mt-en-zh')
  cpSync(TEST_TRANSLATOR_FOLDER, folder, { recursive: true })
  const { ask, nextAnswer } = startTranslator(folder, 'q8')
  // Takes the "ready" message, which would otherwise be read as the answer to the question below.
  await nextAnswer()
  // The dictionary shows the mark, which a real model obeys.
  expect((await ask(['Hello.'])).texts).toEqual(['[zh] Hallo.'])
})

test('a model that cannot be loaded is a failure of the engine as a whole', async () => {
  const folder = join(CONFIG.dirs.appDir, 'opus-mt-en-de')
  cpSync(TEST_TRANSLATOR_FOLDER, folder, { recursive: true })
  // The file still exists but breaks off, so the failure comes from reading it and not from its
  // absence.
  truncateSync(join(folder, 'onnx/decoder_model_merged.onnx'), 100_000)
  const { engine, nextAnswer } = startTranslator(folder, 'fp32')
  expect(await nextAnswer()).toEqual({ type: 'fatal', message: expect.stringContaining('decoder_model_merged.onnx') })
  expect(await once(engine, 'exit')).toEqual([1, null])
})
