/*
 * Gives a settings screen the current GPU engine, the choices and the handlers that change it. A
 * choice goes through `change`, which applies it at once or, when CUDA libraries are needed, parks
 * it in `pendingEngine` until the download dialog reports that it is done. Both paths meet in
 * `apply`.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { ipcAction } from '@renderer/ipc/action'
import { useConfigActionsSelector, useConfigStore } from '@renderer/store/config.store'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { WhisperGPUEngine } from '@shared/types/enums'
import { useEffect, useState } from 'react'

const GPU_OPTIONS = [WhisperGPUEngine.Vulkan, WhisperGPUEngine.CUDA]

const reportFailure = () => void sendError(I18nKey.settings.transcription.gpuEngineSwitchFailed)

/** The main process owns this setting: the window's copy changes only after it has agreed. */
export function useWhisperGPUEngine() {
  const confirm = useConfirm()
  const gpuValue = useConfigStore((store) => store.whisperGPUEngine)
  const { setWhisperGPUEngine } = useConfigActionsSelector()
  /** The engine that waits for the download. */
  const [pendingEngine, setPendingEngine] = useState<WhisperGPUEngine>()

  // A failed read is silent and leaves the value the store already had.
  useEffect(() => {
    ipcAction.whisperUtils.getWhisperGPUEngine().then(setWhisperGPUEngine, () => {})
  }, [setWhisperGPUEngine])

  async function apply(engine: WhisperGPUEngine): Promise<void> {
    // A falsy answer leaves the store on the old engine. A rejected call is not caught here but by
    // the `catch` in both returned handlers.
    if (!(await ipcAction.whisperUtils.setWhisperGPUEngine(engine))) return reportFailure()
    setWhisperGPUEngine(engine)
    sendSuccess(I18nKey.success.operationSuccess)
  }

  async function change(engine: WhisperGPUEngine): Promise<void> {
    if (!(await ipcAction.whisperUtils.isNeedDownloadCudaLibs(engine))) return apply(engine)
    if (await confirm(I18nKey.confirm.downloadCUDA)) setPendingEngine(engine)
  }

  return {
    gpuOptions: GPU_OPTIONS,
    gpuValue,
    onChangeGPUValue: (engine: WhisperGPUEngine) => change(engine).catch(reportFailure),
    isCudaDownloadDialogOpen: pendingEngine !== undefined,
    // Completion does not clear the pending engine: the dialog stays open until it calls this with
    // `false`.
    onCudaDownloadDialogOpenChange(isOpen: boolean) {
      if (!isOpen) setPendingEngine(undefined)
    },
    onCudaDownloadCompleted: async () => pendingEngine && apply(pendingEngine).catch(reportFailure),
  }
}
