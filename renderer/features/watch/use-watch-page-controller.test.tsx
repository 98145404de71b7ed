/*
 * Renders the page controller with its bridge calls answered by the test, and checks that adding a
 * folder reloads the model list before the form opens. The folder choice answers `/music`, and the
 * model folder holds `Base`.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { useConfigStore } from '@renderer/store/config.store'
import { useWatchStore } from '@renderer/store/watch.store'
import { installBridge } from '@renderer/testing/bridge'
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useWatchPageController } from './use-watch-page-controller'

test('the form for a folder knows the models of a disk that was connected after the start', async () => {
  installBridge({
    'file.selectFiles': () => ['/music'],
    'file.readModelFolder': () => ({ models: ['Base'], sherpaOnnxModels: [], mlEngineAsrModels: [] }),
  })
  const { result } = renderHook(useWatchPageController, { wrapper: AlertDialogProvider })
  const known: string[][] = []
  // Notes the model list at each store change while the form is open. The first entry is what the
  // form meets on opening, so a reload that ended later would fail the test.
  useWatchStore.subscribe(
    ({ isConfigModalOpen }) => void (isConfigModalOpen && known.push(useConfigStore.getState().downloadedModels)),
  )
  await act(() => result.current.handleAddWatch())
  expect(known[0]).toEqual(['Base'])
})
