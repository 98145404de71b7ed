/*
 * Checks the model and language fields against the real stores: a missing model is replaced by a
 * downloaded one, and the languages on offer follow the model. The app source stands for the
 * others, as the fields take their scope as a prop.
 */
import '@renderer/testing/texts'
import { useConfigStore } from '@renderer/store/config.store'
import { useRealtimeAppActions, useRealtimeAppData, useRealtimeAppStore } from '@renderer/store/live/app.store'
import { installBridge } from '@renderer/testing/bridge'
import { MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { SherpaOnnxModel, WhisperModel } from '@shared/types/enums'
import { act, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test } from 'vitest'
import { LiveLanguageField, LiveModelSelect } from './live-options'

function Options() {
  const { model, isAsrModel } = useRealtimeAppData()
  const { setModel } = useRealtimeAppActions()
  return (
    <>
      <LiveModelSelect {...{ scope: 'app', model, isAsrModel, setModel }} />
      <LiveLanguageField {...{ scope: 'app', model, isAsrModel }} />
    </>
  )
}

// The stores outlive a test, so the downloads are emptied and the model is set back. Tiny is then
// chosen but not downloaded, which is the starting point of the cases below.
beforeEach(() => {
  installBridge()
  useConfigStore.setState({ downloadedModels: [], downloadedSherpaOnnxModels: [], downloadedMlEngineAsrModels: [] })
  useRealtimeAppStore.getState().actions.setModel(WhisperModel.Tiny)
})

// In the last case there is nothing to change to, so Tiny stays although it is missing.
test.each([
  ['whisper', { downloadedModels: [WhisperModel.Base] }, { model: 'Base', isAsrModel: false }],
  [
    'a streaming model',
    { downloadedSherpaOnnxModels: [SherpaOnnxModel.EnglishZipformer] },
    { model: 'en-zipformer-onnx', isAsrModel: true },
  ],
  ['nothing', {}, { model: 'Tiny', isAsrModel: false }],
])('a model that is not there gives way to %s that is', (_what, downloaded, expected) => {
  useConfigStore.setState(downloaded)
  render(<Options />)
  expect(useRealtimeAppStore.getState()).toMatchObject(expected)
})

test('each model offers the languages that it knows', async () => {
  // The models that the test sets are downloaded here, or else the select would replace them at
  // once.
  useConfigStore.setState({
    downloadedSherpaOnnxModels: [SherpaOnnxModel.EnglishZipformer],
    downloadedMlEngineAsrModels: [MlEngineAsrModel.Qwen3Asr],
    downloadedModels: [WhisperModel.Tiny, WhisperModel.TinyEnglish],
  })
  render(<Options />)
  const { setModel } = useRealtimeAppStore.getState().actions
  const languages = async () => {
    // The language field is rendered after the model select, so its combobox is the last one.
    // Escape closes the list, lest its options be counted again next time.
    await userEvent.click(screen.getAllByRole('combobox').at(-1)!)
    const found = (await screen.findAllByRole('option')).length
    await userEvent.keyboard('{Escape}')
    return found
  }
  const all = await languages()
  act(() => setModel(MlEngineAsrModel.Qwen3Asr))
  expect(await languages()).toBeLessThan(all)
  // This model has a fixed language and no list, so the text beside the label is read instead.
  act(() => setModel(SherpaOnnxModel.EnglishZipformer))
  expect(screen.getByText('Spoken language').nextSibling?.textContent).toBe('English')
})
