import { mkdir } from 'node:fs/promises'
import { CONFIG } from '@main/core/config'
import { mayHang } from '@main/core/disk-turns'
import { isDiskAway } from '@main/core/disks'
import { KeyedLock } from '@main/core/keyed-lock'
import { OBS_LOGGER } from '@main/core/logger'
import { I18nKey } from '@shared/i18n/keys'
import {
  type DownloadConfigUpdate,
  defaultDownloadConfig,
  type LinkBrowserSession,
  type LinkDownloadConfig,
  omitProxyPassword,
  type ProxyConfig,
  type ProxyCredentialState,
  validateProxyConfig,
} from '@shared/types/download-config'
import type { ActionResult } from '@shared/types/ipc'
import { credentialService } from './credential.service'
import { proxyRoutingService } from './proxy-routing.service'

const PROXY_PASSWORD_CREDENTIAL_KEY = 'download.proxy.password'

/**
 * The download settings in force. The main window keeps them between runs and pushes them here; only the proxy's
 * password is kept on this side, in the credential store.
 */
export class LinkConfigService {
  private downloadConfig = defaultDownloadConfig(CONFIG.dirs.audioLocation)
  private readonly resolvedBrowserSessions = new Map<string, LinkBrowserSession>()
  private readonly lock = new KeyedLock()

  /** Fields that are left out keep their value. Updates take effect in the order in which they came. */
  updateDownloadConfig(update: DownloadConfigUpdate): Promise<void> {
    // The log's own redaction takes the password out.
    OBS_LOGGER.info({ event: 'link-transcription.update-download-config', extra: { config: update } })
    return this.lock.run('settings', async () => {
      const { proxy, browserSession, ...fields } = update
      if (proxy && Object.hasOwn(proxy, 'password')) {
        await credentialService.set(PROXY_PASSWORD_CREDENTIAL_KEY, proxy.password ?? '')
      }
      const before = this.downloadConfig
      this.downloadConfig = {
        ...before,
        ...fields,
        proxy: omitProxyPassword({ ...before.proxy, ...proxy }),
        browserSession: browserSession
          ? { ...before.browserSession, ...browserSession, profile: browserSession.profile?.trim() ?? '' }
          : before.browserSession,
      }
      proxyRoutingService.updateConfig(await this.resolveRuntimeProxyConfig())
      // The usual folder, and one on a disk that may hang, is made by the first download, not by every start.
      const { downloadPath } = fields
      const isLeft = !downloadPath || downloadPath === CONFIG.dirs.audioLocation || mayHang(downloadPath)
      if (!isLeft && !(await isDiskAway(downloadPath))) {
        await mkdir(downloadPath, { recursive: true })
      }
    })
  }

  getDownloadConfig(): LinkDownloadConfig {
    return structuredClone(this.downloadConfig)
  }

  /** With the proxy's password filled in: never for pages. */
  async getRuntimeDownloadConfig(): Promise<LinkDownloadConfig> {
    return { ...this.getDownloadConfig(), proxy: await this.resolveRuntimeProxyConfig() }
  }

  /** The switch comes on before the address is typed, and until then the proxy does not count. */
  async resolveRuntimeProxyConfig(proxy: ProxyConfig = this.downloadConfig.proxy): Promise<ProxyConfig> {
    if (!validateProxyConfig(proxy).valid) return { ...proxy, enabled: false }
    if (!proxy.enabled || !proxy.username?.trim() || proxy.password) return proxy
    const password = await this.getStoredProxyPassword()
    return password ? { ...proxy, password } : proxy
  }

  getProxyCredentialState(): ProxyCredentialState {
    return { hasSavedPassword: this.hasStoredProxyPassword(), storage: credentialService.getStorageState() }
  }

  async revealProxyPassword(): Promise<ActionResult<string>> {
    const value = await this.getStoredProxyPassword()
    if (value || !this.hasStoredProxyPassword()) return { type: 'success', value }
    return { type: 'error', message: I18nKey.linkTranscription.errorMessages.configError }
  }

  /** The session that cured this task's refusal, else the configured one if it is always used. */
  getTaskBrowserSession(taskId: string): LinkBrowserSession | undefined {
    const configured = this.downloadConfig.browserSession
    return this.resolvedBrowserSessions.get(taskId) ?? (configured.mode === 'always' ? configured : undefined)
  }

  setTaskBrowserSession(taskId: string, session: LinkBrowserSession): void {
    this.resolvedBrowserSessions.set(taskId, { ...session, profile: session.profile.trim() })
  }

  clearTaskBrowserSession(taskId: string): void {
    this.resolvedBrowserSessions.delete(taskId)
  }

  private hasStoredProxyPassword(): boolean {
    return credentialService.has(PROXY_PASSWORD_CREDENTIAL_KEY)
  }

  private async getStoredProxyPassword(): Promise<string> {
    if (!this.hasStoredProxyPassword()) return ''
    return (await credentialService.get(PROXY_PASSWORD_CREDENTIAL_KEY)) ?? ''
  }
}

export const linkConfigService = new LinkConfigService()
