import { trayAction } from '@main/shell/tray/tray.action'
import { tray } from '@platform'
import { configStore, type FeatureFlags, type Theme } from '../core/config-store'

export class Feature {
  getFeatureFlags(): FeatureFlags {
    return configStore.getFeatureFlags()
  }

  isFeatureEnabled(name: keyof FeatureFlags): boolean {
    return configStore.isFeatureEnabled(name)
  }

  getTheme(): Theme {
    return configStore.getTheme()
  }

  /** The next window takes its background from it, so that it never flashes in the other theme. */
  setTheme(theme: Theme): void {
    configStore.setTheme(theme)
  }

  getTrayEnabled(): boolean {
    return configStore.getTrayEnabled()
  }

  async setTrayEnabled(enabled: boolean): Promise<void> {
    configStore.setTrayEnabled(enabled)
    await trayAction.setTrayEnabled(enabled)
  }

  /** Not every desktop has a place for the icon. */
  isTrayShown(): Promise<boolean> {
    return tray.whenAnswered()
  }
}

export const featureAction = new Feature()
