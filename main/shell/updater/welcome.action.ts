/*
 * Tells a first run and a change of version apart by comparing the running version with what the
 * config store remembers. markSeen() stores the flag and the current version together, after which
 * getStatus() answers false to both until the version changes.
 */
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { OBS_LOGGER } from '@main/core/logger'

export interface WelcomeStatus {
  firstRun: boolean
  /** The version differs from the one last seen, in either direction. */
  updated: boolean
  currentVersion: string
  lastSeenVersion?: string
}

export class WelcomeAction {
  getStatus(): WelcomeStatus {
    configStore.init()
    const lastSeenVersion = configStore.getValue('lastSeenVersion')
    // With no stored version, firstRun is true and updated false. A stored version that differs
    // while the flag is unset makes both true.
    const status = {
      firstRun: configStore.getValue('hasSeenWelcome') !== true || !lastSeenVersion,
      updated: Boolean(lastSeenVersion) && lastSeenVersion !== CONFIG.version,
      currentVersion: CONFIG.version,
      lastSeenVersion,
    }
    OBS_LOGGER.info({ event: 'welcome.get-status', context: status })
    return status
  }

  markSeen(): void {
    configStore.init()
    configStore.setValue('hasSeenWelcome', true)
    configStore.setValue('lastSeenVersion', CONFIG.version)
    OBS_LOGGER.info({ event: 'welcome.mark-seen', context: { version: CONFIG.version } })
  }
}

export const welcomeAction = new WelcomeAction()
