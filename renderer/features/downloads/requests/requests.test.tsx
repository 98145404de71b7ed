/*
 * Runs the Whisper and CoreML requests against a mounted download centre and a scripted bridge.
 * The skip rules, the pending marks and the finish callbacks are thus tested together, through the
 * calls that reach the bridge.
 */
import { useConfigStore } from '@renderer/store/config.store'
import { getDownloadStoreState } from '@renderer/store/download.store'
import { WhisperModelData } from '@shared/models/whisper-models'
import { platformFlagsOf } from '@shared/runtime-platform'
import { DownloadResult } from '@shared/types/download'
import { WhisperModel } from '@shared/types/enums'
import { act } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { startDownloadCenter } from '../testing'
import { statusOfWhisperModel } from './model-status'
import { downloadCoreMLModel, downloadWhisperModel } from './use-download-whisper-model'

vi.mock('@renderer/utils/notification')

const { Base: base } = WhisperModelData

test('a double click asks once, a retry right after a cancel asks again, and a model that is there is not asked for', async () => {
  const center = startDownloadCenter()
  // The first call marks the tag before it waits for its path, so the second stops before
  // `file.join`.
  await act(() => Promise.all([downloadWhisperModel(base), downloadWhisperModel(base)]))
  expect(center.bridge.callsTo('file.join')).toHaveLength(1)
  await center.end('Base', DownloadResult.Cancel)
  // The blank source is dropped, so this retry has to fall back to the row's `url`, as the
  // expected request shows.
  await act(() => downloadWhisperModel({ ...base, sources: [{ kind: 'official', url: '' }] }))
  // Set before the download ends, because the finish callback reads the folder again. The last
  // call then finds the model and is skipped.
  center.inventory.models = [WhisperModel.Base]
  await center.end('Base')
  await act(() => downloadWhisperModel(base))

  const request = { tag: 'Base', path: '/models/base.bin', sources: [base.url], sizeBytes: base.sizeBytes }
  // The two entries are the first request and the retry. A third would fail the match, as array
  // lengths must agree.
  expect(center.requests()).toMatchObject([request, request])
})

test('the CoreML encoder shares the progress of its model, and ends under its own name in any folder', async () => {
  const center = startDownloadCenter()
  // The folder itself contains `ggml-` and `.zip`, so stripping these from the full path instead
  // of the file name would show in the move below.
  const folder = '/ggml-x.zip'
  useConfigStore.setState({ modelSaveLocation: folder })
  Object.assign(center.bridge.answers, { 'file.exists': () => false, 'file.moveFile': () => {} })
  await act(() => Promise.all([downloadWhisperModel(base), downloadCoreMLModel(base.coreml!.url, 'Base')]))
  const { updateProgress } = getDownloadStoreState().actions
  updateProgress('Base', 100)
  updateProgress('Base-COREML', 40)

  const statusOn = (platform: string) => statusOfWhisperModel(base, getDownloadStoreState(), platformFlagsOf(platform))
  // The mean of 100 and 40 is 70. On Windows only the model's own 100 counts.
  expect(statusOn('darwin')).toMatchObject({ progress: 70, progressData: { tag: 'Base-COREML' } })
  expect(statusOn('win32')).toMatchObject({ progress: 100, progressData: { tag: 'Base' } })

  await center.end('Base-COREML')
  expect(center.bridge.callsTo('file.moveFile')).toEqual([
    [`${folder}/ggml-base-encoder.mlmodelc`, `${folder}/base-encoder.mlmodelc`],
  ])
})
