/*
 * Gathers the settings for a whole-system session: model, language, scene, microphone and
 * translation. The first three share one set of props, which also carries the lock, while
 * translation can be switched at any time. Changes go to the live store, from which the panel
 * draws itself again.
 */
import { QmSwitch } from '@renderer/components/choice/switch'
import { Separator } from '@renderer/components/display/separator'
import { ControlFrame } from '@renderer/components/frame/control-frame'
import { QmMicrophone } from '@renderer/features/recording/microphone/qm-microphone'
import { OBS_LOGGER } from '@renderer/services/log'
import {
  useGlobalRealtimeActions,
  useGlobalRealtimeData,
  useGlobalRealtimeStore,
} from '@renderer/store/live/global.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { I18nKey } from '@shared/i18n/keys'
import { LiveLanguageField, LiveModelSelect, LiveSceneField } from '../options/live-options'
import { RealtimeTranslation } from '../translation/realtime-translation'

/**
 * The volume is read here through a selector of its own, so that this subscription redraws the
 * small microphone row and not the whole panel. The voice display is off as soon as stopping
 * begins, even though the window may still be open.
 */
function SessionMicrophone() {
  const { isWindowOpened, runningInfo } = useGlobalRealtimeData()
  return (
    <QmMicrophone
      isFullWidth
      isDisplayVoice={isWindowOpened && !runningInfo.isStopping}
      volume={useGlobalRealtimeStore((store) => store.runningInfo.volume)}
    />
  )
}

/** Everything that can be chosen for the whole system. What a running session could not change is locked meanwhile. */
export function GlobalRealtimeOptions() {
  const { isWindowOpened, runningInfo, isAsrModel, model, ui, sessionStatus } = useGlobalRealtimeData()
  const { setModel, setUI } = useGlobalRealtimeActions()
  // Locked from the moment a start begins, not only once the window is open, so the choices cannot
  // change in between.
  const isLocked = isWindowOpened || runningInfo.isStarting
  // `as const` keeps the scope as the literal 'global' instead of a plain string.
  const source = { scope: 'global', model, isAsrModel, disabled: isLocked } as const

  // Serves both the switch and the translation panel. If translation is already on and true
  // arrives again, it returns early, so nothing is logged or written twice.
  function handleTranslationToggle(isEnableTranslation: boolean) {
    if (isEnableTranslation === ui.isEnableTranslation) return
    // Read at the moment of the toggle, because these values are needed for the log alone and need
    // no subscription.
    const { translateService: service, targetLang, sourceLang } = useTranslationStore.getState()
    OBS_LOGGER.info({
      event: 'global-realtime.translation.toggle',
      context: { fromEnabled: ui.isEnableTranslation, toEnabled: isEnableTranslation, service, targetLang },
      extra: { sourceLang, isWindowOpened, sessionStatus },
    })
    setUI({ isEnableTranslation })
  }

  return (
    <div className="space-y-3 rounded-xl border bg-card p-4 [--qm-form-control-flex:1.4]">
      <LiveModelSelect {...source} setModel={setModel} />
      <LiveLanguageField {...source} />
      <LiveSceneField {...source} tooltip={I18nKey.settings.transcription.realtimePresetTip} />
      <ControlFrame isMultiline label={I18nKey.recording.microphone}>
        {() => <SessionMicrophone />}
      </ControlFrame>
      <Separator />
      <QmSwitch
        label={I18nKey.translation.enableTranslation}
        value={ui.isEnableTranslation}
        onChange={handleTranslationToggle}
      />
      {ui.isEnableTranslation && (
        <RealtimeTranslation scope="global" enabled isRenderContent onEnabledChange={handleTranslationToggle} />
      )}
    </div>
  )
}
