import { trayAction } from '@main/shell/tray/tray.action'
import { configStore, type FeatureFlags, type Theme } from './config-store'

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
}

export const featureAction = new Feature()
