import { resolve } from 'node:path'
import { pathAccess } from '@main/core/path-access'
import type { DownloadConfigUpdate } from '@shared/types/download-config'
import { linkConfigService } from './link-config.service'

export class LinkTranscriptionAction {
  /** The download folder must be one that the user chose. A refused one must not take the proxy out of force with it. */
  async updateDownloadConfig({ downloadPath, ...others }: DownloadConfigUpdate): Promise<void> {
    const isUsable = downloadPath && pathAccess.canUseFolder(downloadPath)
    await linkConfigService.updateDownloadConfig(isUsable ? { ...others, downloadPath: resolve(downloadPath) } : others)
    if (downloadPath && !isUsable) pathAccess.assertUsableFolder(downloadPath)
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
