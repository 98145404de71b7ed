import { CONFIG } from '@main/core/config'
import { menu } from '@platform'

export interface CloseSituation {
  isCloseApp: boolean
  /** The tray is switched on and its icon is really on show. */
  trayEnabled: boolean
  hasDockIcon: boolean
}

/** The window is only hidden when the user has something to click that brings it back. */
export function resolveMainWindowCloseBehavior(situation: CloseSituation): 'hide' | 'close' {
  return !situation.isCloseApp && (situation.hasDockIcon || situation.trayEnabled) ? 'hide' : 'close'
}

/** On macOS the Dock icon and the menu bar go together: a host that borrows a browser has neither. */
export const hasDockIcon = () => CONFIG.isMac && menu.isNative
