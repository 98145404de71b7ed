import { pathAccess } from '@main/core/path-access'
import type { DownloadConfigUpdate } from '@shared/types/download-config'
import { linkConfigService } from './link-config.service'

export class LinkTranscriptionAction {
  /** The download folder must be one that the user chose. */
  updateDownloadConfig(update: DownloadConfigUpdate): Promise<void> {
    const folder = update.downloadPath ? { downloadPath: pathAccess.assertUsableFolder(update.downloadPath) } : {}
    return linkConfigService.updateDownloadConfig({ ...update, ...folder })
  }

  getDownloadConfig() {
    return linkConfigService.getDownloadConfig()
  }

  getProxyCredentialState() {
    return linkConfigService.getProxyCredentialState()
  }

  /** The one way in which the password reaches a page: when the user asks to see it. */
  revealProxyPassword() {
    return linkConfigService.revealProxyPassword()
  }
}

export const linkTranscriptionAction = new LinkTranscriptionAction()
