/*
 * Draws the cards of the auxiliary models, which help transcription but aren't chosen as its
 * model. Each card takes its status and download command from `useAuxiliaryModel`, turns the
 * progress record into a line of text, and uses the model's id to cancel or delete.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { cancelDownloads } from '@renderer/features/downloads/requests/cancel-downloads'
import {
  AUXILIARY_MODELS,
  type AuxiliaryModel,
  useAuxiliaryModel,
} from '@renderer/features/downloads/requests/use-download-auxiliary-models'
import { I18nKey } from '@shared/i18n/keys'
import type { DownloadProgress } from '@shared/types/download'
import { decimal } from '@shared/utils/decimal'
import { Pill } from './model-badges'
import { ModelCard } from './model-card'
import { deleteModel } from './model-commands'

const texts = I18nKey.settings.transcription
/**
 * Counted in binary, 1024 * 1024 bytes, although the text says MB.
 */
const MEGABYTE = 1_048_576

/**
 * At 2,621,440 bytes per second, with 52,428,800 of 104,857,600 bytes done, the values are 2.5
 * MB/s and 50 / 100 MB. A speed of 0 is left out, and so are the amounts while the total is
 * unknown; with neither, the result is undefined.
 */
export function formatDownloadDetails(record?: DownloadProgress): string | undefined {
  if (!record) return undefined
  const { speed, downloadedBytes, totalBytes } = record
  const inMB = (bytes: number, decimals = 1) => decimal(bytes / MEGABYTE, decimals)
  const parts = [
    speed && `${inMB(speed, 2)} MB/s`,
    totalBytes !== undefined && `${inMB(downloadedBytes)} / ${inMB(totalBytes)} MB`,
  ]
  return parts.filter(Boolean).join('  ·  ') || undefined
}

function OtherModelCard({ model, usage, tip }: { model: AuxiliaryModel; usage: string; tip: string }) {
  const t = useI18n()
  const { download, getStatus, isDownloaded } = useAuxiliaryModel(model)
  const status = getStatus()
  // The same id serves as the card's model, the tag to cancel and the model to delete, so the
  // three can't drift apart.
  const { id } = model.config
  return (
    <ModelCard
      {...{ status, isDownloaded }}
      model={id}
      title={t(model.title)}
      details={formatDownloadDetails(status.progressData)}
      onDownload={download}
      onCancel={() => cancelDownloads([id])}
      onDelete={() => deleteModel(id)}
      labels={<Pill variant="secondary" label={usage} />}
    >
      <p>{t(tip)}</p>
    </ModelCard>
  )
}

/**
 * The caller decides whether speaker diarization is listed; the other two cards are always there.
 */
export function OtherModelCards({ showSpeakerDiarizationModel }: { showSpeakerDiarizationModel: boolean }) {
  const { vocalSeparation, speakerDiarization, voiceEnhance } = AUXILIARY_MODELS
  const { usageFileTranscription: forFiles, usageRealtimeTranscription: forLive } = texts
  return (
    <ul className="space-y-2">
      <OtherModelCard model={vocalSeparation} usage={forFiles} tip={texts.vocalSeparationTip} />
      {showSpeakerDiarizationModel && (
        <OtherModelCard model={speakerDiarization} usage={forFiles} tip={texts.speakerDiarizationTip} />
      )}
      <OtherModelCard model={voiceEnhance} usage={forLive} tip={texts.voiceEnhanceTip} />
    </ul>
  )
}
