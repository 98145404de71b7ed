/*
 * Finds the capture engine's counterpart of a listed or saved source. An equal id wins; names are
 * compared only when no id fits, and a name counts only if exactly one source of the kind answers
 * to it. For a saved screen the same name search recovers the current id after the old one has
 * vanished.
 */
import { captureEngineManager } from '@main/capture/engine/capture-engine-manager'
import type { CaptureEngineSource } from '@shared/capture-engine/protocol'
import type { DesktopSource } from '@shared/types/recording'
import { normalizeCaptureEngineSourceId } from './source-id'

type SourceKind = CaptureEngineSource['sourceKind']

export interface SavedSource {
  captureEngineSourceId?: string
  captureEngineSourceName?: string
  displayMediaId?: string
}

/** Such as " (1920x1080)". */
const RESOLUTION = /\s*\(\d+\s*[x×]\s*\d+\)\s*$/

/**
 * "  My   App " becomes "my app"; a missing name becomes the empty string.
 */
const normalize = (name?: string) => (name ?? '').trim().replace(/\s+/g, ' ').toLowerCase()

/** The names under which a listed source can be found. */
export function getCaptureEngineSourceAliases({ displayName, appName, sourceKind }: CaptureEngineSource): string[] {
  // A screen is known with and without its resolution: "LG (1920x1080)" gives "lg (1920x1080)" and
  // "lg".
  const variants = (name?: string) =>
    sourceKind === 'screen' ? [normalize(name), normalize(name?.replace(RESOLUTION, ''))] : [normalize(name)]
  const aliases = [...variants(displayName), ...variants(appName)]
  // A window "Safari - News" of the app "Safari" can then also be found as "news".
  const prefix = `${appName} - `
  if (sourceKind === 'window' && appName && displayName.startsWith(prefix)) {
    aliases.push(normalize(displayName.slice(prefix.length)))
  }
  // Empty aliases must go: every string includes the empty one, so such a screen would match any
  // name.
  return [...new Set(aliases)].filter(Boolean)
}

/** Answers nothing also when several match. */
export function findCaptureEngineSourceByName(
  sourceName: string | undefined,
  sourceKind: SourceKind,
  sources: readonly CaptureEngineSource[],
): CaptureEngineSource | undefined {
  const name = normalize(sourceName)
  if (!name) return undefined
  // Screens match when either name contains the other. With "Display 1" and "Display 10" listed, a
  // search for "display 1" fits both and so answers nothing.
  const matches = (alias: string) =>
    alias === name || (sourceKind === 'screen' && (alias.includes(name) || name.includes(alias)))
  const found = sources.filter(
    (source) => source.sourceKind === sourceKind && getCaptureEngineSourceAliases(source).some(matches),
  )
  return found.length === 1 ? found[0] : undefined
}

export function findMatchingCaptureEngineSource(
  { name, isScreen, captureEngineSourceId }: Pick<DesktopSource, 'name' | 'isScreen' | 'captureEngineSourceId'>,
  sources: readonly CaptureEngineSource[],
): CaptureEngineSource | undefined {
  // Two windows may bear one title, but each has a number of its own.
  const same = sources.find(({ uiSourceId }) => uiSourceId === captureEngineSourceId)
  if (same) return same
  if (isScreen) return findCaptureEngineSourceByName(name, 'screen', sources)
  // The app is tried also when several windows share the title, since that too answers undefined.
  return findCaptureEngineSourceByName(name, 'window', sources) ?? findCaptureEngineSourceByName(name, 'app', sources)
}

export const listCaptureEngineSources = () =>
  captureEngineManager.listSources({ 'include-logo': false, 'include-thumbnail': false })

/** The id to capture for the choice that the user made, possibly before screens were rearranged. */
export async function resolveConfiguredCaptureEngineSourceId(
  saved: SavedSource,
  listSources = listCaptureEngineSources,
): Promise<string> {
  // Throws when neither id was saved, or when the id has no second part.
  const id = normalizeCaptureEngineSourceId(saved.captureEngineSourceId || saved.displayMediaId)
  // Windows, and screens saved without a name, keep their id without the engine being asked.
  if (!id.startsWith('screen:') || !saved.captureEngineSourceName) return id
  const sources = await listSources()
  if (sources.some(({ sourceKind, uiSourceId }) => sourceKind === 'screen' && uiSourceId === id)) return id
  const found = findCaptureEngineSourceByName(saved.captureEngineSourceName, 'screen', sources)
  if (!found) throw new Error(`Capture-engine screen source not found: ${id}`)
  return found.uiSourceId
}
