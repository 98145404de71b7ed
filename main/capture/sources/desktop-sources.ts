/*
 * Lists the screens and windows that can be recorded and stores the one that is chosen. Where
 * desktopChoice is needed, its list is used as it stands. Otherwise the platform's sources are
 * converted, those without a thumbnail are dropped, and, if the capture engine runtime is in use,
 * each is matched to an engine source that supplies its bundle id and engine id. A failed listing
 * gives an empty list, while a failed engine lookup only costs the extra data. The select
 * functions write the config keys that savedSource reads back.
 */
import { configStore } from '@main/core/config-store'
import { appLanguage } from '@main/core/language'
import { OBS_LOGGER } from '@main/core/logger'
import { type CaptureSource, displays } from '@platform'
import type { CaptureEngineSource } from '@shared/capture-engine/protocol'
import { getI18nTexts } from '@shared/i18n/shell-texts'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { DesktopSource } from '@shared/types/recording'
import { shouldUseCaptureEngineRuntime } from '../engine/capture-path'
import { desktopChoice } from './desktop-choice'
import { normalizeCaptureEngineSourceId } from './source-id'
import { findMatchingCaptureEngineSource, listCaptureEngineSources, type SavedSource } from './source-matching'

const THUMBNAIL_SIDE = 720

const isScreen = ({ id }: CaptureSource) => id.startsWith('screen:')

/** A desktop with one screen calls it this, in any language. */
const ENTIRE_SCREEN = 'Entire screen'

/**
 * With displayId "7" the id "screen:0:0" becomes "screen:7"; without a displayId its middle part
 * is used, giving "screen:0".
 */
const screenIdOf = ({ id, displayId }: CaptureSource) => `screen:${displayId || id.split(':')[1]}`

function toDesktopSource(source: CaptureSource): DesktopSource {
  const { id, name, thumbnail = '', icon = '' } = source
  return {
    id,
    name: name === ENTIRE_SCREEN ? getI18nTexts(appLanguage.current).backend.capture.entireScreen : name,
    isScreen: isScreen(source),
    isApp: id.startsWith('window:'),
    captureEngineSourceId: isScreen(source) ? screenIdOf(source) : normalizeCaptureEngineSourceId(id),
    img: thumbnail,
    appIcon: icon,
    isImgEmpty: !thumbnail,
    isAppIconEmpty: !icon,
  }
}

function warn(name: string, message: string, error: unknown): void {
  const extra = { error: tryGetErrorMessage(error) }
  OBS_LOGGER.warn({ event: `recordingaction.${name}`, message, extra })
}

/** Parts of the system that look like programs to the engine. */
const UTILITIES = new Set([
  'com.apple.controlcenter',
  'com.apple.dock',
  'com.apple.notificationcenterui',
  'com.apple.systemuiserver',
  'com.apple.windowserver',
  'com.apple.loginwindow',
  'com.apple.spotlight',
  'com.apple.siri',
  'com.apple.widgetkit',
  'com.apple.screensaver.engine',
  'com.apple.touristd',
  'com.apple.coreservicesuiagent',
])
/**
 * The closing dot keeps each prefix to ids below that name; the bare ids have to stand in the set
 * above.
 */
const UTILITY_FAMILIES = ['com.apple.systemuiserver.', 'com.apple.controlcenter.', 'com.apple.notificationcenter.']

/**
 * Lowercases first because both lists are in lower case. A missing id becomes the empty string,
 * which matches neither list.
 */
export function isSystemUtilityAppByBundleId(bundleId = ''): boolean {
  const id = bundleId.toLowerCase()
  return UTILITIES.has(id) || UTILITY_FAMILIES.some((family) => id.startsWith(family))
}

/** Adds what the capture engine knows of each source. */
export function mergeSourcesWithCaptureEngineMetadata(
  sources: readonly DesktopSource[],
  engineSources: readonly CaptureEngineSource[],
): DesktopSource[] {
  // flatMap lets one callback keep a source by returning it or drop it by returning an empty
  // array.
  return sources.flatMap((source) => {
    const match = findMatchingCaptureEngineSource(source, engineSources)
    // A source unknown to the engine stays in the list unchanged, without the utility check.
    if (!match) return source
    const { bundleId = source.bundleId } = match.nativeTargetRef
    return isSystemUtilityAppByBundleId(bundleId)
      ? []
      : { ...source, bundleId, captureEngineSourceId: match.uiSourceId }
  })
}

/** Every screen and window of which there is something to see. */
export async function listDesktopSources(): Promise<DesktopSource[]> {
  let sources: DesktopSource[]
  try {
    // The await after return matters: without it a rejected listing would pass this catch and
    // reach the caller.
    if (await desktopChoice.isNeeded()) return await desktopChoice.listSources()
    const found = await displays.getCaptureSources({ thumbnailSide: THUMBNAIL_SIDE })
    sources = found.map(toDesktopSource).filter(({ isImgEmpty }) => !isImgEmpty)
  } catch (error) {
    warn('get-sources.failed', 'The desktop did not list what can be recorded', error)
    return []
  }
  if (!shouldUseCaptureEngineRuntime()) return sources
  try {
    return mergeSourcesWithCaptureEngineMetadata(sources, await listCaptureEngineSources())
  } catch (error) {
    warn('enrich-sources.capture-engine-failed', 'The capture engine did not list its sources', error)
    return sources
  }
}

/** The user's choice. */
export const savedSource = (): SavedSource => ({
  captureEngineSourceId: configStore.getValue('captureEngineSourceId'),
  captureEngineSourceName: configStore.getValue('captureEngineSourceName'),
  displayMediaId: configStore.getValue('displayMediaId'),
})

/** Keeps the user's choice, which every capture starts from. */
export async function selectSource(id: string, captureEngineSourceId?: string): Promise<void> {
  // Worked out before the first write, so a malformed id throws while the stored choice is still
  // whole. An empty engine id also falls back to the one derived from `id`.
  const engineId = captureEngineSourceId || normalizeCaptureEngineSourceId(id)
  configStore.setValue('recordAppId', id)
  configStore.setValue('displayMediaId', id)
  configStore.setValue('captureEngineSourceId', engineId)
  // The name is what resolveConfiguredCaptureEngineSourceId searches by once a screen's id has
  // changed. It is stored as undefined if the source is not in the list.
  const sources = await displays.getCaptureSources()
  configStore.setValue('captureEngineSourceName', sources.find((source) => source.id === id)?.name)
}

export async function selectPrimaryDisplay(): Promise<void> {
  const screens = (await displays.getCaptureSources()).filter(isScreen)
  const primary = displays.getPrimaryDisplay().id
  // Falls back to the first screen when none carries the primary display's id, as when displayId
  // is not filled in.
  const screen = screens.find(({ displayId }) => displayId === primary) ?? screens[0]
  if (!screen) throw new Error('Primary display source not found')
  configStore.setValue('displayMediaId', screen.id)
  configStore.setValue('captureEngineSourceId', `screen:${screen.displayId || primary}`)
  configStore.setValue('captureEngineSourceName', screen.name)
}
