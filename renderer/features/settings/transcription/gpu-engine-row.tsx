/*
 * Draws the choice of GPU engine, a hint on how it compares with the advice, and the dialog for
 * the CUDA download. The options, the value and the open state of the dialog come from a single
 * hook call, so the parts cannot disagree.
 */
import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { Badge } from '@renderer/components/display/badge'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useGpuEngineHint } from '@renderer/features/downloads/recommendation/use-hints'
import { I18nKey } from '@shared/i18n/keys'
import type { WhisperGPUEngine } from '@shared/types/enums'
import { CudaDownloadDialog } from './cuda-download-dialog'
import { useWhisperGPUEngine } from './use-whisper-gpu-engine'

/** How the choice compares with what the latest benchmark advises. */
function RecommendationHint({ engine }: { engine: WhisperGPUEngine }) {
  const t = useI18n()
  const hint = useGpuEngineHint(engine)
  // Without advice the line is left out altogether.
  if (!hint) return null
  const { badges, transcription } = I18nKey.settings.recommendation
  // The tone is also the badge's variant; any tone other than 'recommended' gets the texts for a
  // mismatch.
  const isMatch = hint.tone === 'recommended'
  const text = isMatch ? transcription.gpuEngineMatchesRecommendation : transcription.gpuEngineMismatch
  return (
    <p className="flex items-center justify-end gap-2 text-muted-foreground text-xs">
      <Badge variant={hint.tone} size="xs" shape="pill">
        {t(isMatch ? badges.recommended : badges.currentMismatch)}
      </Badge>
      {t(text, { engine: hint.recommendedEngine })}
    </p>
  )
}

/** For Windows, the one system where the runners come in two flavours. */
export function GpuEngineRow() {
  const engine = useWhisperGPUEngine()
  // The hint takes the same value that the control shows, so both change together. The dialog
  // draws nothing until the hook opens it.
  return (
    <>
      <QmSegmentedControl
        label={I18nKey.settings.transcription.whisperGPUEngine}
        tooltip={I18nKey.settings.transcription.whisperGPUEngineTip}
        data={engine.gpuOptions}
        value={engine.gpuValue}
        onChange={engine.onChangeGPUValue}
      />
      <RecommendationHint engine={engine.gpuValue} />
      <CudaDownloadDialog
        open={engine.isCudaDownloadDialogOpen}
        onOpenChange={engine.onCudaDownloadDialogOpenChange}
        onCompleted={engine.onCudaDownloadCompleted}
      />
    </>
  )
}
