/*
 * Drives the scene selector and its dialog as a user would, and checks directly how values are
 * matched to scenes. The stores outlive a single test, so each one begins with a reset microphone
 * scope, the voice enhancement model present and eight threads. The helpers then open the dialog,
 * edit fields and confirm, and the outcome is read from the scope's store or snapshots.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { useConfigStore } from '@renderer/store/config.store'
import { useDeviceStore } from '@renderer/store/devices.store'
import { realtimeConfigScopes } from '@renderer/store/live/config-scopes'
import { installBridge } from '@renderer/testing/bridge'
import { createPresetSherpaParams, createPresetWhisperParams } from '@shared/constants/live/engine-params'
import { NON_CUSTOM_REALTIME_PRESETS } from '@shared/constants/live/scenes'
import { act, render, screen, waitFor, within } from '@testing-library/react'
import user from '@testing-library/user-event'
import { beforeEach, expect, test } from 'vitest'
import { RealtimePresetSelector } from './realtime-preset-selector'
import {
  buildRealtimeSherpaSceneFormValues,
  buildRealtimeWhisperSceneFormValues,
  matchRealtimeSherpaPresetByValues,
  matchRealtimeWhisperPresetByValues,
} from './scene-values'

const scope = realtimeConfigScopes.microphone
const { actions } = scope.store.getState()

beforeEach(() => {
  actions.reset()
  useConfigStore.setState({ isDtlnModelDownloaded: true })
  useDeviceStore.setState({ threads: 8 })
})

/**
 * Hands back a way to render the same tree with another disabled value, so an open dialog keeps
 * its state when a session starts.
 */
function open(engineType: 'whisper' | 'sherpa', disabled?: boolean) {
  const selector = (isDisabled?: boolean) => (
    <AlertDialogProvider>
      <RealtimePresetSelector {...{ scope, engineType }} disabled={isDisabled} />
    </AlertDialogProvider>
  )
  const { rerender } = render(selector(disabled))
  return { setDisabled: (isDisabled: boolean) => rerender(selector(isDisabled)) }
}
const tune = () => user.click(screen.getByRole('button', { name: /Fine-tune|Configure|Settings/i }))
const dialog = () => within(screen.getByTestId('scene-dialog'))
const press = (name: string) => user.click(dialog().getByRole('button', { name }))
/**
 * Waits until the dialog is gone, so it only suits a press that is accepted; a refused one needs
 * `press`.
 */
const confirm = async () => {
  await press('Confirm')
  await waitFor(() => expect(screen.queryByTestId('scene-dialog')).toBeNull())
}
async function type(field: string, text: string) {
  const input = dialog().getByRole('spinbutton', { name: field })
  // Without this the new digits would be added to the old number.
  await user.clear(input)
  await user.type(input, text)
}
async function pick(scene: RegExp) {
  await user.click(screen.getByRole('combobox', { name: 'Scene' }))
  await user.click(await screen.findByRole('option', { name: scene }))
}

test("each scene's own values are recognised, and those of two that are alike as the first", () => {
  const whisper = NON_CUSTOM_REALTIME_PRESETS.map((scene) =>
    matchRealtimeWhisperPresetByValues(buildRealtimeWhisperSceneFormValues(createPresetWhisperParams(scene))),
  )
  // The fourth scene has the same whisper signature as meeting, and the search stops at the first
  // match.
  expect(whisper).toEqual(['general', 'meeting', 'speech', 'meeting'])
  const streaming = NON_CUSTOM_REALTIME_PRESETS.map((scene) => {
    // The ML engine's values come partly from the scope, so the scene must be set there before the
    // snapshot is taken.
    actions.setSherpaPreset(scene)
    const values = buildRealtimeSherpaSceneFormValues(
      scope.snapshots.getRealtimeConfig(),
      createPresetSherpaParams(scene),
    )
    return matchRealtimeSherpaPresetByValues(values)
  })
  expect(streaming).toEqual([...NON_CUSTOM_REALTIME_PRESETS])
})

const general = buildRealtimeWhisperSceneFormValues(createPresetWhisperParams('general'))
// The general scene cuts by a fixed window, so `vadFrameMs` is left out of its signature while
// `keep` is part of it. Without the GPU, `useGPU` differs and `threads` is added to the signature.
test.each([
  ['a value that the way of cutting does not use', { vadFrameMs: 500 }, 'general'],
  ['a value that it uses', { keep: 300 }, 'custom'],
  ['no voice enhancement', { voiceEnhance: false }, 'custom'],
  ['the processor in place of the GPU', { useGPU: false }, 'custom'],
])('whisper values with %s', (_change, change, scene) => {
  expect(matchRealtimeWhisperPresetByValues({ ...general, ...change })).toBe(scene)
})

test('a tuned whisper scene becomes the custom one, and reaches the next session', async () => {
  open('whisper')
  await tune()
  await user.click(dialog().getByRole('switch', { name: 'Use the GPU' }))
  expect(dialog().queryByRole('switch', { name: 'Flash attention' })).toBeNull()
  await type('CPU threads', '2')
  await user.click(dialog().getByRole('radio', { name: 'Level' }))
  await type('Level threshold', '0.05')
  await confirm()
  expect(scope.store.getState().currentWhisperPreset).toBe('custom')
  // `useVad` is true only for the silero way of cutting, so cutting by level stores false.
  expect(scope.snapshots.getWhisperParams().advances).toMatchObject({
    ...{ useGPU: false, flashAttn: false, threads: 2 },
    ...{ segmentationMode: 'rms', useVad: false, vadEnergyThreshold: 0.05, step: 1000 },
  })
})

test('the ML engine keeps what the new strategy does not know, and shows the tuned values again', async () => {
  open('sherpa')
  await tune()
  // Confirming an untouched draft must not turn the scene into custom.
  await confirm()
  expect(scope.store.getState().currentSherpaPreset).toBe('general')
  await tune()
  await user.click(dialog().getByRole('radio', { name: 'Level' }))
  await type('Energy Threshold', '0.1')
  await confirm()
  expect(scope.store.getState().currentSherpaPreset).toBe('custom')
  // The silero numbers have no field under the energy strategy, yet they must outlive the switch:
  // the form leaves them undefined, and the scope keeps what it had.
  expect(scope.snapshots.getRealtimeConfig()).toMatchObject({
    ...{ sherpaStrategyId: 'offline.energy-vad-two-line.v1', vadEnergyThreshold: 0.1, stepMs: 1000 },
    ...{ sileroThreshold: 0.5, sileroMaxSpeechDuration: 15 },
  })

  await tune()
  expect(dialog().getByRole('spinbutton', { name: 'Energy Threshold' })).toHaveProperty('value', '0.1')
  await confirm()
  expect(scope.snapshots.getRealtimeConfig().vadEnergyThreshold).toBe(0.1)
})

test('a scene that is tuned to the values of another becomes that one', async () => {
  actions.setWhisperPreset('meeting')
  open('whisper')
  await tune()
  // Under the fixed window the signature no longer holds anything in which meeting differs from
  // general, so the match is general and not custom.
  await user.click(dialog().getByRole('radio', { name: 'Text' }))
  await confirm()
  expect(scope.store.getState().currentWhisperPreset).toBe('general')
})

test('what was stored for a larger computer must be mended before it is confirmed', async () => {
  actions.setWhisperPreset('custom')
  actions.setWhisperAdvances({ useGPU: false, threads: 16 })
  open('whisper')
  await tune()
  // `confirm` would wait in vain here: 16 threads lie outside the 1 to 8 of this device, so the
  // dialog stays open with a message.
  await press('Confirm')
  expect(await dialog().findByText(/1 - 8/)).toBeDefined()
  await type('CPU threads', '8')
  await confirm()
  expect(scope.snapshots.getWhisperParams().advances.threads).toBe(8)
})

test('a session that starts meanwhile leaves the values to be read only', async () => {
  const { setDisabled } = open('whisper')
  await tune()
  // The dialog is already open when the lock arrives, and it must stay open with its fields
  // disabled.
  setDisabled(true)
  expect(dialog().getByRole('switch', { name: 'Punctuation' })).toHaveProperty('dataset.disabled', '')
  // Confirming still closes the dialog, but the scene stays as it was.
  await confirm()
  expect(scope.store.getState().currentWhisperPreset).toBe('general')
})

test('a scene waits until the model for voice enhancement is there', async () => {
  installBridge({ 'file.join': () => '/models/archive.zip' })
  useConfigStore.setState({ isDtlnModelDownloaded: false })
  open('whisper')
  await pick(/^Speech/)
  expect(await screen.findByText(/3\.5 MiB/)).toBeDefined()
  await user.click(screen.getByRole('button', { name: 'Cancel' }))
  expect(scope.store.getState().currentWhisperPreset).toBe('general')

  // The refusal left nothing pending, so the same choice asks again.
  await pick(/^Speech/)
  await user.click(await screen.findByRole('button', { name: 'Download model' }))
  await screen.findByRole('progressbar')
  // While the download runs, the choice is only pending.
  expect(scope.store.getState().currentWhisperPreset).toBe('general')
  // The download's dialog closes by itself.
  act(() => useConfigStore.setState({ isDtlnModelDownloaded: true }))
  // The choice is applied by the closing of the download dialog, not by the store's change itself.
  await waitFor(() => expect(scope.store.getState().currentWhisperPreset).toBe('speech'))
})
