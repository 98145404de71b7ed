/*
 * Offers a switch for each audio step that depends on a separately downloaded model, and a button
 * to fetch that model while it is missing. Both exported controls only supply texts and a dialog
 * to the same inner component. The parent owns the value and the knowledge of whether the model is
 * there; only the dialog's open state lives here.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { Switch } from '@renderer/components/choice/switch'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { type ComponentType, useState } from 'react'
import { VocalSeparationDownloadDialog, VoiceEnhanceDownloadDialog } from './model-download-dialog'
import type { DownloadDialogProps } from './single-download-dialog'

interface ModelSwitchProps {
  value: boolean
  onChange: (isOn: boolean) => void
  disabled?: boolean
  isModelDownloaded?: boolean
}

/**
 * The part that differs between the steps. Dialog is a component and not an element, so that the
 * switch can pass it its own open state.
 */
interface Step {
  title: string
  downloadLabel: string
  Dialog: ComponentType<DownloadDialogProps>
}

/** The switch of a step that needs a model of its own, with the way to get that model. */
function ModelSwitch(props: ModelSwitchProps & Step) {
  // A caller that says nothing about the model gets a usable switch, because an omitted flag
  // counts as downloaded.
  const { title, downloadLabel, Dialog, value, onChange, disabled, isModelDownloaded = true } = props
  const t = useI18n()
  const [isDialogOpen, setIsDialogOpen] = useState(false)

  // A stored value of true with a missing model shows as off and disabled, yet onChange is not
  // called, so the user's choice survives until the model arrives.
  return (
    <div className="flex items-center justify-end gap-2">
      {!isModelDownloaded && (
        <QmButton size="xs" variant="outline" label={downloadLabel} onClick={() => setIsDialogOpen(true)} />
      )}
      <Switch
        aria-label={t(title)}
        // Without its model, the step is left out. It counts again once that is back.
        checked={value && isModelDownloaded}
        disabled={disabled || !isModelDownloaded}
        onCheckedChange={(isOn) => onChange(isOn)}
      />
      <Dialog open={isDialogOpen} onOpenChange={setIsDialogOpen} />
    </div>
  )
}

const texts = I18nKey.settings.transcription

export function VocalSeparationControl(props: ModelSwitchProps) {
  return (
    <ModelSwitch
      {...props}
      title={texts.vocalSeparation}
      downloadLabel={texts.vocalSeparationDownloadModel}
      Dialog={VocalSeparationDownloadDialog}
    />
  )
}

export function VoiceEnhanceControl(props: ModelSwitchProps) {
  return (
    <ModelSwitch
      {...props}
      title={texts.voiceEnhance}
      downloadLabel={texts.voiceEnhanceDownloadModel}
      Dialog={VoiceEnhanceDownloadDialog}
    />
  )
}
