/*
 * Lets the user pick the scene of a live session and open the dialog with its values, for
 * whichever engine is in use. A pick is applied at once if the voice enhancement model is there;
 * otherwise the user is asked, and the scene is held as pending during the download. When the
 * download dialog closes, the pending scene is either applied or dropped. The parameters dialog
 * goes its own way: it is opened with the scene of that moment and writes to the scope by itself.
 */
import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { useI18n } from '@renderer/components/text/use-i18n'
import { resolveTranscribeModelLabel } from '@renderer/features/downloads/recommendation/model-label'
import { useDownloadDtlnModel } from '@renderer/features/downloads/requests/use-download-auxiliary-models'
import { VoiceEnhanceDownloadDialog } from '@renderer/features/transcribe/audio/model-download-dialog'
import { SceneSelectorControl } from '@renderer/features/transcribe/scenes/scene-control'
import { useSceneOpening } from '@renderer/features/transcribe/scenes/use-scene-opening'
import { useConfigStore } from '@renderer/store/config.store'
import type { RealtimeConfigScope } from '@renderer/store/live/config-scopes'
import type { RealtimeScene } from '@shared/constants/live/scenes'
import { I18nKey } from '@shared/i18n/keys'
import { DTLN_MODEL_CONFIG } from '@shared/models/auxiliary-models'
import { humanFileSize } from '@shared/utils/file-size'
import { useState } from 'react'
import { RealtimeEngineParamsModal, RealtimeWhisperParamsModal } from './params-modals'
import { REALTIME_SCENE_OPTIONS } from './scene-options'

const texts = I18nKey.settings.transcription

interface RealtimePresetSelectorProps {
  scope: RealtimeConfigScope
  /** "sherpa" is the ML engine. */
  engineType: 'whisper' | 'sherpa'
  /** A session runs, or is about to. */
  disabled?: boolean
  dropdownAlign?: 'start' | 'center' | 'end'
  className?: string
}

function tuneTooltip(scene: RealtimeScene, disabled?: boolean): string {
  // A locked selector can only show its values, so this hint goes before the one for custom.
  if (disabled) return texts.realtimeViewConfig
  return scene === 'custom' ? I18nKey.common.configureSettings : texts.realtimePresetTuneTooltip
}

/** The scene of a live session, with the way to its values. */
export function RealtimePresetSelector(props: RealtimePresetSelectorProps) {
  const { scope, engineType, disabled, dropdownAlign, className } = props
  const t = useI18n()
  const isWhisper = engineType === 'whisper'
  const { setWhisperPreset, setSherpaPreset } = scope.hooks.useActions()
  // Both engines' hooks run on each render, because React needs the same hooks in the same order;
  // the choice between them comes after.
  const whisper = { scene: scope.hooks.useWhisperPreset(), params: scope.hooks.useWhisperParams() }
  const streaming = { scene: scope.hooks.useSherpaPreset(), params: scope.hooks.useSherpaParams() }
  const { scene } = isWhisper ? whisper : streaming
  // `sherpaModel` stands in only while `sherpaOnnxModel` is null or undefined.
  const model = isWhisper ? whisper.params.model : (streaming.params.sherpaOnnxModel ?? streaming.params.sherpaModel)

  const { isDtlnModelDownloaded, getDtlnDownloadStatus } = useDownloadDtlnModel()
  // A scene chosen but not yet applied; while it is set, the download dialog is open.
  const [pending, setPending] = useState<RealtimeScene>()
  const { open, dialog } = useSceneOpening<{ scene: RealtimeScene }>()
  const apply = isWhisper ? setWhisperPreset : setSherpaPreset

  /** All scenes have voice enhancement on, so its model must be there first. */
  async function pick(next: RealtimeScene) {
    if (isDtlnModelDownloaded) return apply(next)
    const question = {
      title: texts.voiceEnhanceModelRequiredTitle,
      body: t(texts.voiceEnhanceModelRequiredBody, { size: humanFileSize(DTLN_MODEL_CONFIG.downloadSizeBytes) }),
      actionButton: texts.voiceEnhanceDownloadModel,
    }
    // A download under way needs no second question; its dialog is simply shown. A refusal leaves
    // the scene unchanged.
    if (getDtlnDownloadStatus().inDownloading || (await showConfirm(question))) setPending(next)
  }

  function endDownload() {
    // Read from the store itself, as the value of the last render may be older than the end of the
    // download. If the dialog closes before the model is there, the choice is dropped.
    if (pending && useConfigStore.getState().isDtlnModelDownloaded) apply(pending)
    setPending(undefined)
  }

  // The serial as key gives each opening a new instance with a draft of its own.
  const ParamsModal = isWhisper ? RealtimeWhisperParamsModal : RealtimeEngineParamsModal
  return (
    <>
      <SceneSelectorControl
        {...{ disabled, dropdownAlign, className }}
        label={texts.realtimePreset}
        options={REALTIME_SCENE_OPTIONS}
        value={scene}
        actionTooltip={tuneTooltip(scene, disabled)}
        onActionClick={() => open({ scene })}
        onChange={(next) => void pick(next)}
      />
      {dialog && (
        <ParamsModal
          key={dialog.serial}
          {...{ ...dialog, scope, disabled }}
          modelBadgeLabel={resolveTranscribeModelLabel(model, t)}
        />
      )}
      <VoiceEnhanceDownloadDialog open={pending !== undefined} onOpenChange={endDownload} />
    </>
  )
}
