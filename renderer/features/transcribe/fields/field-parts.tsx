/*
 * Supplies the building blocks that the scene field lists share: labels with tooltips, sliders
 * with defaults, the voice detection switcher and the noise reduction control. They are generic or
 * free of a form type, so the ML engine's draft and the whisper form can both use them. Callers
 * add their own children, conditions and effects by spreading or through extra arguments.
 */
import type { SegmentOption } from '@renderer/components/choice/qm-segmented-control'
import { type FieldSchema, FieldType } from '@renderer/components/form/field-schema'
import { getNestedValue } from '@renderer/components/form/nested-value'
import { resolveFileAudioDenoiseLevel } from '@shared/constants/transcribe/scenes'
import { I18nKey } from '@shared/i18n/keys'
import type { WhisperVadMode } from '@shared/types/whisper'
import { Activity, AudioLines, Text } from 'lucide-react'
import { FileAudioDenoiseControl } from '../audio/denoise-control'

const { vadMode } = I18nKey.params

/** A label's tooltip has the label's key with "Tip" at its end. */
export const labelled = (label: string) => ({ label, tooltip: `${label}Tip` })

/** Makes sliders that show the value in `defaults` while the form holds none. */
export function slidersOver<Values extends object>(defaults: object) {
  // The default is read once, when the field is made, and `key` may be a nested path. `more` is
  // spread last, so it can override anything before it. A range of `[0, 800, 20]` becomes min 0,
  // max 800 and step 20.
  return (
    key: string,
    label: string,
    [min, max, step]: [min: number, max: number, step: number],
    more?: Partial<FieldSchema<Values>>,
  ): FieldSchema<Values> => ({
    key,
    type: FieldType.Slider,
    ...labelled(label),
    ...{ min, max, step },
    defaultValue: getNestedValue(defaults, key),
    ...more,
  })
}

/**
 * The `Record` type demands an entry for each mode, so a new mode won't compile until it has a
 * label and an icon here.
 */
export const VAD_MODE_OPTIONS: Record<WhisperVadMode, SegmentOption> = {
  off: { value: 'off', ...labelled(vadMode.textSegment), icon: Text },
  energy: { value: 'energy', ...labelled(vadMode.energy), icon: Activity },
  silero: { value: 'silero', ...labelled(vadMode.silero), icon: AudioLines },
}

/**
 * The segments appear in the order of `modes`, so a caller also decides the order by what it
 * passes.
 */
export function vadModeField(modes: readonly WhisperVadMode[]) {
  const data = modes.map((mode) => VAD_MODE_OPTIONS[mode])
  return { key: 'vadMode', type: FieldType.Switcher, ...labelled(vadMode.vadMode), data } as const
}

/**
 * Without `separatesVocals` the control gets `undefined` for vocal separation, which suits drafts
 * that have no such value.
 */
export function denoiseField<Values extends object>(
  separatesVocals?: (values: Values) => boolean,
): FieldSchema<Values> {
  return {
    key: 'fileAudioDenoise',
    type: FieldType.Component,
    ...labelled(I18nKey.settings.transcription.fileAudioDenoise),
    // The form's value is untyped here, so it is resolved to a valid level before the control sees
    // it.
    render: ({ value, onChange, disabled, formValue }) => (
      <FileAudioDenoiseControl
        {...{ onChange, disabled }}
        value={resolveFileAudioDenoiseLevel(value)}
        vocalSeparation={separatesVocals?.(formValue)}
      />
    ),
  }
}
