/*
 * Finds out which downloader release is the newest and where its file lies. `fetchLatest` picks a
 * source once and stays with it until a request fails; then it forgets the choice and, if GitHub
 * was the one that failed, tries the mirror at once. Both sources are brought into the same
 * `Release` shape, with answers read as unknown data and checked field by field. Failed requests
 * leave `request` as typed failures.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { linkConfigService } from '@main/network/link-config.service'
import { BUILD } from '@shared/build-settings'
import { YtDlpErrorType } from '@shared/link/downloader'
import type { Platform } from '@shared/types/config'
import { isRecord } from '@shared/utils/is-record'
import { toYtDlpFailure, YtDlpFailure } from './failures'
import { networkDetection, USER_AGENT } from './reachability'

const REQUEST_TIMEOUT_MS = 30_000
const CHECKSUMS = 'SHA2-256SUMS'

export type ReleaseSource = 'github' | 'server'

export interface Release {
  tag: string
  downloadUrl: string
  source: ReleaseSource
  sizeBytes?: number
  sha256?: string
}

/** Which machine the program is for, and where it comes from. */
export interface ReleaseTarget {
  platform: Platform
  arch: string
  /** GitHub's API. */
  apiUrl: string
  /** The account server's copy of the releases. Empty without such a server. */
  mirrorUrl: string
}

/** The release's file that runs without anything else installed. */
export function selectAssetName({ platform, arch }: Pick<ReleaseTarget, 'platform' | 'arch'>): string {
  if (platform === 'win32') return 'yt-dlp.exe'
  if (platform === 'darwin') return 'yt-dlp_macos'
  // An architecture outside the table, such as `riscv64`, gets the plain `yt-dlp`.
  return { x64: 'yt-dlp_linux', arm64: 'yt-dlp_linux_aarch64' }[arch] ?? 'yt-dlp'
}

/** Finds the newest release: at GitHub, or at the mirror when only that can be reached. */
export class YtDlpReleases {
  /**
   * Undefined until the first lookup and after a failed one, which makes the next lookup choose
   * again.
   */
  private source?: ReleaseSource

  constructor(private readonly target: ReleaseTarget) {}

  /** Behind a proxy, only GitHub is asked. The mirror has nothing for Linux. */
  get canUseMirror(): boolean {
    // The proxy setting is read at every call, so switching a proxy on takes effect even when the
    // mirror was chosen earlier.
    const { mirrorUrl, platform } = this.target
    return Boolean(mirrorUrl) && platform !== 'linux' && !linkConfigService.getDownloadConfig().proxy.enabled
  }

  async fetchLatest(): Promise<Release> {
    this.source ??= await this.determineDataSource()
    const isMirrored = this.source === 'server' && this.canUseMirror
    try {
      // The `await` is needed: without it a rejected promise would leave the method past the
      // `catch`, and there would be no fallback.
      return await (isMirrored ? this.fetchFromServer() : this.fetchFromGitHub())
    } catch (error) {
      // The next time, the other may be the one that answers.
      this.source = undefined
      // When the mirror itself failed, or may not be used, there is nothing left to try. In the
      // fallback below `source` stays undefined, so one failure at GitHub does not bind later
      // lookups to the mirror.
      if (isMirrored || !this.canUseMirror) throw error
      OBS_LOGGER.info({ event: 'ytdlp.release.fallback', message: 'Asking the mirror', extra: { error } })
      return this.fetchFromServer()
    }
  }

  /** For a file that GitHub did not deliver. */
  async fetchFromMirror(): Promise<Release> {
    // Does not look at `canUseMirror`, so the caller has to. The mirror becomes the chosen source
    // only after it has delivered a release.
    const release = await this.fetchFromServer()
    this.source = 'server'
    return release
  }

  private async determineDataSource(): Promise<ReleaseSource> {
    // Without a mirror there is no choice to make, and the connectivity checks are spared.
    if (!this.canUseMirror) return 'github'
    const { apiUrl, mirrorUrl } = this.target
    if ((await networkDetection.checkGitHubConnectivity(apiUrl)).canAccess) return 'github'
    const mirror = await networkDetection.testServerConnectivity(mirrorUrl)
    // If neither answers, GitHub is chosen all the same, and its failed request supplies the error
    // to report.
    return mirror.canAccess ? 'server' : 'github'
  }

  /** A release that does not vouch for its file is refused. */
  private async fetchFromGitHub(): Promise<Release> {
    const name = selectAssetName(this.target)
    const answer = await request(`${this.target.apiUrl}/repos/yt-dlp/yt-dlp/releases/latest`, 'GitHub')
    // An answer of an unexpected shape becomes an empty record, so it ends in the "not found"
    // failure below instead of a type error.
    const release = toRecord(await answer.json())
    const assets = Array.isArray(release.assets) ? release.assets.filter(isRecord) : []
    const file = assets.find((asset) => asset.name === name)
    const checksums = assets.find((asset) => asset.name === CHECKSUMS)
    const tag = String(release.tag_name ?? '').trim()
    if (!tag || !file) throw new YtDlpFailure('Release asset not found on GitHub', YtDlpErrorType.FetchVersionFailed)
    // The checksum list is a file of the release itself and costs a second request. If the release
    // has none, `listed` is undefined and the lookup ends in the refusal below.
    const listed = checksums && (await (await request(String(checksums.browser_download_url), 'GitHub')).text())
    const sha256 = listed && digestOf(name, listed)
    if (!sha256) throw new YtDlpFailure(`The release has no checksum of ${name}`, YtDlpErrorType.FileCorrupted)
    const downloadUrl = String(file.browser_download_url)
    return { tag, downloadUrl, source: 'github', sizeBytes: toNumber(file.size), sha256 }
  }

  private async fetchFromServer(): Promise<Release> {
    const { mirrorUrl, platform } = this.target
    // Any platform but macOS gets the Windows key. That holds because `canUseMirror` rules Linux
    // out.
    const key = platform === 'darwin' ? 'mac' : 'win'
    const release = toRecord(await (await request(`${mirrorUrl}/api/ytdlp/releases/latest`, 'Server')).json())
    const file = toRecord(toRecord(release.assets)[key])
    const tag = String(release.version ?? '').trim()
    if (!tag || Object.keys(file).length === 0) {
      throw new YtDlpFailure('Release asset not found on server', YtDlpErrorType.FetchVersionFailed)
    }
    // The tag comes from the server's answer and is encoded so that a slash or a question mark in
    // it cannot change the path.
    const downloadUrl = `${mirrorUrl}/api/ytdlp/download/${key}/${encodeURIComponent(tag)}`
    const sha256 = typeof file.sha256 === 'string' ? file.sha256 : undefined
    return { tag, downloadUrl, source: 'server', sizeBytes: toNumber(file.sizeBytes) ?? toNumber(file.size), sha256 }
  }
}

/**
 * Trailing slashes are cut off because paths are added with their own. An empty account server
 * address stays empty, which `canUseMirror` takes as no mirror.
 */
export const releaseTargetOf = (platform: Platform, arch: string): ReleaseTarget => ({
  platform,
  arch,
  apiUrl: (BUILD.githubApiUrl || 'https://api.github.com').replace(/\/+$/, ''),
  mirrorUrl: BUILD.accountServerUrl.replace(/\/+$/, ''),
})

async function request(url: string, server: 'GitHub' | 'Server'): Promise<Response> {
  // Declared outside the `try` so that the `catch` can pass it on. It stays undefined when no
  // answer came, and the error type then follows from the message alone.
  let status: number | undefined
  try {
    const accept = server === 'GitHub' ? 'application/vnd.github+json, */*' : 'application/json'
    const headers = { 'User-Agent': USER_AGENT, Accept: accept }
    const response = await fetch(url, { headers, signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS) })
    if (response.ok) return response
    status = response.status
    // Caught just below, where the status decides the type: 403 becomes a rate limit, 502 a
    // network error.
    throw new Error(`${server} API status ${status}`)
  } catch (error) {
    throw toYtDlpFailure(error, status)
  }
}

/** The list has the form of `sha256sum`. Several names begin alike. */
function digestOf(name: string, checksums: string): string | undefined {
  // A line such as "<digest>  yt-dlp_linux" splits into digest and name. The optional star, which
  // `sha256sum` puts before names in binary mode, is swallowed with the spaces.
  const lines = checksums.split('\n').map((line) => line.trim().split(/\s+\*?/))
  // The name must match in full, since "yt-dlp" is also the start of "yt-dlp_linux". An entry
  // without 64 hexadecimal digits counts as not listed.
  return lines.find(([digest = '', file]) => file === name && /^[0-9a-f]{64}$/i.test(digest))?.[0]
}

const toRecord = (value: unknown) => (isRecord(value) ? value : {})
/**
 * A number sent as text is not converted but dropped, so the size is then simply unknown.
 */
const toNumber = (value: unknown) => (typeof value === 'number' ? value : undefined)
