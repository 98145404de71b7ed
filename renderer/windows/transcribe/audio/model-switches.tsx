/*
 * Offers switches for two optional audio steps, vocal separation and voice enhancement, each bound
 * to its own auxiliary model. Both wrap one shared switch that shows a download button while the
 * model is absent. Whether the step is on belongs to the owner, who gets each change through
 * `onChange`; only the open state of the download dialog is kept here.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { Switch } from '@renderer/components/choice/switch'
import { useI18n } from '@renderer/components/text/use-i18n'
import {
  AUXILIARY_MODELS,
  type AuxiliaryModel,
} from '@renderer/windows/downloads/requests/use-download-auxiliary-models'
import { I18nKey } from '@shared/i18n/keys'
import { useCallback, useState } from 'react'
import { ModelDownloadDialog } from './model-download-dialog'

interface ModelSwitchProps {
  value: boolean
  onChange: (isOn: boolean) => void
  disabled?: boolean
  /**
   * Left out, it counts as true: no download button appears, and `disabled` alone can lock the
   * switch.
   */
  isModelDownloaded?: boolean
}

/** The switch of a step that needs a model of its own, with the way to get that model. */
function ModelSwitch(props: ModelSwitchProps & { model: AuxiliaryModel; downloadLabel: string }) {
  // With the model absent and the step on, the switch still works; once the owner sets `value` to
  // false, it locks until the model is there.
  const { model, downloadLabel, value, onChange, disabled, isModelDownloaded = true } = props
  const t = useI18n()
  const [isDialogOpen, setIsDialogOpen] = useState(false)
  // Keeps the same identity between renders, so effects or memoised parts in the dialog that
  // depend on it do not run again.
  const closeDialog = useCallback(() => setIsDialogOpen(false), [])
  return (
    <div className="flex items-center justify-end gap-2">
      {!isModelDownloaded && (
        <QmButton size="xs" variant="outline" label={downloadLabel} onClick={() => setIsDialogOpen(true)} />
      )}
      <Switch
        aria-label={t(model.title)}
        checked={value}
        // A step whose model has been deleted can still be switched off.
        disabled={disabled || !(isModelDownloaded || value)}
        onCheckedChange={(isOn) => onChange(isOn)}
      />
      {isDialogOpen && <ModelDownloadDialog model={model} onClose={closeDialog} />}
    </div>
  )
}

const { vocalSeparationDownloadModel, voiceEnhanceDownloadModel } = I18nKey.settings.transcription

export function VocalSeparationControl(props: ModelSwitchProps) {
  return (
    <ModelSwitch {...props} model={AUXILIARY_MODELS.vocalSeparation} downloadLabel={vocalSeparationDownloadModel} />
  )
}

export function VoiceEnhanceControl(props: ModelSwitchProps) {
  return <ModelSwitch {...props} model={AUXILIARY_MODELS.voiceEnhance} downloadLabel={voiceEnhanceDownloadModel} />
}
