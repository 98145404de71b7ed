/*
 * Provides the fields that choose what a live session listens with: model, spoken language, scene
 * and microphone. The source's store tells which engine is chosen, while the parameters of that
 * engine are read from and written to the config of the given scope. The model in use is worked
 * out in one place, so that the model and language fields agree on it. The last component lines
 * all four up and locks them during a session, apart from the microphone.
 */
import { ControlFrame, type FrameProps } from '@renderer/components/frame/control-frame'
import { findComboboxItemByValue } from '@renderer/components/picker/combobox-data'
import { QmAutoComplete } from '@renderer/components/picker/qm-auto-complete'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { languageForModel, shouldDisabledLanguage } from '@renderer/config/model-rules'
import { useModelOptionHints } from '@renderer/features/downloads/recommendation/use-hints'
import { RealtimePresetSelector } from '@renderer/features/live/parameters/realtime-preset-selector'
import { SherpaFixedLanguageField } from '@renderer/features/live/parameters/sherpa-fixed-language-field'
import {
  filterLanguageOptionsForModel,
  useWhisperLangOptions,
} from '@renderer/features/transcribe/options/language-options'
import { useModelOptions } from '@renderer/features/transcribe/options/model-options'
import { resolveDefaultTranscribeSelection } from '@renderer/features/transcribe/values/default-values'
import { useConfigStore } from '@renderer/store/config.store'
import { realtimeConfigScopes } from '@renderer/store/live/config-scopes'
import { type CalmLiveFields, isLiveStatus } from '@renderer/store/live/live-fields'
import { I18nKey } from '@shared/i18n/keys'
import { isMlEngineAsrModel } from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { WhisperLanguage } from '@shared/types/enums'
import type { LiveScope } from '@shared/types/live-scope'
import { Box, Ear } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'

interface LiveOptionProps extends Pick<FrameProps, 'isMultiline' | 'labelClassName'> {
  scope: LiveScope
  /** What the source's store remembers. */
  model: string
  /** The model runs on the ML engine, not on whisper. */
  isAsrModel: boolean
  /** A session runs, or is about to. */
  disabled?: boolean
}

/** The model that a session would run with. */
function useLiveModel({ scope, model, isAsrModel }: Pick<LiveOptionProps, 'scope' | 'model' | 'isAsrModel'>) {
  // The hooks come from a table, so scope must stay the same while a component is mounted. Both
  // sets of parameters are read whichever engine is chosen, because hooks can't be called
  // conditionally.
  const { hooks } = realtimeConfigScopes[scope]
  const streaming = hooks.useSherpaParams()
  const whisper = hooks.useWhisperParams()
  // The store's model is just a fallback for streaming. With whisper the scope's parameters
  // decide: if the store says Tiny and they say Base, the result is Base.
  return isAsrModel ? (streaming.sherpaOnnxModel ?? model) : whisper.model
}

interface LiveModelSelectProps extends LiveOptionProps {
  setModel(model: string): void
}

/** A model that has been deleted, or never was downloaded, gives way to one that is there. */
export function LiveModelSelect({ scope, model, isAsrModel, setModel, ...props }: LiveModelSelectProps) {
  const { availableModelOptions: options, availableModelCount } = useModelOptions(true)
  // Compared with options by identity below: a different array widens the popup, so copying the
  // data here would change its width.
  const data = useModelOptionHints(options)
  const current = useLiveModel({ scope, model, isAsrModel })
  // An empty list proves nothing about the chosen model and offers no replacement, so the choice
  // is kept as it is.
  const isMissing = availableModelCount > 0 && !findComboboxItemByValue(options, current)
  // Changes the store, so it must run after the render. It waits while the field is disabled, lest
  // the model change under a running session, and catches up when the field is free again. The
  // config is read at that moment, with the downloads as they are then.
  useEffect(() => {
    if (isMissing && !props.disabled) setModel(resolveDefaultTranscribeSelection(useConfigStore.getState()).model)
  }, [isMissing, props.disabled, setModel])
  return (
    <QmSelect
      {...props}
      label={I18nKey.params.model}
      leftSection={<Box size={14} />}
      data={data}
      value={current}
      onChange={setModel}
      contentClassName={data !== options ? 'min-w-[max(var(--anchor-width),min(20rem,100vw-3rem))]' : undefined}
      triggerTestId="live-model"
    />
  )
}

/** The spoken language, as far as the model leaves a choice. */
export function LiveLanguageField({ scope, model, isAsrModel, disabled, ...frame }: LiveOptionProps) {
  const { hooks } = realtimeConfigScopes[scope]
  const { setSherpaParams, setWhisperParams } = hooks.useActions()
  const streaming = hooks.useSherpaParams()
  const whisper = hooks.useWhisperParams()
  const { langOptions } = useWhisperLangOptions()
  const current = useLiveModel({ scope, model, isAsrModel })
  const label = I18nKey.settings.general.language
  // Such a model has one fixed language, so it is shown in a frame instead of a picker.
  if (isAsrModel && isSherpaOnnxModel(current)) {
    return (
      <ControlFrame {...frame} label={label}>
        {() => <SherpaFixedLanguageField model={current} />}
      </ControlFrame>
    )
  }
  // Decides three things that must agree: which list is offered, which value is shown, and where a
  // choice is written. Mixing them up would show one engine's language and change the other's.
  const isStreaming = isAsrModel && isMlEngineAsrModel(current)
  const choose = (language: string) =>
    (isStreaming ? setSherpaParams : setWhisperParams)({ language: language as WhisperLanguage })
  // A streaming model without a stored language shows Auto. For whisper the shown value depends on
  // the model as well as on the stored language, and the field locks where the model leaves no
  // choice.
  return (
    <QmAutoComplete
      {...frame}
      label={label}
      leftSection={<Ear size={14} />}
      data={isStreaming ? filterLanguageOptionsForModel(langOptions, current) : langOptions}
      value={
        isStreaming ? (streaming.language ?? WhisperLanguage.Auto) : languageForModel(whisper.model, whisper.language)
      }
      disabled={disabled || (!isStreaming && shouldDisabledLanguage(whisper.model as never))}
      onChange={choose}
    />
  )
}

interface LiveSceneFieldProps extends Omit<LiveOptionProps, 'model'> {
  tooltip?: string
}

/**
 * Takes no model, since presets are told apart by engine alone. The selector gets the config of
 * the scope, not its name.
 */
export function LiveSceneField({ scope, isAsrModel, disabled, tooltip, ...frame }: LiveSceneFieldProps) {
  return (
    <ControlFrame {...frame} label={I18nKey.realtimeApp.settings.scene} tooltip={tooltip}>
      {() => (
        <RealtimePresetSelector
          scope={realtimeConfigScopes[scope]}
          engineType={isAsrModel ? 'sherpa' : 'whisper'}
          disabled={disabled}
          dropdownAlign="end"
        />
      )}
    </ControlFrame>
  )
}

interface LiveSourceOptionsProps {
  scope: LiveScope
  data: Pick<CalmLiveFields, 'model' | 'isAsrModel' | 'runningInfo'>
  setModel(model: string): void
  microphone: ReactNode
}

/** What to listen with. A running session could not change it, but for the microphone. */
export function LiveSourceOptions({ scope, data, setModel, microphone }: LiveSourceOptionsProps) {
  const { model, isAsrModel, runningInfo } = data
  const { status, isStarting, isStopping } = runningInfo
  // Shared by the four fields, so that their labels look alike in the grid.
  const frame = { isMultiline: true, labelClassName: 'text-muted-foreground text-xs' }
  // Covers the time before and after the live status too, when a changed model or language could
  // still miss the session or disturb its end.
  const disabled = isLiveStatus(status) || isStarting || isStopping
  // The microphone is not given this: its frame takes just the layout, so the device can be
  // changed while a session runs.
  const source = { ...frame, scope, model, isAsrModel, disabled }
  return (
    <div className="grid shrink-0 grid-cols-2 gap-3 sm:grid-cols-4">
      <LiveModelSelect {...source} setModel={setModel} />
      <LiveLanguageField {...source} />
      <ControlFrame {...frame} label={I18nKey.recording.microphone}>
        {() => microphone}
      </ControlFrame>
      <LiveSceneField {...source} />
    </div>
  )
}
