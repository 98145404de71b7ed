/*
 * Gives a page the services around its files: unpacking, opening, notifying, copying text, and
 * reading logs and power events. Paths that come from the page pass `pathAccess` before they reach
 * the shell or the archive code, whereas log and cache folders are worked out here and need no
 * check. `showAudioCacheFile` builds on two other methods of the class and relies on the check
 * that the first of them makes.
 */
import { mkdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { ga4Service } from '@main/account/ga4.service'
import { type AudioTransformProfile, getDerivedAudioCacheDir } from '@main/converter/cache/derived-audio'
import { resolveFinalCachePath } from '@main/converter/cache/final-cache-path'
import { clipboard, notification, shell } from '@platform'
import type { AnalyticsEvent } from '@shared/analytics'
import { I18nKey } from '@shared/i18n/keys'
import type { ActionResult } from '@shared/types/ipc'
import { extractArchive } from '../core/archive'
import { CONFIG } from '../core/config'
import { pathExists } from '../core/files'
import { findLatestDictationLogPath, getDictationLogFileName, resolveDictationLogPath } from '../core/log-files'
import { logFile, OBS_LOGGER } from '../core/logger'
import { isSafeToOpen } from '../core/openable'
import { pathAccess } from '../core/path-access'
import { systemPowerMonitorService } from '../core/power-monitor.service'
import { getSystemInfo } from '../core/system-info'

const SAFE_LINK = /^(https?|mailto):/i

export class UtilsAction {
  getSystemInfo = getSystemInfo
  getDictationLogFileName = getDictationLogFileName
  resolveDictationLogPath = resolveDictationLogPath
  findLatestDictationLogPath = findLatestDictationLogPath

  async unpackZip(archive: string, folder: string): Promise<void> {
    // Where only exports may be written, the folder itself may not.
    pathAccess.assertWritable(folder)
    // The callback decides about one entry by its name: false leaves the entry out, and a target
    // that may not be written throws.
    await extractArchive(pathAccess.assertReadable(archive), folder, (name) => {
      // Archives come with ".DS_Store" and the like, which nobody needs and a page may not write.
      const isHidden = /(^|\/)\.[^/]/.test(name)
      // The pattern looks for a part of the path that starts with a dot and goes on with something
      // other than a slash. `model/.DS_Store` matches, `./a.onnx` does not, and `../a.onnx` does,
      // so that one is left out as well. Other names are judged by the place where they would
      // land.
      if (!isHidden) pathAccess.assertWritable(join(folder, name))
      return !isHidden
    })
  }

  async showInFolder(path: string): Promise<void> {
    await shell.showItemInFolder(pathAccess.assertVisible(path))
  }

  /** Refuses programs: opening one would run it. */
  async openPath(path: string): Promise<void> {
    const allowed = pathAccess.assertVisible(path)
    // The check must come before the shell call and gets the same path. A name such as
    // `disguised.wav` can be a link to a launcher.
    if (!(await isSafeToOpen(allowed))) throw new Error(I18nKey.error.pathNotAllowed)
    await shell.openPath(allowed)
  }

  /** Refuses other schemes: they could start programs. */
  async openLink(address: string): Promise<void> {
    if (!SAFE_LINK.test(address)) throw new Error(I18nKey.error.pleaseTryAgain)
    await shell.openExternal(address)
  }

  async clipboard(text: string): Promise<ActionResult> {
    await clipboard.writeText(text)
    return { type: 'success', value: undefined, message: I18nKey.success.copySuccess }
  }

  async systemNotification({ title, body, silent }: { title: string; body?: string; silent?: boolean }): Promise<void> {
    // A notification that could not be shown is no error for the caller: it leaves just a warning
    // in the log.
    if (await notification.show({ title, body, silent })) return
    OBS_LOGGER.warn({
      event: 'ipc_utils.system-notification-not-supported',
      message: 'System notification not supported',
    })
  }

  async openAudioCacheDir(): Promise<void> {
    // The folder may not exist before the first conversion, and the shell needs something to open.
    // If it is there already, `recursive` makes this do nothing.
    await mkdir(getDerivedAudioCacheDir(), { recursive: true })
    await shell.openPath(getDerivedAudioCacheDir())
  }

  async resolveFinalCachePath(wavPath: string, options: AudioTransformProfile): Promise<string | null> {
    return resolveFinalCachePath(pathAccess.assertReadable(wavPath), options)
  }

  /** Reveals the audio that a run heard; failing that its WAV, and failing that the cache folder. */
  async showAudioCacheFile(wavPath: string, options: AudioTransformProfile): Promise<void> {
    // This must stay the first step, because it also checks that the page may read `wavPath`. The
    // code below uses that path without checking it again.
    const derivedPath = await this.resolveFinalCachePath(wavPath, options)
    OBS_LOGGER.debug({
      event: 'utils.show-audio-cache',
      message: 'Resolve cache file path',
      context: { wavFilePath: wavPath, params: options, derivedPath },
    })
    // A derived file is shown without looking for the WAV. If there is none, `derivedPath` is
    // null, and `??` falls back to the WAV, which by then is known to exist.
    if (derivedPath || (await pathExists(wavPath))) await shell.showItemInFolder(derivedPath ?? wavPath)
    else await this.openAudioCacheDir()
  }

  async getMachineId(): Promise<string> {
    return (await getSystemInfo()).deviceId
  }

  trackAnalyticsEvent(event: AnalyticsEvent): Promise<void> {
    return ga4Service.trackEvent(event)
  }

  getLogDir(): string {
    return CONFIG.dirs.logDir
  }

  /** Fails in a development build, which writes no log file. */
  getLogFileContent(): Promise<string> {
    OBS_LOGGER.info({ event: 'ipc_utils', message: 'log path', context: { path: logFile.path } })
    return readFile(logFile.path, 'utf8')
  }

  async getDictationLogFileContent(): Promise<string> {
    const filePath = await resolveDictationLogPath()
    OBS_LOGGER.info({ event: 'ipc_utils', message: 'dictation log path', context: { filePath } })
    // When no dictation log is found, the answer is an empty text and not an error.
    return filePath ? readFile(filePath, 'utf8') : ''
  }

  /** `since` counts milliseconds since the epoch. */
  getRecentSystemPowerEvents(since: number) {
    return systemPowerMonitorService.getEventsSince(since)
  }
}

export const utilsAction = new UtilsAction()
