/*
 * Decides whether the capture engine can run here and, in the full check, whether the user has
 * granted the one permission that the target needs. Platform and version come first, then the
 * executable, then the permission; the first that fails supplies the reason and the rest are not
 * looked at. These outcomes are returned as values, so callers branch on `available` instead of
 * catching. Nothing is kept between calls, so a later call sees a permission or a file that has
 * changed.
 */
import { existsSync } from 'node:fs'
import { release } from 'node:os'
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import { privacy } from '@platform'
import { tryGetErrorMessage } from '@shared/log/errors'
import { captureEnginePath } from './capture-engine-manager'
import { soundServerFault } from './sound-server'

/** "microphone-only" captures no screen. */
export type CaptureTarget = 'screen-audio' | 'microphone-only'

export type CapabilityReason =
  'not_macos' | 'os_version_too_low' | 'binary_not_found' | 'screen_recording_denied' | 'microphone_denied'

export type Capability = { available: true } | { available: false; reason: CapabilityReason; detail?: string }

/** Without these the engine cannot run at all. */
export const HARD_FALLBACK_REASONS: ReadonlySet<CapabilityReason> = new Set([
  'not_macos',
  'os_version_too_low',
  'binary_not_found',
])

const AVAILABLE: Capability = { available: true }
const OLDEST_DARWIN = { major: 21, minor: 4 }

/** Linux has no version that is too old. */
export function checkMacOSVersion(): Capability {
  if (CONFIG.isLinux) return AVAILABLE
  if (!CONFIG.isMac) return { available: false, reason: 'not_macos', detail: `platform=${CONFIG.platform}` }
  const [major, minor] = release().split('.')
  // A release without a dot leaves `minor` undefined. It counts as new enough, at the cost of a
  // warning. A part that is there but is no number becomes NaN below, where both comparisons are
  // false, so it passes too.
  if (major === undefined || minor === undefined) {
    OBS_LOGGER.warn({ event: 'capture-engine.capability.version-parse-failed', message: `os.release=${release()}` })
    return AVAILABLE
  }
  // The minor number counts only when the majors are equal: 20.6 and 21.3 are too old, 21.4 and
  // 22.0 pass.
  const isOld =
    Number(major) < OLDEST_DARWIN.major ||
    (Number(major) === OLDEST_DARWIN.major && Number(minor) < OLDEST_DARWIN.minor)
  const detail = `Darwin ${major}.${minor} < 21.4 (macOS 12.3)`
  return isOld ? { available: false, reason: 'os_version_too_low', detail } : AVAILABLE
}

/** On Linux the engine is as good as missing without the sound server's own tools, or without the server. */
export function checkBinaryExists(): Capability {
  // Doubles as the verdict: undefined means present, a text means missing. The text is the path
  // that holds no file, or the message of captureEnginePath when no path is configured.
  let detail: string | undefined
  try {
    const path = captureEnginePath()
    detail = existsSync(path) ? undefined : path
  } catch (error) {
    detail = tryGetErrorMessage(error)
  }
  if (!detail && CONFIG.isLinux) detail = soundServerFault()
  return detail ? { available: false, reason: 'binary_not_found', detail } : AVAILABLE
}

async function checkPermission(kind: 'screen' | 'microphone', reason: CapabilityReason): Promise<Capability> {
  const status = await privacy.getMediaAccessStatus(kind)
  // On Linux a status of 'unknown' counts as granted; elsewhere it fails like a denial.
  const isGranted = status === 'granted' || (CONFIG.isLinux && status === 'unknown')
  return isGranted ? AVAILABLE : { available: false, reason, detail: `status=${status}` }
}

export const checkScreenRecordingPermission = () => checkPermission('screen', 'screen_recording_denied')
export const checkMicrophonePermission = () => checkPermission('microphone', 'microphone_denied')

/** Whether the engine can run, whatever the user has allowed. */
export function checkCaptureEngineBasicCapability(): Capability {
  const version = checkMacOSVersion()
  return version.available ? checkBinaryExists() : version
}

export async function checkCaptureEngineCapability(target: CaptureTarget = 'screen-audio'): Promise<Capability> {
  const basic = checkCaptureEngineBasicCapability()
  // A screen capture is available even if the microphone is denied, and the other way round.
  const checkTarget = target === 'screen-audio' ? checkScreenRecordingPermission : checkMicrophonePermission
  const capability = basic.available ? await checkTarget() : basic
  const event = 'capture-engine.capability'
  if (capability.available) {
    OBS_LOGGER.debug({ event: `${event}.available`, message: 'The capture engine can run', context: { target } })
  } else {
    const { reason, detail } = capability
    OBS_LOGGER.info({ event: `${event}.unavailable`, message: reason, context: { target, detail } })
  }
  return capability
}
