/*
 * Finds out whether the cookies of a browser can be read, by opening its cookie file, or for
 * Firefox a file that lists its profiles. checkPermission goes through the candidate paths and
 * takes the first answer that probe gives; getRuntimePermissionError turns a refusal, and nothing
 * else, into a task error that points to the settings. No answer is kept, so each check looks at
 * the disk anew.
 */
import { open } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { privacy } from '@platform'
import { I18nKey } from '@shared/i18n/keys'
import {
  type BrowserSessionProbeResult,
  BrowserSessionPermissionProbeStatus as ProbeStatus,
} from '@shared/link/downloader'
import {
  createTaskError,
  type LinkErrorStage,
  type LinkErrorSuggestion,
  type LinkTaskError,
  LinkTranscriptionErrorType,
} from '@shared/link/task-error'
import { errorCode } from '@shared/log/errors'
import type { LinkBrowserSession } from '@shared/types/download-config'

// macOS shields the cookies of other applications until the user grants us full access to the disk.

const APPLICATIONS = 'Library/Application Support'
const SAFARI_COOKIES = 'Library/Cookies/Cookies.binarycookies'

const chromiumCookieCandidates = (profiles: string) =>
  ['Default/Network/Cookies', 'Default/Cookies'].map((file) => `${APPLICATIONS}/${profiles}/${file}`)

/** Below the home folder. The first file that exists decides. */
const BROWSER_SESSION_PROBE_PATHS: Readonly<Record<LinkBrowserSession['browser'], string[]>> = {
  safari: [`Library/Containers/com.apple.Safari/Data/${SAFARI_COOKIES}`, SAFARI_COOKIES],
  chrome: chromiumCookieCandidates('Google/Chrome'),
  edge: chromiumCookieCandidates('Microsoft Edge'),
  brave: chromiumCookieCandidates('BraveSoftware/Brave-Browser'),
  firefox: ['profiles.ini', 'installs.ini'].map((file) => `${APPLICATIONS}/Firefox/${file}`),
  chromium: chromiumCookieCandidates('Chromium'),
  vivaldi: chromiumCookieCandidates('Vivaldi'),
  whale: chromiumCookieCandidates('Naver/Whale'),
  opera: [...chromiumCookieCandidates('com.operasoftware.Opera'), `${APPLICATIONS}/com.operasoftware.Opera/Cookies`],
}

const suggestions = I18nKey.linkTranscription.errorSuggestions

export const suggestBrowserSessionSettings = (messageKey: string): LinkErrorSuggestion => ({
  messageKey,
  action: 'openBrowserSessionSettings',
  actionLabelKey: suggestions.openBrowserSessionSettings,
})

export class BrowserSessionPermissionService {
  /**
   * Both can be handed in, so a temporary folder can stand for the home folder, on whatever
   * platform this runs.
   */
  constructor(
    private readonly isMac = CONFIG.isMac,
    private readonly homeDir = CONFIG.dirs.homeDir,
  ) {}

  async checkPermission(browser: string): Promise<BrowserSessionProbeResult> {
    // The name is any string, and one such as "constructor" would otherwise be found on the
    // prototype.
    const paths = Object.hasOwn(BROWSER_SESSION_PROBE_PATHS, browser)
      ? BROWSER_SESSION_PROBE_PATHS[browser as LinkBrowserSession['browser']]
      : []
    // Elsewhere the list is empty, so the answer is "unknown" without a look at the disk.
    for (const path of this.isMac ? paths : []) {
      const checkedPath = join(this.homeDir, path)
      const status = await probe(checkedPath)
      if (status) return { status, checkedPath }
    }
    return { status: ProbeStatus.Unknown }
  }

  /** Why a run with this session would fail. Nothing when that is not known: the downloader then tells. */
  async getRuntimePermissionError(
    session: LinkBrowserSession | undefined,
    stage: LinkErrorStage,
  ): Promise<LinkTaskError | undefined> {
    if (!session || session.mode === 'off') return undefined
    const { status, checkedPath } = await this.checkPermission(session.browser)
    // "Unknown" lets the run go on just as "granted" does: only a certain refusal may fail a task
    // beforehand.
    if (status !== ProbeStatus.Denied) return undefined
    return createTaskError({
      type: LinkTranscriptionErrorType.BrowserSessionUnavailable,
      stage,
      details: `Browser session permission denied: ${checkedPath}`,
      suggestion: suggestBrowserSessionSettings(suggestions.browserSessionUnavailable),
    })
  }

  async openPermissionSettings(): Promise<void> {
    await privacy.openSettings('files')
  }
}

/**
 * Takes its defaults from CONFIG as soon as this module is loaded, so CONFIG has to be complete by
 * then.
 */
export const browserSessionPermission = new BrowserSessionPermissionService()

/** Nothing when there is no such file. */
async function probe(path: string): Promise<ProbeStatus | undefined> {
  try {
    // Opening is the test itself, as macOS can refuse a file whose mode bits allow reading. The
    // handle is closed at once, or each check would leave one open.
    await (await open(path)).close()
    return ProbeStatus.Granted
  } catch (error) {
    const code = errorCode(error)
    if (code === 'ENOENT') return undefined
    // EPERM is how macOS refuses protected data, EACCES how ordinary file permissions do. Any
    // other failure says nothing about access, so it must not count as a refusal.
    return code === 'EPERM' || code === 'EACCES' ? ProbeStatus.Denied : ProbeStatus.Unknown
  }
}
