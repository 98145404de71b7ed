/*
 * Finds out whether a recording ended without being asked to, and if so logs the end and shows an
 * alert. A stop by the user, or for a reason other than a lost track or a runtime error, leaves at
 * once. Otherwise the power events since the start are queried, and the result goes with scene,
 * track kind and stop reason into a function without side effects, which picks the texts and the
 * cause. The alert is passed in by the caller.
 */
import type { AlertDialogRequest } from '@renderer/components/dialog/alert-dialog-provider'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { runtimePlatformFlags } from '@shared/runtime-platform'
import type { LiveScope } from '@shared/types/live-scope'
import type { RecorderStopPayload } from '../recorder/recorder-events'

/** Waking up and unlocking interrupt nothing by themselves. */
const SYSTEM_INTERRUPTION_EVENT_TYPES: ReadonlySet<string> = new Set(['lock-screen', 'suspend'])

/**
 * A failed query counts as no interruption by the system, so the user still gets an alert, only
 * with the more general text.
 */
export async function detectSystemInterruption(sessionStartedAt: number): Promise<boolean> {
  try {
    const events = await ipcAction.utils.getRecentSystemPowerEvents(sessionStartedAt)
    // A single lock or suspend at any time since the start is enough.
    return events.some(({ type }) => SYSTEM_INTERRUPTION_EVENT_TYPES.has(type))
  } catch (error) {
    OBS_LOGGER.warn({
      event: 'recorder.app.interruption.detect-failed',
      message: 'Failed to query system power events for app recorder stop',
      extra: { error: tryGetErrorMessage(error) },
    })
    return false
  }
}

interface Interruption {
  scene: LiveScope
  /** Nothing was transcribed meanwhile. */
  isFilm?: boolean
  trackKind?: string
  isSystemInterruption: boolean
  stopReason: RecorderStopPayload['reason']
}

interface InterruptionInfo {
  title: string
  body: string
  /** For the log. */
  cause: string
}

/**
 * The order of the branches is their precedence: system event, microphone, runtime error, then
 * scene and track. A microphone that fails with a runtime error thus keeps its own texts even on
 * macOS. The platform is a parameter so that a caller can choose it.
 */
export function resolveInterruptionInfo(
  interruption: Interruption,
  { isMacPlatform } = runtimePlatformFlags,
): InterruptionInfo {
  const { scene, isFilm, trackKind, isSystemInterruption, stopReason } = interruption
  const texts = I18nKey.error
  // Used only for app captures; the microphone and global scenes have texts of their own, film or
  // not.
  const appBody = isFilm ? texts.filmInterruptedBody : texts.captureInterruptedBody
  if (isSystemInterruption) {
    const cause = 'system-power-event'
    if (scene === 'microphone') {
      const { microphoneInterruptedBySystemTitle: title, microphoneInterruptedBySystemBody: body } = texts
      return { title, body, cause }
    }
    const body = scene === 'global' ? texts.globalCaptureInterruptedBySystemBody : texts.captureInterruptedBySystemBody
    return { title: texts.captureInterruptedBySystemTitle, body, cause }
  }
  if (scene === 'microphone') {
    const { microphoneInterruptedTitle: title, microphoneInterruptedBody: body } = texts
    return { title, body, cause: trackKind === 'audio' ? 'microphone-track-ended' : 'unknown-track-ended' }
  }
  const title = scene === 'global' ? texts.globalCaptureInterruptedTitle : texts.captureInterruptedTitle
  if (stopReason === 'runtime-error') {
    const usualBody = scene === 'global' ? texts.globalCaptureInterruptedBody : appBody
    // Only macOS ends captures to save disk space.
    const body = isMacPlatform ? texts.captureInterruptedLikelySystemKillBody : usualBody
    return { title, body, cause: 'capture-runtime-error' }
  }
  if (scene === 'global') {
    return { title, body: texts.globalCaptureInterruptedBody, cause: `global-${trackKind}-track-ended` }
  }
  // Lost audio is told as such even for a film. A missing or unfamiliar kind gets the general body
  // and an unknown cause.
  const isKnown = trackKind === 'audio' || trackKind === 'video'
  return {
    title,
    body: trackKind === 'audio' ? texts.displayAudioTrackMissing : appBody,
    cause: isKnown ? `app-${trackKind}-track-ended` : 'unknown-track-ended',
  }
}

interface RecorderEnd {
  scene?: LiveScope
  isFilm?: boolean
  alert: (request: AlertDialogRequest) => Promise<unknown>
  /** Milliseconds since the epoch. */
  sessionStartedAt?: number | null
  userStopRequested: boolean
  stopPayload?: RecorderStopPayload | null
}

/** Tells the user that a recording ended by itself, and waits until that is read. Answers whether it did. */
export async function notifyAppRecorderInterruption(end: RecorderEnd): Promise<boolean> {
  const { scene = 'app', isFilm, alert, sessionStartedAt, userStopRequested, stopPayload } = end
  const stopReason = stopPayload?.reason
  // Without a payload the reason is undefined, which also ends here: an end that gives no reason
  // is not reported.
  if (userStopRequested || (stopReason !== 'track-ended' && stopReason !== 'runtime-error')) return false
  // A start that is absent, null or 0 skips the query, since there is no period to ask about.
  const isSystemInterruption = sessionStartedAt ? await detectSystemInterruption(sessionStartedAt) : false
  const track = stopPayload?.track
  const info = resolveInterruptionInfo({ scene, isFilm, trackKind: track?.kind, isSystemInterruption, stopReason })
  // Logged before the alert, which may stay open for as long as the user likes.
  OBS_LOGGER.warn({
    event: 'recorder.app.interruption.detected',
    context: {
      scene,
      cause: info.cause,
      stopReason,
      trackKind: track?.kind,
      trackReadyState: track?.readyState,
      isSystemInterruption,
      sessionStartedAt,
    },
    extra: { trackLabel: track?.label, runtimeErrorMessage: stopPayload?.errorMessage },
  })
  await alert({ title: info.title, body: info.body, cancelButtonVariant: 'default' })
  return true
}
