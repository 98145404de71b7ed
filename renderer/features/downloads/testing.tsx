/*
 * Sets up the download centre for tests, with real stores and a scripted bridge in place of the
 * main process. A test queues tasks, reports progress and ends downloads by tag, then looks at the
 * calls the bridge has recorded. Each start resets the state that an earlier test may have left.
 */
import '@renderer/testing/texts'
import { useConfigStore } from '@renderer/store/config.store'
import type { DownloadTask } from '@renderer/store/download/task'
import { useDownloadStore } from '@renderer/store/download.store'
import { useDownloadConfigStore } from '@renderer/store/download-settings.store'
import { installBridge } from '@renderer/testing/bridge'
import type { ModelFolderState } from '@shared/models/inventory'
import { type DownloadRequest, type DownloadResponse, DownloadResult } from '@shared/types/download'
import { IpcMainSendType } from '@shared/types/ipc'
import { act, renderHook } from '@testing-library/react'
import { clearPendingQueueTag } from './center/pending-tags'
import { useDownloadCenter } from './center/use-download-center'
import { queueDownload } from './requests/queue-model'

export const taskOf = (tag: string, fields: Partial<DownloadTask> = {}): DownloadTask => ({
  name: tag,
  tag,
  url: `https://example.com/${tag}`,
  savePath: `/models/${tag}`,
  isZip: false,
  isRemoveZip: false,
  ...fields,
})

/** Fresh stores and a mounted download centre, before a main process whose downloads end when the test says so. */
export function startDownloadCenter(takeUp = () => {}) {
  // The tags have to be read before the reset below empties both lists. Their pending marks are
  // cleared one by one, as a mark left over would block the next request for that tag.
  const { waiting, running } = useDownloadStore.getState()
  for (const { tag } of [...waiting, ...running]) clearPendingQueueTag(tag)
  useDownloadStore.setState(useDownloadStore.getInitialState())
  useDownloadConfigStore.setState(useDownloadConfigStore.getInitialState())
  useConfigStore.setState({ ...useConfigStore.getInitialState(), modelSaveLocation: '/models' })

  const inventory: ModelFolderState = {
    models: [],
    coremlModels: [],
    sherpaModels: [],
    sherpaOnnxModels: [],
    mlEngineAsrModels: [],
    isVocalSeparationModelDownloaded: false,
    isDtlnModelDownloaded: false,
    isSpeakerDiarizationModelDownloaded: false,
    isMissing: false,
    unfinished: {},
  }
  // One open answer for each tag. A retry under the same tag replaces the earlier one.
  const answerers = new Map<string, (response: DownloadResponse) => void>()
  // A download stays open until `end` answers it. The folder state is cloned on each read, so a
  // test's change to `inventory` reaches the app only with the next reload.
  const bridge = installBridge({
    'download.file': ({ tag }: DownloadRequest) => new Promise((answer) => answerers.set(tag, answer)),
    'download.cancel': () => {},
    'utils.unpackZip': () => {},
    'file.remove': () => true,
    'file.join': (...parts: string[]) => parts.join('/'),
    'file.readModelFolder': () => structuredClone(inventory),
    'translation.readModelFolder': () => [],
  })
  // Runs after the reset and the bridge but before the centre mounts, so a test can prepare what
  // the centre finds at its start.
  takeUp()
  renderHook(useDownloadCenter)

  return {
    bridge,
    /** What the model folder holds. */
    inventory,
    // Each recorded call is a list of arguments, of which the request is the first.
    requests: () => bridge.callsTo('download.file').map(([request]) => request as DownloadRequest),
    queue: (...tasks: DownloadTask[]) => act(async () => tasks.forEach(queueDownload)),
    report: (tag: string, percentage: number, more = {}) =>
      act(() => bridge.emit(IpcMainSendType.DownloadProgress, { tag, percentage, downloadedBytes: 0, ...more })),
    // Ending a tag that was never requested does nothing. The async `act` lets the work that
    // follows the answer run before the test goes on.
    end: (tag: string, result = DownloadResult.Finish, more: Partial<DownloadResponse> = {}) =>
      act(async () => answerers.get(tag)?.({ result, ...more })),
  }
}
