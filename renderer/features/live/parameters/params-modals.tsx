/*
 * Shows the values of one live scene as a draft and writes them back on confirm. Each engine has a
 * wrapper that builds its fields and first values and passes them to a shared shell, which chooses
 * the explaining texts. On confirm the wrapper matches the draft against the presets, switches the
 * scene if another one came out, and stores the values afterwards. Until then the draft is
 * separate from the scope.
 */
import type { FieldSchema } from '@renderer/components/form/field-schema'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useDownloadDtlnModel } from '@renderer/features/downloads/requests/use-download-auxiliary-models'
import { SceneDraftDialog, SceneNotice } from '@renderer/features/transcribe/scenes/scene-draft-dialog'
import { useDeviceStore } from '@renderer/store/devices.store'
import type { RealtimeConfigScope } from '@renderer/store/live/config-scopes'
import type { RealtimeScene } from '@shared/constants/live/scenes'
import { I18nKey } from '@shared/i18n/keys'
import { isSherpaOnnxModel, sherpaOnnxSupportsOffline } from '@shared/models/streaming-models'
import { useMemo, useState } from 'react'
import { REALTIME_SCENE_OPTIONS } from './scene-options'
import {
  buildRealtimeSherpaSceneFormValues,
  buildRealtimeWhisperSceneFormValues,
  matchRealtimeSherpaPresetByValues,
  matchRealtimeWhisperPresetByValues,
  toRealtimeWhisperAdvances,
} from './scene-values'
import { createRealtimeSherpaSceneFields } from './streaming-fields'
import { createRealtimeWhisperSceneFields } from './whisper-fields'

const texts = I18nKey.settings.transcription

interface ParamsModalProps {
  scope: RealtimeConfigScope
  /** The scene that was current when the dialog was opened. */
  scene: RealtimeScene
  opened: boolean
  onClose: () => void
  /** A session runs on these values. */
  disabled?: boolean
  modelBadgeLabel?: string
}

interface SceneModalProps<Values extends object> extends Omit<ParamsModalProps, 'scope'> {
  fields: FieldSchema<Values>[]
  initialValues: Values
  onApply: (values: Values, isModified: boolean) => void
}

function RealtimeSceneModal<Values extends object>({ scene, ...dialog }: SceneModalProps<Values>) {
  const t = useI18n()
  const isCustom = scene === 'custom'
  const source = { preset: t(REALTIME_SCENE_OPTIONS[scene].label) }

  function desc() {
    // The lock is told first, even for a custom scene.
    if (dialog.disabled) return t(texts.realtimePresetLockedHint, source)
    return isCustom ? t(texts.realtimePresetCustomHint) : t(texts.realtimePresetDraftFromPresetDesc, source)
  }
  // A custom scene keeps its notice even when locked, while a locked preset gets none, since no
  // draft can come of it.
  function notice() {
    if (isCustom) return <SceneNotice text={t(texts.realtimeParamsRiskNotice)} />
    const title = t(texts.realtimePresetDraftFromPresetTitle, source)
    return !dialog.disabled && <SceneNotice title={title} text={t(texts.realtimePresetDraftFromPresetHint)} />
  }
  return <SceneDraftDialog {...dialog} title={texts.realtimePreset} desc={desc()} notice={notice()} />
}

/** Mounted anew for each opening, so that it starts from what the scope holds then. */
export function RealtimeWhisperParamsModal({ scope, ...dialog }: ParamsModalProps) {
  const actions = scope.hooks.useActions()
  // The scene the scope holds now, with which the result is compared; the `scene` among the props
  // is that of the opening.
  const current = scope.hooks.useWhisperPreset()
  const { isDtlnModelDownloaded } = useDownloadDtlnModel()
  const maxThreads = useDeviceStore((store) => store.threads)
  const fields = useMemo(
    () => createRealtimeWhisperSceneFields({ isDtlnModelDownloaded, maxThreads }),
    [isDtlnModelDownloaded, maxThreads],
  )
  // The initialiser runs once per mount, so later changes in the scope do not overwrite the draft.
  const [initialValues] = useState(() => buildRealtimeWhisperSceneFormValues(scope.snapshots.getWhisperParams()))
  return (
    <RealtimeSceneModal
      {...{ ...dialog, fields, initialValues }}
      onApply={(values, isModified) => {
        // An untouched draft is dropped, so the defaults filled in for an older record are not
        // written back by merely confirming.
        if (!isModified) return
        const scene = matchRealtimeWhisperPresetByValues(values)
        // First the scene, which then takes the draft.
        if (scene !== current) actions.setWhisperPreset(scene)
        actions.setWhisperAdvances(toRealtimeWhisperAdvances(values))
      }}
    />
  )
}

/** For the models of the ML engine. */
export function RealtimeEngineParamsModal({ scope, ...dialog }: ParamsModalProps) {
  const actions = scope.hooks.useActions()
  const current = scope.hooks.useSherpaPreset()
  const { sherpaOnnxModel: model } = scope.hooks.useSherpaParams()
  const { isDtlnModelDownloaded } = useDownloadDtlnModel()
  // An unset or unknown model counts as able to work offline and so gets the choice of strategies.
  // Only a known model without that ability gets the short list.
  const supportsOffline = !isSherpaOnnxModel(model) || sherpaOnnxSupportsOffline(model)
  const fields = useMemo(
    () => createRealtimeSherpaSceneFields({ isDtlnModelDownloaded, supportsOffline }),
    [isDtlnModelDownloaded, supportsOffline],
  )
  const [initialValues] = useState(() => {
    const { getRealtimeConfig, getSherpaParams } = scope.snapshots
    return buildRealtimeSherpaSceneFormValues(getRealtimeConfig(), getSherpaParams())
  })
  return (
    <RealtimeSceneModal
      {...{ ...dialog, fields, initialValues }}
      onApply={({ voiceEnhance, ...base }, isModified) => {
        if (!isModified) return
        // The match needs `voiceEnhance` too: with it off the result is custom, whatever the other
        // values are.
        const scene = matchRealtimeSherpaPresetByValues({ ...base, voiceEnhance })
        if (scene !== current) actions.setSherpaPreset(scene)
        // The draft goes to two places: the strategy's values to the base, and voice enhancement
        // to the engine's advances, from where it was read for the first values.
        actions.setBase(base)
        actions.setSherpaAdvances({ voiceEnhance })
      }}
    />
  )
}
