/*
 * Builds schema entries for the live scene forms: the voice enhancement switch and number inputs
 * with given defaults. A caller fixes the type of its values through the generic parameter and
 * puts the returned schemas into its own list.
 */
import { type FieldSchema, FieldType } from '@renderer/components/form/field-schema'
import { QmHelp } from '@renderer/components/frame/qm-help'
import { VoiceEnhanceControl } from '@renderer/features/transcribe/audio/model-switches'
import { labelled, slidersOver } from '@renderer/features/transcribe/fields/field-parts'
import { I18nKey } from '@shared/i18n/keys'

const texts = I18nKey.settings.transcription

export interface SceneFieldOptions {
  isDtlnModelDownloaded?: boolean
}

export function createRealtimeVoiceEnhanceField<Values extends object>({
  isDtlnModelDownloaded,
}: SceneFieldOptions): FieldSchema<Values> {
  // The label is drawn inside the component, beside its help and experimental tag, so the outer
  // one is hidden. An unset value shows as off.
  return {
    key: 'voiceEnhance',
    type: FieldType.Component,
    label: texts.voiceEnhance,
    ui: { hideOuterLabel: true },
    render: ({ value, disabled, onChange }) => (
      <div className="flex min-h-8 items-center gap-3">
        <QmHelp {...labelled(texts.voiceEnhance)} tag={texts.realtimeWarmup.experimental} />
        <VoiceEnhanceControl
          {...{ disabled, onChange }}
          value={Boolean(value)}
          isModelDownloaded={isDtlnModelDownloaded}
        />
      </div>
    ),
  }
}

/** Like `slidersOver`, with a field to type in. */
export function numbersOver<Values extends object>(defaults: object) {
  // Only the type is replaced; whatever else the slider's schema carries for a field stays as it
  // was built.
  const slider = slidersOver<Values>(defaults)
  return (...field: Parameters<typeof slider>): FieldSchema<Values> => ({ ...slider(...field), type: FieldType.Number })
}
