/*
 * Shows which key starts a dictation, and lets the user change it where the desktop does not hold
 * the keys itself. The text comes from the desktop's consent if that names keys, and otherwise
 * from the shortcut store. The same consent decides whether the row, its button and the hint below
 * appear.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { type Translate, useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { useShortcutStore } from '@renderer/store/dictation/shortcut.store'
import { getCustomShortcutDisplay, ShortcutActionId, type StandardShortcut, TriggerType } from '@shared/dictation/keys'
import { I18nKey } from '@shared/i18n/keys'
import { Keyboard } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import { getCurrentPlatform, KEY_TEXTS } from '../shortcut/key-names'
import { DesktopHint, useDesktopConsent } from './desktop-consent'

const { shortcutKeyTitle, modifyShortcutKey } = I18nKey.dictation.actions
const { triggerTypes } = I18nKey.dictation.keyboardShortcut

/**
 * React's lazy wants a module with a default export, so the named one is wrapped. The import runs
 * when the editor is first rendered.
 */
const KeyboardShortcut = lazy(async () => ({
  default: (await import('../shortcut/keyboard-shortcut')).KeyboardShortcut,
}))

/** The key as people call it. */
function renderShortcutDisplay(t: Translate, shortcut?: StandardShortcut): string {
  if (!shortcut) return t(triggerTypes.notSet)
  if (shortcut.triggerType !== TriggerType.CUSTOM) return t(KEY_TEXTS[getCurrentPlatform()][shortcut.triggerType])
  // A custom shortcut whose keys give an empty display falls through to the text for no keys,
  // which differs from the one for a shortcut that was never set.
  return getCustomShortcutDisplay(shortcut.keys, CONFIG.platform) || t(triggerTypes.noKeys)
}

export const useDictationKey = () => useShortcutStore(({ configs }) => configs.get(ShortcutActionId.DICTATION_TOGGLE))

/** The keys as people call them; a Wayland desktop has its own. */
export function useDictationKeyText(): string {
  const t = useI18n()
  const [shortcut, consent] = [useDictationKey(), useDesktopConsent()]
  return consent?.keys ?? renderShortcutDisplay(t, shortcut)
}

function ChangeKeyButton() {
  const t = useI18n()
  const [isEditorOpen, setEditorOpen] = useState(false)
  // Stays true once set, so the editor is not loaded before the first click, and closing it only
  // passes opened as false instead of unmounting it.
  const [wasOpened, setWasOpened] = useState(false)

  function open() {
    setWasOpened(true)
    setEditorOpen(true)
  }

  return (
    <>
      <QmTooltipButton
        size="icon"
        variant="ghost"
        tooltip={modifyShortcutKey}
        aria-label={t(modifyShortcutKey)}
        leftSection={<Keyboard size={16} />}
        onClick={open}
      />
      {wasOpened && (
        <Suspense>
          <KeyboardShortcut
            opened={isEditorOpen}
            onClose={() => setEditorOpen(false)}
            shortcutId={ShortcutActionId.DICTATION_TOGGLE}
          />
        </Suspense>
      )}
    </>
  )
}

/** The key that starts a dictation, and the way to change it. A Wayland desktop chooses it together with its user. */
export function ShortcutRow() {
  const t = useI18n()
  const consent = useDesktopConsent()
  const key = useDictationKeyText()
  // Without a consent, or with the way 'none', the key is the user's to change here. With 'portal'
  // and no keys yet, the row is left out and the hint stands alone; once keys are given the row
  // returns, without its button.
  const isLent = consent !== undefined && consent.way !== 'none'
  return (
    <>
      {(!isLent || consent.keys) && (
        <div className="flex min-h-8 items-center gap-2">
          <span className="flex-1 font-medium text-sm">{t(shortcutKeyTitle)}</span>
          <kbd className="rounded-md border bg-muted px-2 py-0.5 font-sans text-muted-foreground text-xs tracking-wide">
            {key}
          </kbd>
          {!isLent && <ChangeKeyButton />}
        </div>
      )}
      {consent && <DesktopHint consent={consent} />}
    </>
  )
}
