/*
 * Checks both option hooks against the real catalogues, with the config store and i18next set
 * directly. Both are shared by the tests in this file, so a test that changes the language has to
 * put it back.
 */
import '@renderer/testing/texts'
import { flattenComboboxData } from '@renderer/components/picker/combobox-data'
import { useConfigStore } from '@renderer/store/config.store'
import { act, renderHook } from '@testing-library/react'
import i18next from 'i18next'
import { expect, onTestFinished, test } from 'vitest'
import { filterLanguageOptionsForModel, useWhisperLangOptions } from './language-options'
import { useModelOptions } from './model-options'

test('only downloaded models of the catalogue count, and empty groups keep their place', () => {
  // 'Gone' is in no catalogue, so it must not raise the count: the filter starts from the
  // catalogue and not from the download list.
  useConfigStore.setState({ downloadedModels: ['Gone'], downloadedMlEngineAsrModels: ['qwen3-asr'] } as never)
  const all = renderHook(() => useModelOptions(true)).result.current
  expect(all).toMatchObject({ availableModelCount: 1, availableModelHintGroups: ['Official', 'Community'] })
  expect(flattenComboboxData(all.modelOptions).filter(({ disabled }) => !disabled)).toMatchObject([
    { label: 'Qwen3-ASR' },
  ])
  // The downloaded model sits in the group that only the flag adds, so the count falls from 1 to
  // 0.
  expect(renderHook(() => useModelOptions()).result.current.availableModelCount).toBe(0)
})

test('languages follow the interface and the model', async () => {
  const { result } = renderHook(useWhisperLangOptions)
  const offered = flattenComboboxData(filterLanguageOptionsForModel(result.current.langOptions, 'qwen3-asr'))
  expect(offered.map(({ value }) => value).join(' ')).toBe('auto en zh de es ru ko fr ja ar yue')
  // Registered before the switch, so that English returns even when an expectation below fails.
  onTestFinished(async () => void (await i18next.changeLanguage('en')))
  await act(() => i18next.changeLanguage('fr'))
  expect(result.current.langLabelMap).toMatchObject({ de: 'Allemand', yue: 'Cantonais' })
})
