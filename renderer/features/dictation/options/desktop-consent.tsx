import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { useShortcutStore } from '@renderer/store/dictation/shortcut.store'
import type { DesktopConsent } from '@shared/dictation/desktop-consent'
import { I18nKey } from '@shared/i18n/keys'
import { useEffect, useState } from 'react'

const texts = I18nKey.dictation.desktop

/** Nothing on X11. It is asked for again each time that keys have been bound. */
export function useDesktopConsent(): DesktopConsent | undefined {
  const bindings = useShortcutStore((store) => store.bindings)
  const [consent, setConsent] = useState<DesktopConsent>()
  useEffect(() => {
    ipcAction.shortcut.getDesktopConsent().then(setConsent, () => {})
  }, [bindings])
  return consent
}

/** Before and after the desktop has given the keys. */
const HINTS = {
  portal: [texts.questions, texts.keys],
  settings: [texts.settingsQuestion, texts.settingsKeys],
  none: [texts.xwaylandOnly, texts.xwaylandOnly],
} as const

/** What a Wayland desktop will ask, or what it allows. */
export function DesktopHint({ consent: { way, keys } }: { consent: DesktopConsent }) {
  const t = useI18n()
  return <p className="text-muted-foreground text-xs">{t(HINTS[way][keys ? 1 : 0])}</p>
}
