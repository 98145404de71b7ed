/*
 * Plays out failures of engines with plain objects in place of processes, so that each one hangs,
 * fails or dies just when a test wants it to. The factory given to `Recognizer` is called once per
 * engine, and by counting the calls or looking at `isLate` it makes the first behave differently
 * from its successors.
 */
import { expect, test } from 'vitest'
import { Recognizer } from './recognizer'
import type { SpeechEngine } from './speech-engine'

const never = new Promise<never>(() => {})
const silent = { text() {}, log() {}, stage() {}, overload() {}, failed() {} }

test('when one engine after the other fails, that is told once, and whoever waits for text learns of it', async () => {
  const failures: string[] = []
  let engines = 0
  const recognizer = new Recognizer(
    () => {
      const number = ++engines
      const ended = Promise.resolve(new Error(`engine ${number} failed`))
      // Fails with the same error as `ended`. Whichever the recognizer notices first counts, and
      // the other is ignored because that engine is already known as broken.
      const complete = () => ended.then((error) => Promise.reject(error))
      // The second can't even be started.
      const start = async () => (number === 2 ? complete() : undefined)
      return { pid: undefined, ended, start, hear: async () => false, complete, end: async () => {} }
    },
    { ...silent, failed: ({ message }) => failures.push(message) },
  )
  await recognizer.start()
  await expect(recognizer.pause()).rejects.toThrow('engine 3 failed')
  expect([engines, failures]).toEqual([3, ['engine 3 failed']])
})

test('an engine that stands still while somebody speaks on is replaced, and all sound heard', async () => {
  let heard = 0
  const hangs: SpeechEngine['hear'] = () => never
  const hears: SpeechEngine['hear'] = async (pcm) => {
    heard += pcm.length
    return true
  }
  const hearings = [hangs, hears]
  const recognizer = new Recognizer(
    () => {
      const hear = hearings.shift()!
      let tellEnd = (_heard: boolean) => {}
      const gone = new Promise<boolean>((resolve) => {
        tellEnd = resolve
      })
      // Ending the engine must also settle the `hear` that hangs: a replacement waits for the
      // sending to stop before it starts.
      const end = async () => tellEnd(false)
      const engine = { pid: undefined, ended: never, start: async () => {}, complete: async () => {}, end }
      return { ...engine, hear: (pcm) => Promise.race([hear(pcm), gone]) }
    },
    silent,
    { patienceMs: 50 },
  )
  await recognizer.start()
  const second = new Uint8Array(32_000)
  // Each chunk is one second, 16,000 samples of two bytes. Nobody calls `pause`, so only a backlog
  // of 30 seconds starts the watch; 40 are enough for that.
  for (let count = 0; count < 40; count++) recognizer.write(second)
  await expect.poll(() => heard).toBe(40 * second.length)
})

test('a preview that was no words goes, also when another engine finds that out', async () => {
  const texts: string[] = []
  const dying = { tell: (_error: Error) => {} }
  const recognizer = new Recognizer(
    ({ text }, isLate) => {
      const ended = new Promise<Error>((resolve) => {
        if (!isLate) dying.tell = resolve
      })
      const start = async () => {
        if (!isLate) text({ text: 'Thank you', isNew: false })
      }
      return { pid: undefined, ended, start, hear: async () => true, complete: async () => {}, end: async () => {} }
    },
    { ...silent, text: ({ text }) => texts.push(text) },
  )
  await recognizer.start()
  dying.tell(new Error('killed'))
  // Lets the second engine take over first, so that `pause` completes on one that never gave the
  // preview.
  await new Promise(setImmediate)
  await recognizer.pause()
  expect(texts).toEqual(['Thank you', ''])
})
