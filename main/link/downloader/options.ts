import { randomBytes } from 'node:crypto'
import { mkdir, readdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { isProcessAlive } from '@main/core/processes'
import { createProxyUrl } from '@main/network/proxy-utils'
import type { LinkBrowserSession, LinkDownloadConfig, ProxyConfig } from '@shared/types/download-config'

/** Nobody else may write here, so no planted link can turn our writing and sweeping against the user's files. */
const PROXY_FOLDER = join(CONFIG.dirs.appDir, 'credentials-for-downloads')
const PROGRESS_FIELDS = ['_percent_str', 'downloaded_bytes', 'total_bytes', 'total_bytes_estimate', 'speed', 'eta']
const YT_DLP_PROGRESS_TEMPLATE = `download:QM_PROGRESS|${PROGRESS_FIELDS.map((name) => `%(progress.${name})s`).join('|')}`

/** To be run once the downloader has ended, however it ended. */
type CleanUp = () => Promise<void>

export function appendYtDlpBrowserSessionArgs(args: string[], session?: LinkBrowserSession): void {
  if (!session || session.mode === 'off') return
  args.push('--cookies-from-browser', [session.browser, session.profile.trim()].filter(Boolean).join(':'))
}

export function applyDownloadSpeedLimit(args: string[], { downloadSpeedLimitMBps }: LinkDownloadConfig): void {
  if (downloadSpeedLimitMBps > 0) args.push('--limit-rate', `${downloadSpeedLimitMBps}M`)
}

export function appendYtDlpProgressArgs(args: string[]): void {
  args.push('--progress', '--newline', '--progress-template', YT_DLP_PROGRESS_TEMPLATE)
}

/** Every user of the computer can read a command line, so credentials travel in a file that only we can. */
export async function appendYtDlpProxyArgs(args: string[], proxy: ProxyConfig, context: string) {
  const url = createProxyUrl(proxy, context)
  if (!url) return undefined
  if (!proxy.username.trim() && !proxy.password) return void args.push('--proxy', url)

  await mkdir(PROXY_FOLDER, { recursive: true, mode: 0o700 })
  const file = join(PROXY_FOLDER, `${process.pid}-${randomBytes(6).toString('hex')}.conf`)
  await writeFile(file, `--proxy\n"${url.replace(/[\\"]/g, '\\$&')}"\n`, { mode: 0o600 })
  args.push('--config-locations', file)
  return (() => rm(file, { force: true })) satisfies CleanUp
}

/**
 * What every run on a link needs. The user's own configuration of the downloader could change or delete the file, and
 * of a playlist or a page with several media the first is meant.
 */
export function applyRequestOptions(
  args: string[],
  config: LinkDownloadConfig,
  session: LinkBrowserSession | undefined,
  context: string,
) {
  args.push('--no-warnings', '--ignore-config', '--no-playlist', '--playlist-items', '1')
  // For streams that only it can record. Ours ends with the downloader.
  args.push('--ffmpeg-location', CONFIG.libs.ffmpegBin)
  // Some sites hide their media behind a script.
  args.push('--js-runtimes', `node:${process.execPath}`)
  if (config.userAgent) args.push('--user-agent', config.userAgent)
  appendYtDlpBrowserSessionArgs(args, session)
  return appendYtDlpProxyArgs(args, config.proxy, context)
}

/** A crash leaves the password lying in its file. Those of a copy that is still running stay. */
export async function sweepProxyFiles(): Promise<void> {
  for (const name of await readdir(PROXY_FOLDER).catch(() => [])) {
    if (!isProcessAlive(Number.parseInt(name, 10))) await rm(join(PROXY_FOLDER, name), { force: true }).catch(() => {})
  }
}
