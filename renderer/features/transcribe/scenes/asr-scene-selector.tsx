/*
 * Adapts the shared scene selector to the draft of the models that do not run on whisper. Loose
 * input is normalized into one flat draft, which the list and the dialog work on, and each result
 * is split again into threads, advances and noise reduction before the owner hears of it.
 */
import { resolveAsrFileAdvancesByPreset } from '@shared/constants/transcribe/asr-advances'
import { useMemo } from 'react'
import { createMlEngineAsrSceneAdvancedFields } from '../fields/asr-scene-fields'
import {
  type AsrSceneChange,
  type AsrSceneDraft,
  type AsrSceneInput,
  normalizeDraftValues,
  toAsrSceneChange,
  withTunedAsrScene,
} from './scene-rules'
import { SceneSelector } from './scene-selector'

interface AsrFileSceneSelectorProps extends AsrSceneInput {
  onChange: (change: AsrSceneChange) => void
  disabled?: boolean
  modelBadgeLabel?: string
  audioDurationSec?: number
}

/** For the models that do not run on whisper. Here a scene brings its noise reduction along. */
export function AsrFileSceneSelector({
  onChange,
  disabled,
  modelBadgeLabel,
  audioDurationSec,
  ...input
}: AsrFileSceneSelectorProps) {
  const { maxThreads } = input
  const fields = useMemo(() => createMlEngineAsrSceneAdvancedFields({ maxThreads }), [maxThreads])
  const current = normalizeDraftValues(input)
  // Both ways out, picking and applying, pass through here, so the owner gets one shape of change.
  const report = (draft: AsrSceneDraft) => onChange(toAsrSceneChange(draft))
  // A named scene's values are laid over the current ones, so what a scene does not set, such as
  // the threads, is kept. 'custom' reaches onPick only when the scene is custom already, hence the
  // unchanged values. markCustom marks a proposal at once, while withTunedAsrScene settles the
  // scene on confirming.
  return (
    <SceneSelector
      {...{ fields, disabled, modelBadgeLabel }}
      scene={current.vadPreset}
      values={current}
      assistant={{ mode: 'asr', maxThreads, audioDurationSec }}
      markCustom={(tuned) => ({ ...tuned, vadPreset: 'custom' as const, vadCustom: true })}
      onPick={(scene) =>
        report(scene === 'custom' ? current : { ...current, ...resolveAsrFileAdvancesByPreset(scene) })
      }
      onApply={(tuned) => report(withTunedAsrScene(tuned))}
    />
  )
}
