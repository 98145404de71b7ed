/*
 * Explains the watch rules in two forms: a banner that can be dismissed for good, and a help icon
 * whose tooltip carries the same two texts. The banner holds no state, so its owner has to connect
 * onDismiss with the dismiss function of useRulesBanner.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { QmTooltipContent } from '@renderer/components/overlay/qm-tooltip'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { CircleHelp, Info, X } from 'lucide-react'
import { useState } from 'react'

/**
 * Renaming this key would bring the banner back for everyone who has dismissed it.
 */
export const RULES_BANNER_DISMISSED_KEY = 'watch-rules-banner-dismissed'

const { watch } = I18nKey

/** Read once for each opening of the dialog. */
export function useRulesBanner() {
  const [isDismissed, setIsDismissed] = useState(() => localStorage.getItem(RULES_BANNER_DISMISSED_KEY) === 'true')
  return {
    isDismissed,
    // Both steps are needed: the stored value lasts until the next mount, and the state hides the
    // banner now.
    dismiss() {
      localStorage.setItem(RULES_BANNER_DISMISSED_KEY, 'true')
      setIsDismissed(true)
    },
  }
}

export function RulesBanner({ onDismiss }: { onDismiss: () => void }) {
  const t = useI18n()
  return (
    <aside className="flex gap-2.5 rounded-lg bg-info/10 py-2.5 pr-2 pl-3 text-sm">
      <Info size={16} className="mt-0.5 shrink-0 text-info" />
      <div className="min-w-0 flex-1">
        <h3 className="font-medium">{t(watch.ruleSetupTitle)}</h3>
        <p className="text-muted-foreground text-xs leading-relaxed">{t(watch.ruleSetupDesc)}</p>
      </div>
      <QmTooltipButton
        size="mini-icon"
        variant="ghost"
        tooltip={I18nKey.common.close}
        leftSection={<X size={14} />}
        onClick={onDismiss}
      />
    </aside>
  )
}

/** Keeps the banner's words within reach. */
export function RulesHelp() {
  const t = useI18n()
  // Translated here because the tooltip receives finished elements, not a text key.
  const words = (
    <div className="space-y-1">
      <p className="font-medium">{t(watch.ruleSetupTitle)}</p>
      <p>{t(watch.ruleSetupDesc)}</p>
    </div>
  )
  // A button, so that the keyboard can reach it; the icon has no text, hence the label.
  return (
    <QmTooltipContent tooltip={words}>
      <button
        type="button"
        aria-label={t(watch.ruleSetupTitle)}
        className="qm-motion-highlight cursor-help rounded-full text-muted-foreground hover:text-foreground"
      >
        <CircleHelp size={16} />
      </button>
    </QmTooltipContent>
  )
}
