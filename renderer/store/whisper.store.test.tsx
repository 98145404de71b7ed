/*
 * Runs the real store against `localStorage`: first its actions and what they save, then what it
 * makes of seeded records. The first test counts on the GPU switch still being off, so it must
 * come before anything that turns it on.
 */
import { expect, test } from 'vitest'
import { whisperStore } from './whisper.store'

const params = () => whisperStore.getState().defaultParams

async function load(state: object) {
  // Rehydrating merges into the current state, so values from an earlier case would linger without
  // this reset. It must precede the seeding, because `setState` on a persisted store also writes
  // the record.
  whisperStore.setState(whisperStore.getInitialState())
  localStorage.setItem('whisper-storage', JSON.stringify({ state, version: 0 }))
  await whisperStore.persist.rehydrate()
}

test('only its own action moves the GPU switch, and changes are saved', () => {
  const { setDefaultParams, setDefaultUseGPU } = whisperStore.getState().actions
  setDefaultParams({ isUseGPU: true, maxContext: 7 })
  expect(params()).toMatchObject({ isUseGPU: false, maxContext: 7 })
  setDefaultUseGPU(true)
  expect(JSON.parse(localStorage.getItem('whisper-storage')!).state.defaultParams).toMatchObject({
    isUseGPU: true,
    maxContext: 7,
  })
})

test('an old record is completed, and a damaged one gives the defaults', async () => {
  await load({ defaultParams: { useVad: true, maxContext: 9 } })
  expect(params()).toMatchObject({ version: 1, engine: 'whisper', vadMode: 'silero', maxContext: 9, threads: 2 })
  await load({ defaultParams: 'x', alwaysOnTop: true })
  expect(whisperStore.getState()).toMatchObject({ alwaysOnTop: true, defaultParams: { maxContext: 160 } })
})
