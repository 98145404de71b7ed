import { appLanguage } from '@main/core/language'
import { displays } from '@platform'
import { Bus } from '@platform/linux/bus'
import { findKeyWay } from '@platform/linux/desktop-keys'
import type { DesktopConsent } from '@shared/dictation/desktop-consent'
import type { ScreenPoint } from '@shared/dictation/helper-protocol'
import { ShortcutActionId } from '@shared/dictation/keys'
import { getI18nTexts } from '@shared/i18n/shell-texts'

/** For somebody who reads the question, and looks up what it means. */
const QUESTION_MS = 5 * 60_000
/** From the lower edge of the screen. */
const SIGHT_MARGIN = 80

/** Only a Wayland desktop keeps programs from hearing keys and typing. */
export const desktopAsks = () => Boolean(process.env.WAYLAND_DISPLAY)

/** How much longer an answer may take that its user has to give. */
export const questionPatience = () => (desktopAsks() ? QUESTION_MS : 0)

/** Under these the desktop shows the keys, in its question and in its settings. */
export function shortcutNames(): Record<string, string> {
  const { dictate, cancel } = getI18nTexts(appLanguage.current).backend.shortcuts
  return { [ShortcutActionId.DICTATION_TOGGLE]: dictate, [ShortcutActionId.DICTATION_CANCEL]: cancel }
}

let way: Promise<DesktopConsent['way']> | undefined

export function findWay(): Promise<DesktopConsent['way']> {
  way ??= findKeyWay(new Bus('session'))
  return way
}

/** In the middle of the main screen's lower edge. */
export function placeInSight(): ScreenPoint {
  const { x, y, width, height } = displays.getPrimaryDisplay().workArea
  return { x: Math.round(x + width / 2), y: y + height - SIGHT_MARGIN }
}
