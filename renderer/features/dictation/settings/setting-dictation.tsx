/*
 * Lays out the whole dictation settings page and locks it while the feature is not released. The
 * flag is asked for once on mount and then drives everything: the content turns inert under an
 * overlay, the enable switch is locked, and dictation that is still on gets switched off.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { useDictationConfigStore } from '@renderer/store/dictation/dictation-config.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { Ear } from 'lucide-react'
import { useEffect, useState } from 'react'
import { switchDictation } from '../switch/dictation-switch'
import { DictationAISettings } from './dictation-ai-settings'
import { DictationGeneralSettings } from './dictation-general-settings'
import { DictationShortcutSettings } from './dictation-shortcut-settings'
import { PendingChanges } from './pending-changes'

/** Assumed until the answer comes, and when none comes. */
function useIsReleased(): boolean {
  // Starting with true matters beyond the overlay: with false, the effect in `SettingDictation`
  // would switch off a running dictation before the answer arrived. A failed request leaves the
  // value alone.
  const [isReleased, setReleased] = useState(true)
  useEffect(() => {
    ipcAction.feature.getFeatureFlags().then(
      ({ dictation }) => setReleased(dictation),
      () => {},
    )
  }, [])
  return isReleased
}

/**
 * Fills the nearest positioned ancestor, which is why the page sets `relative` and a fixed height
 * exactly when this is shown.
 */
function InProgress() {
  const t = useI18n()
  return (
    <div className="absolute inset-0 z-10 grid place-items-center bg-background/80">
      <div className="flex flex-col items-center gap-3 rounded-xl border bg-card px-10 py-8 text-center shadow-sm">
        <span className="grid size-20 place-items-center rounded-full bg-muted text-muted-foreground">
          <Ear size={48} />
        </span>
        <p className="font-semibold text-lg">{t(I18nKey.home.mainCards.dictation.title)}</p>
        <p className="text-muted-foreground text-sm">{t(I18nKey.warning.featureInProgress)}</p>
      </div>
    </div>
  )
}

export function SettingDictation() {
  const isReleased = useIsReleased()
  const isEnabled = useDictationConfigStore((store) => store.system.isEnabled)

  // Depends on both values, so dictation that is enabled from elsewhere while this locked page is
  // open is switched off again.
  useEffect(() => {
    if (!isReleased && isEnabled) void switchDictation(false)
  }, [isReleased, isEnabled])

  return (
    <div className={cn(!isReleased && 'relative h-[60vh] overflow-hidden')}>
      <div inert={!isReleased} className="flex flex-col gap-6 [--qm-form-control-flex:1.6]">
        {/* In sight wherever the change was made. */}
        <div className="sticky top-0 z-10 rounded-lg bg-background empty:hidden">
          <PendingChanges />
        </div>
        <DictationGeneralSettings canUseDictation={isReleased} />
        <DictationShortcutSettings />
        <DictationAISettings />
      </div>
      {!isReleased && <InProgress />}
    </div>
  )
}
