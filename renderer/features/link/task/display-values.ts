/*
 * Turns raw values of a task, which may be missing or blank, into text and numbers fit to show.
 * Text candidates pass through `normalizeNonEmptyText`, so that a blank one becomes undefined and
 * the next in line gets its turn. Each resolver ends in a last fallback, so its callers get a
 * string or a number and need no check for undefined.
 */
import type { LinkTranscriptionTask } from '@shared/link/task'

// What every view of a link shows as its title, site and length: the first usable one of several candidates.

export function normalizeNonEmptyText(value: unknown): string | undefined {
  // `||` and not `??`, because a text of spaces trims to an empty string, which must count as
  // missing.
  return (typeof value === 'string' && value.trim()) || undefined
}

/** The name of the file without its folders and its last extension. */
export function getFallbackTitleFromFilePath(path?: string | null): string | undefined {
  // `C:\clips\talk.v2.mp4?t=5` loses its query, then its folders, then the last extension, and
  // gives `talk.v2`. A name such as `.mp4` leaves nothing, hence undefined.
  const [plainPath] = normalizeNonEmptyText(path)?.split(/[?#]/) ?? []
  const name = plainPath?.split(/[\\/]/).filter(Boolean).at(-1)
  return normalizeNonEmptyText(name?.replace(/\.[^.]+$/, ''))
}

/** A service has its domain and everything below it. */
const SERVICES = {
  youtube: ['youtube.com', 'youtu.be'],
  bilibili: ['bilibili.com'],
  tiktok: ['tiktok.com'],
  twitter: ['twitter.com', 'x.com'],
  spotify: ['spotify.com'],
  instagram: ['instagram.com'],
  soundcloud: ['soundcloud.com'],
}
export type LinkService = keyof typeof SERVICES

/**
 * `URL.parse` gives null instead of throwing, so text without a scheme, such as
 * `youtube.com/watch`, has no host. An empty host becomes undefined too.
 */
export const hostOf = (link?: string | null): string | undefined =>
  URL.parse(normalizeNonEmptyText(link) ?? '')?.hostname.toLowerCase() || undefined

export function serviceOfHost(host: string): LinkService | undefined {
  // The dot matters: `m.x.com` belongs to `x.com`, while `notx.com` merely ends in the same
  // letters.
  const isBelow = (domain: string) => host === domain || host.endsWith(`.${domain}`)
  return (Object.keys(SERVICES) as LinkService[]).find((service) => SERVICES[service].some(isBelow))
}

/** One of the known services, else the site's own name. */
export function inferPlatformFromUrl(link?: string | null): string | undefined {
  const host = hostOf(link)
  return host && (serviceOfHost(host) ?? host.replace(/^www\./, ''))
}

interface TitleCandidates {
  recognitionTitle?: string | null | undefined
  taskTitle?: string | null | undefined
  downloadedFilePath?: string | null | undefined
  fallbackTitle: string
}

export function resolveTaskDisplayTitle(candidates: TitleCandidates): string {
  const { recognitionTitle, taskTitle, downloadedFilePath, fallbackTitle } = candidates
  const title = normalizeNonEmptyText(recognitionTitle) ?? normalizeNonEmptyText(taskTitle)
  return title ?? getFallbackTitleFromFilePath(downloadedFilePath) ?? fallbackTitle.trim()
}

export function normalizeDisplayPlatformName(name?: string | null): string | undefined {
  const platform = normalizeNonEmptyText(name)
  // A link to either domain infers `twitter`, so both end up as `X` here.
  return platform && /^(twitter|x)$/i.test(platform) ? 'X' : platform
}

interface PlatformCandidates {
  recognitionPlatform?: string | null | undefined
  taskPlatform?: string | null | undefined
  url?: string | null | undefined
  fallbackPlatform?: string | null | undefined
}

export function resolveTaskDisplayPlatform(candidates: PlatformCandidates): string {
  const { recognitionPlatform, taskPlatform, url, fallbackPlatform } = candidates
  const names = [recognitionPlatform, taskPlatform, inferPlatformFromUrl(url), fallbackPlatform]
  return names.map(normalizeDisplayPlatformName).find(Boolean) ?? 'unknown'
}

type Seconds = number | null | undefined

/** Whole seconds; 0 while the length is not known. */
export function resolveTaskDisplayDuration(durations: {
  recognitionDuration?: Seconds
  taskDuration?: Seconds
}): number {
  const known = [durations.recognitionDuration, durations.taskDuration]
  // Zero, negative and non-finite lengths let the next one in: 0 and 12.6 give 13.
  return Math.round(known.find((duration) => Number.isFinite(duration) && Number(duration) > 0) ?? 0)
}

export function getTaskDisplayTitle({ recognition, downloadedFilePath, url }: LinkTranscriptionTask): string {
  // The link comes last, so a task with neither a recognized title nor a file still has a name.
  return resolveTaskDisplayTitle({ recognitionTitle: recognition?.title, downloadedFilePath, fallbackTitle: url })
}
