/*
 * Shows the choice of GPU engine together with the dialog for a CUDA download. Neither part keeps
 * state here: the options, the chosen value, the dialog's open flag and the handlers come from one
 * hook call, so both work on the same state.
 */
import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { I18nKey } from '@shared/i18n/keys'
import { CudaDownloadDialog } from './cuda-download-dialog'
import { useWhisperGPUEngine } from './use-whisper-gpu-engine'

/** For Windows, the one system where the runners come in two flavours. */
export function GpuEngineRow() {
  const engine = useWhisperGPUEngine()
  return (
    <>
      <QmSegmentedControl
        label={I18nKey.settings.transcription.whisperGPUEngine}
        tooltip={I18nKey.settings.transcription.whisperGPUEngineTip}
        data={engine.gpuOptions}
        value={engine.gpuValue}
        onChange={engine.onChangeGPUValue}
      />
      <CudaDownloadDialog
        open={engine.isCudaDownloadDialogOpen}
        onOpenChange={engine.onCudaDownloadDialogOpenChange}
        onCompleted={engine.onCudaDownloadCompleted}
      />
    </>
  )
}
