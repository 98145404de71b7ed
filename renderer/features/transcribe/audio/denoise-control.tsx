/*
 * Lets the user choose how strongly the noise of a file's sound is reduced, and warns when that
 * choice meets vocal separation. The parent owns the level: a click reaches it through onChange,
 * and the new value comes back as a prop.
 */
import { QmSegmentedControl, type SegmentOption } from '@renderer/components/choice/qm-segmented-control'
import { QmTooltipContent } from '@renderer/components/overlay/qm-tooltip'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import type { FileAudioDenoiseLevel } from '@shared/types/whisper'
import { Ban, Funnel, TriangleAlert, Wind } from 'lucide-react'

const texts = I18nKey.settings.transcription

const denoiseOptionKeys: SegmentOption<FileAudioDenoiseLevel>[] = [
  { value: 'off', label: texts.fileAudioDenoiseOff, icon: Ban },
  { value: 'light', label: texts.fileAudioDenoiseLight, icon: Wind },
  { value: 'strong', label: texts.fileAudioDenoiseStrong, icon: Funnel },
]

interface FileAudioDenoiseControlProps {
  value: FileAudioDenoiseLevel
  onChange: (level: FileAudioDenoiseLevel) => void
  disabled?: boolean
  vocalSeparation?: boolean
}

/**
 * Vocal separation is taken out of the props, and the rest goes to the segmented control as it is.
 * With separation on, 'light' and 'strong' show the triangle and 'off' hides it; no level is
 * blocked or changed.
 */
export function FileAudioDenoiseControl({ vocalSeparation, ...control }: FileAudioDenoiseControlProps) {
  const t = useI18n()
  const warning = t(texts.fileAudioDenoiseVocalSepWarning)
  return (
    <div className="flex items-center gap-2">
      <QmSegmentedControl {...control} hideLabel label={texts.fileAudioDenoise} data={denoiseOptionKeys} />
      {vocalSeparation && control.value !== 'off' && (
        <QmTooltipContent tooltip={warning} side="top">
          <button type="button" aria-label={warning} className="cursor-help rounded-sm text-warning">
            <TriangleAlert size={14} />
          </button>
        </QmTooltipContent>
      )}
    </div>
  )
}
