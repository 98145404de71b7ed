/*
 * Checks and reshapes what the capture engine's debug requests answer, whose data arrives as
 * unknown. The guards narrow it before pictures are drawn, formatResult turns it into text, and
 * groupByKind orders sources for display.
 */
import type { CaptureEngineSource, ImageAsset } from '@shared/capture-engine/protocol'
import { isRecord } from '@shared/utils/is-record'

export type DebugResult = { ok: true; data: unknown } | { ok: false; error: string }

export interface SourceList {
  count: number
  sources: CaptureEngineSource[]
}

export type SourcePreview = ImageAsset & { logo?: ImageAsset }

/**
 * Looks at the outer shape only; the entries of sources are taken as they come.
 */
export const isSourceList = (value: unknown): value is SourceList =>
  isRecord(value) && typeof value.count === 'number' && Array.isArray(value.sources)

const isImageAsset = (value: unknown): value is ImageAsset =>
  isRecord(value) &&
  [value.mimeType, value.dataBase64].every((text) => typeof text === 'string') &&
  [value.width, value.height].every((side) => typeof side === 'number')

export const isSourcePreview = (value: unknown): value is SourcePreview =>
  isImageAsset(value) && (!('logo' in value) || value.logo === undefined || isImageAsset(value.logo))

export const toDataUri = ({ mimeType, dataBase64 }: ImageAsset) => `data:${mimeType};base64,${dataBase64}`

/**
 * A missing image stays undefined, and JSON.stringify then leaves that property out.
 */
const summarize = (image?: ImageAsset) =>
  image && {
    mimeType: image.mimeType,
    width: image.width,
    height: image.height,
    dataBase64Length: image.dataBase64.length,
  }

/** Without the pictures' bytes. */
export function formatResult(result: DebugResult): string {
  if (!result.ok) return `❌ ${result.error}`
  const { data } = result
  if (!isSourceList(data)) return JSON.stringify(data, null, 2)
  const sources = data.sources.map((source) => ({
    ...source,
    logo: summarize(source.logo),
    thumbnail: summarize(source.thumbnail),
  }))
  return JSON.stringify({ count: data.count, sources }, null, 2)
}

const FIRST_KINDS = ['screen', 'app', 'window']
/**
 * A kind outside the list gets place 3, behind window at 2.
 */
const placeOf = (kind: string) => (FIRST_KINDS.includes(kind) ? FIRST_KINDS.indexOf(kind) : FIRST_KINDS.length)

/**
 * Sources keep their order within a kind, and an empty kind counts as unknown. The kinds app, tab,
 * screen and area come out as screen, app, area, tab: places 0, 1, 3 and 3, with the tie settled
 * by name.
 */
export function groupByKind(sources: readonly CaptureEngineSource[]): [kind: string, sources: CaptureEngineSource[]][] {
  const groups = new Map<string, CaptureEngineSource[]>()
  for (const source of sources) {
    const kind = source.sourceKind || 'unknown'
    groups.set(kind, [...(groups.get(kind) ?? []), source])
  }
  return [...groups].sort(([one], [other]) => placeOf(one) - placeOf(other) || one.localeCompare(other))
}
